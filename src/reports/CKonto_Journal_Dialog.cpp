#include "controls/CTreeFormView.h"
#include "reports/CKonto_Journal.h"
#include "resources/dialogs/Konto_Journal.h"

static const RegisterForm<> g_form(CKonto_Journal::Type, Dlg::Konto_Journal::Dialog);
