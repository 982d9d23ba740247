// The questions that accounts ask in dialogs of their own.
#include <QDialogButtonBox>

#include "accounts/Kontogruppe.h"
#include "accounts/Kontonummern.h"
#include "controls/CQuestionDialog.h"
#include "resources/dialogs/Kontogruppe_zusammenfassen.h"
#include "resources/dialogs/Kontonummer_bereits_vergeben.h"

namespace {

class CKontonummer_bereits_vergeben_Dialog : public CQuestionDialog {
public:
    CKontonummer_bereits_vergeben_Dialog(DialogId dialog, const TypeTable& table, void* question)
        : CQuestionDialog(dialog, table, question) {
        // The account can't keep this number, so there is nothing to cancel.
        GetButtons().setStandardButtons(QDialogButtonBox::Ok);
    }
};

class CKontogruppe_zusammenfassen_Dialog : public CQuestionDialog {
public:
    CKontogruppe_zusammenfassen_Dialog(DialogId dialog, const TypeTable& table, void* question)
        : CQuestionDialog(dialog, table, question) {
        using namespace Dlg::Kontogruppe_zusammenfassen;
        ShowOnlyWith(Neues_Konto_anlegen, {NameLabel, Bezeichnung});
    }
};

const RegisterDialog<CKontonummer_bereits_vergeben, CKontonummer_bereits_vergeben_Dialog> g_taken(
    Dlg::Kontonummer_bereits_vergeben::Dialog);
const RegisterDialog<CKontogruppe_zusammenfassen, CKontogruppe_zusammenfassen_Dialog> g_group(
    Dlg::Kontogruppe_zusammenfassen::Dialog);

}  // namespace
