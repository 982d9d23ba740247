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

const RegisterDialog<CKontonummer_bereits_vergeben, CKontonummer_bereits_vergeben_Dialog> g_taken(
    Dlg::Kontonummer_bereits_vergeben::Dialog);
const RegisterDialog<CKontogruppe_zusammenfassen> g_group(Dlg::Kontogruppe_zusammenfassen::Dialog);

}  // namespace
