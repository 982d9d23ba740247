// Says for one classification folder which of its classifications a booking belongs to. Both are named by text.
#pragma once

#include "tree/TypeTable.h"

class CBuchungsklassifizierung {
public:
    static const ValueType Type;
    CString Klasse;  // the folder's name
    CString Wert;    // the classification's title; a single blank stands for "none yet"
    int ID = 0;
};
