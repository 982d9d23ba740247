#include "bookings/COrdner_Buchungen.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Ordner_Buchungen.h"

// The folder has nothing to edit.
static const RegisterForm<> g_form(COrdner_Buchungen::Type, Dlg::Ordner_Buchungen::Dialog);
