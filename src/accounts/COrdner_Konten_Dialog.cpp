#include "accounts/COrdner_Konten.h"
#include "controls/CTreeFormView.h"

static const RegisterForm<> g_form(COrdner_Konten::Type, 1125);
