// The form of a booking group.
#include "bookings/Nachrichten.h"
#include "controls/CTreeFormView.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchungsgruppe.h"
#include "resources/strings/groups.h"
#include "util/CommandLine.h"
#include "util/Files.h"
#include "util/Strings.h"

namespace {

using namespace Dlg::Buchungsgruppe;

class CBuchungsgruppe_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        m_proposes = GetGroup().IsNewEntry() && GetGroup().Beleg_Unterverzeichnis.empty();
        m_counted = GetGroup().auswerten;
        WaitForCommit(auswerten);
    }

    // While the name is typed, a folder for the vouchers is proposed from it, unless the group has entries or vouchers
    // already.
    void OnEntered(int id) override {
        if (id == auswerten) return StoreAuswerten();
        if (id == Beleg_Unterverzeichnis) m_proposes = m_proposing && m_proposes;
        if (id != Bezeichnung || !m_proposes || GetEntry()->HasChildren(false) || HasFiles()) return;
        m_proposing = true;
        GetSheet().SetTextNotify(Beleg_Unterverzeichnis, MakeIdentifier(GetSheet().GetText(Bezeichnung)));
        m_proposing = false;
    }

    // The fields of a fixed group can't be changed, though exports, templates and rules may still be put into it.
    void UpdateControls() override {
        auto group = static_cast<CBuchungsgruppe*>(GetEntry());
        if (group && group->fixiert && !HasCommandLineSwitch("ENTSPERREN"))
            GetSheet().Enable(
                {Bezeichnung, auswerten, Beleg_Unterverzeichnis, Belegnummer_aus_Belegdateinamen_ubernehmen, Kommentar},
                false);
    }

private:
    CBuchungsgruppe& GetGroup() const { return static_cast<CBuchungsgruppe&>(*GetEntry()); }
    bool HasFiles() const {
        return !GetGroup().Beleg_Unterverzeichnis.empty() && !GetFileNames(GetGroup().GetBelegverzeichnis()).empty();
    }

    // Without the tick, the group's bookings vanish from every balance. So it stays if locked bookings have counted. A
    // tick that was set in this form can be taken back.
    void StoreAuswerten() {
        const bool ticked = GetSheet().IsChecked(auswerten), free = IstLoeschbar(GetGroup());
        // Bookings that are locked now did not count until now. Those that get locked from now on do.
        if (ticked) m_counted = free;
        if (ticked || !m_counted || free) return StoreOne(auswerten);
        GetSheet().SetEntered(auswerten, false);
        Reload();
        UserInterface::Current().ShowMessage(LoadStr(Str::LockedBookingsCount));
    }

    bool m_counted = true;  // locked bookings have counted, or will once there are any
    // The folder is still proposed, as the user has entered none; and the form itself is entering it right now.
    bool m_proposes = false, m_proposing = false;
};

const RegisterForm<CBuchungsgruppe_Dialog> g_form(CBuchungsgruppe::Type, Dlg::Buchungsgruppe::Dialog);

}  // namespace
