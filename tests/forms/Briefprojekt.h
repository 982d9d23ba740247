// The project of Brief.xpek: a report and a layout in its reports folder.
#pragma once

#include "Testprojekt.h"
#include "forms/CFormularlayout.h"
#include "forms/Formularelemente.h"

struct Briefprojekt : Testprojekt {
    Briefprojekt() : Testprojekt("forms/Brief.xpek") {}
};
