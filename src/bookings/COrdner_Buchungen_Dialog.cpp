#include "bookings/COrdner_Buchungen.h"
#include "controls/CTreeFormView.h"

// The folder has nothing to edit.
static const RegisterForm<> g_form(COrdner_Buchungen::Type, 1130);
