// The forms of a template, a bookmark and their folder.
#include "bookings/Splitprufung_Window.h"
#include "classification/ClassRows_Window.h"
#include "resources/dialogs/Lesezeichen.h"
#include "resources/dialogs/Muster.h"
#include "resources/dialogs/Ordner_Muster.h"
#include "resources/strings/bookings.h"
#include "resources/strings/forms.h"
#include "resources/strings/template_forms.h"
#include "templates/CLesezeichen.h"
#include "templates/CMuster.h"
#include "templates/COrdner_Muster.h"

namespace {

using namespace Dlg::Muster;

class CMuster_Dialog : public FormWithClassRows {
public:
    using FormWithClassRows::FormWithClassRows;

protected:
    void SetUp() override {
        WaitForCommit(Belegnummer_vergeben);
        AddClassRows(&CMuster::Klassifizierungen, {.Label = ClassLabel, .Picker = ClassPicker});
    }

    void CheckInput() override {
        if (IsBlank(Bezeichnung)) Refuse(Bezeichnung, LoadStr(Str::InputRequired));
        if (GetSheet().IsChecked(Betrag_aus_Kontosaldo_bestimmen) && IsBlank(Kontensaldo))
            Refuse(Kontensaldo, LoadStr(Str::BalanceAccountMissing));
        if (GetSheet().IsChecked(Formel) && IsBlank(SBetrag)) Refuse(SBetrag, LoadStr(Str::FormulaMissing));
        CheckSplit(*this, Soll_Splitkonto, Soll_Split);
        CheckSplit(*this, Haben_Splitkonto, Haben_Split);
    }
};

const RegisterForm<CMuster_Dialog> g_template(CMuster::Type, Dlg::Muster::Dialog);
const RegisterForm<> g_bookmark(CLesezeichen::Type, Dlg::Lesezeichen::Dialog);
const RegisterForm<> g_folder(COrdner_Muster::Type, Dlg::Ordner_Muster::Dialog);

}  // namespace
