// The form of a booking group.
#include "controls/CTreeFormView.h"
#include "groups/CBuchungsgruppe.h"
#include "util/CommandLine.h"
#include "util/Strings.h"

namespace {

class CBuchungsgruppe_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override { m_proposes = static_cast<CBuchungsgruppe*>(GetEntry())->Beleg_Unterverzeichnis.empty(); }

    // While the name is typed, a folder for the vouchers is proposed from it.
    void OnEntered(int id) override {
        if (id == 5502) m_proposes = m_proposing && m_proposes;
        if (id != 5507 || !m_proposes) return;
        m_proposing = true;
        GetSheet().SetTextNotify(5502, MakeIdentifier(GetSheet().GetText(5507)));
        m_proposing = false;
    }

    // A fixed group is only looked at, whatever else may still be put into it.
    void UpdateControls() override {
        auto group = static_cast<CBuchungsgruppe*>(GetEntry());
        if (group && group->fixiert && !HasCommandLineSwitch("ENTSPERREN"))
            GetSheet().Enable({5507, 5505, 5502, 5500, 5504}, false);
    }

private:
    bool m_proposes = false, m_proposing = false;
};

const RegisterForm<CBuchungsgruppe_Dialog> g_form(CBuchungsgruppe::Type, 1250);

}  // namespace
