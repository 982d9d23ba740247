// The forms of a print form layout and of its elements.
#include "controls/CTreeFormView.h"
#include "forms/CFormularlayout.h"
#include "forms/Formularelemente.h"
#include "resources/dialogs/Formular_Bitmap.h"
#include "resources/dialogs/Formular_Linie.h"
#include "resources/dialogs/Formular_Text.h"
#include "resources/dialogs/Formular_Zeichenelementgruppe.h"
#include "resources/dialogs/Formularbedingung.h"
#include "resources/dialogs/Formularlayout.h"
#include "resources/dialogs/Layouteinstellungen.h"

namespace {

const RegisterForm<> g_layout(CFormularlayout::Type, Dlg::Formularlayout::Dialog);
const RegisterForm<> g_text(CFormular_Text::Type, Dlg::Formular_Text::Dialog);
const RegisterForm<> g_line(CFormular_Linie::Type, Dlg::Formular_Linie::Dialog);
const RegisterForm<> g_picture(CFormular_Bitmap::Type, Dlg::Formular_Bitmap::Dialog);
const RegisterForm<> g_settings(CLayouteinstellungen::Type, Dlg::Layouteinstellungen::Dialog);
const RegisterForm<> g_group(CFormular_Zeichenelementgruppe::Type, Dlg::Formular_Zeichenelementgruppe::Dialog);
const RegisterForm<> g_condition(CFormularbedingung::Type, Dlg::Formularbedingung::Dialog);

}  // namespace
