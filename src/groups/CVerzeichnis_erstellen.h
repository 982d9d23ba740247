// Asked when a group's folder for vouchers does not exist yet.
#pragma once

#include "tree/TypeTable.h"

struct CVerzeichnis_erstellen {
    static const ValueType Type;
    CString Anzeigetext;
    bool Anlegen = false;
    bool Immer_nachfragen = true;  // off: the program never asks again
};
