// The form of a booking group.
#include "controls/CTreeFormView.h"
#include "groups/CBuchungsgruppe.h"
#include "resources/dialogs/Buchungsgruppe.h"
#include "util/CommandLine.h"
#include "util/Strings.h"

namespace {

using namespace Dlg::Buchungsgruppe;

class CBuchungsgruppe_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override { m_proposes = static_cast<CBuchungsgruppe*>(GetEntry())->Beleg_Unterverzeichnis.empty(); }

    // While the name is typed, a folder for the vouchers is proposed from it. Once there are some, they lie elsewhere.
    void OnEntered(int id) override {
        if (id == Beleg_Unterverzeichnis) m_proposes = m_proposing && m_proposes;
        if (id != Bezeichnung || !m_proposes || GetEntry()->HasChildren(false)) return;
        m_proposing = true;
        GetSheet().SetTextNotify(Beleg_Unterverzeichnis, MakeIdentifier(GetSheet().GetText(Bezeichnung)));
        m_proposing = false;
    }

    // A fixed group is only looked at, whatever else may still be put into it.
    void UpdateControls() override {
        auto group = static_cast<CBuchungsgruppe*>(GetEntry());
        if (group && group->fixiert && !HasCommandLineSwitch("ENTSPERREN"))
            GetSheet().Enable(
                {Bezeichnung, auswerten, Beleg_Unterverzeichnis, Belegnummer_aus_Belegdateinamen_ubernehmen, Kommentar},
                false);
    }

private:
    bool m_proposes = false, m_proposing = false;
};

const RegisterForm<CBuchungsgruppe_Dialog> g_form(CBuchungsgruppe::Type, Dlg::Buchungsgruppe::Dialog);

}  // namespace
