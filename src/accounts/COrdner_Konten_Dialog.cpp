#include "accounts/COrdner_Konten.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Ordner_Konten.h"

static const RegisterForm<> g_form(COrdner_Konten::Type, Dlg::Ordner_Konten::Dialog);
