// The number of the account for transit items, as a question for ShowDialog and as a record. Nothing asks for it so
// far.
#pragma once

#include "platform/CObject.h"
#include "tree/TypeTable.h"

struct CKontonummer_fur_durchlaufende_Posten : CObject {
    static const ValueType Type;
    void Serialize(CArchive& archive) override { Type.Serialize(this, archive); }

    CString Kontonummer;
};
