// Pairs of texts, with their records in an archive. An unknown version raises CArchiveException.
#pragma once

#include <vector>

#include "platform/CObject.h"
#include "platform/CString.h"

class CStringToString : public CObject {
public:
    CStringToString() = default;
    CStringToString(CString first, CString second) : First(std::move(first)), Second(std::move(second)) {}

    CString First, Second;

    void Clear() { *this = {}; }
    CStringToString Clone() const { return *this; }
    void Serialize(CArchive& archive) override;
};

class CStringTable : public CObject {
public:
    std::vector<CStringToString> Pairs;

    CStringTable Clone() const { return *this; }
    // A record that is refused leaves the table as it was.
    void Serialize(CArchive& archive) override;
};
