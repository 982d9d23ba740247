// The forms of a cost centre and of its folder.
#include "classification/COrdner_Kostenstelle.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Kostenstelle.h"
#include "resources/dialogs/Ordner_Kostenstelle.h"

static const RegisterForm<> g_costCentre(CKostenstelle::Type, Dlg::Kostenstelle::Dialog);
static const RegisterForm<> g_folder(COrdner_Kostenstelle::Type, Dlg::Ordner_Kostenstelle::Dialog);
