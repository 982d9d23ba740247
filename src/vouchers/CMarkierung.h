// A named rectangle on the picture of a voucher, in the picture's pixels. Its corners stay in the order in which they
// were drawn.
#pragma once

#include "tree/EntryType.h"

class CMarkierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung;
    int x = 0, y = 0, x2 = 0, y2 = 0;

    // Sets all corners as one change.
    void SetRect(int fromX, int fromY, int toX, int toY);
};
