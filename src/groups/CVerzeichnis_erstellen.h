// Asked when a group's folder for vouchers does not exist yet.
#pragma once

#include "platform/CString.h"

struct CVerzeichnis_erstellen {
    CString Anzeigetext;
    bool Anlegen = false;
    bool Immer_nachfragen = true;  // off: the program never asks again
};
