// The forms of the rules of groups, and of their folder.
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Eingeschrankter_Datumsbereich.h"
#include "resources/dialogs/Konto_ausschliesen.h"
#include "resources/dialogs/Ordner_Regel_Buchungsgruppe.h"
#include "resources/dialogs/Soll__Habenkonto_ubernehmen.h"
#include "resources/strings/bookings.h"
#include "resources/strings/forms.h"
#include "resources/strings/group_rules.h"
#include "rules/CEingeschrankter_Datumsbereich.h"
#include "rules/CKonto_ausschliesen.h"
#include "rules/COrdner_Regel_Buchungsgruppe.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"

namespace {

class CEingeschrankter_Datumsbereich_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        using namespace Dlg::Eingeschrankter_Datumsbereich;
        for (int id : {Min__Datum, Max__Datum})
            if (IsOpened(id) && IsBlank(id)) Refuse(id, LoadStr(Str::InputRequired));
        for (int id : {Min__Datum, Max__Datum})
            if (IsOpened(id)) Refuse(id, LoadStr(Str::EnteredDateInvalid));
        if (GetDate(Min__Datum) >= GetDate(Max__Datum)) Refuse(Min__Datum, LoadStr(Str::MaxDateNotAfterMinDate));
    }

private:
    // Whether the user has emptied this date or made it invalid. A bound that came open from a file is not refused.
    bool IsOpened(int id) const { return GetSheet().IsEntered(id) && !GetDate(id).IsValid(); }
};

class CSoll__Habenkonto_ubernehmen_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        using namespace Dlg::Soll__Habenkonto_ubernehmen;
        if (IsBlank(Sollkonto) && IsBlank(Habenkonto)) Refuse(Sollkonto, LoadStr(Str::NoAccountSelected));
    }
};

const RegisterForm<> g_folder(COrdner_Regel_Buchungsgruppe::Type, Dlg::Ordner_Regel_Buchungsgruppe::Dialog);
const RegisterForm<> g_exclude(CKonto_ausschliesen::Type, Dlg::Konto_ausschliesen::Dialog);
const RegisterForm<CEingeschrankter_Datumsbereich_Dialog> g_dates(CEingeschrankter_Datumsbereich::Type,
                                                                  Dlg::Eingeschrankter_Datumsbereich::Dialog);
const RegisterForm<CSoll__Habenkonto_ubernehmen_Dialog> g_takeOver(CSoll__Habenkonto_ubernehmen::Type,
                                                                   Dlg::Soll__Habenkonto_ubernehmen::Dialog);

}  // namespace
