#include "classification/CKlassifizierungsverweis.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Klassifizierungsverweis.h"

static const RegisterForm<> g_form(CKlassifizierungsverweis::Type, Dlg::Klassifizierungsverweis::Dialog);
