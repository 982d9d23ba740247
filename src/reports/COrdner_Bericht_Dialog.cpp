#include "controls/CTreeFormView.h"
#include "reports/COrdner_Bericht.h"
#include "resources/dialogs/Ordner_Bericht.h"

static const RegisterForm<> g_form(COrdner_Bericht::Type, Dlg::Ordner_Bericht::Dialog);
