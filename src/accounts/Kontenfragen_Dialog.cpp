// The questions that accounts ask in dialogs of their own.
#include <QDialogButtonBox>

#include "accounts/Kontogruppe.h"
#include "accounts/Kontonummern.h"
#include "controls/CQuestionDialog.h"

namespace {

class CKontonummer_bereits_vergeben_Dialog : public CQuestionDialog {
public:
    CKontonummer_bereits_vergeben_Dialog(int dialog, const TypeTable& table, void* question)
        : CQuestionDialog(dialog, table, question) {
        // The account can't keep this number, so there is nothing to cancel.
        GetButtons().setStandardButtons(QDialogButtonBox::Ok);
    }
};

const RegisterDialog<CKontonummer_bereits_vergeben, CKontonummer_bereits_vergeben_Dialog> g_taken(2166);
const RegisterDialog<CKontogruppe_zusammenfassen> g_group(11120);

}  // namespace
