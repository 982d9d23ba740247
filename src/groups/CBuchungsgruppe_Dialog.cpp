// The form of a booking group.
#include "controls/CTreeFormView.h"
#include "groups/CBuchungsgruppe.h"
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

private:
    bool m_proposes = false, m_proposing = false;
};

const RegisterForm<CBuchungsgruppe_Dialog> g_form(CBuchungsgruppe::Type, 1250);

}  // namespace
