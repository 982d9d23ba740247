#include "bookings/CKontonummer_fur_durchlaufende_Posten.h"
#include "controls/CQuestionDialog.h"
#include "resources/dialogs/Kontonummer_fur_durchlaufende_Posten.h"

static const RegisterDialog<CKontonummer_fur_durchlaufende_Posten> g_dialog(
    Dlg::Kontonummer_fur_durchlaufende_Posten::Dialog);
