// The identity of an entry: a number that no other entry of its project has, kept for ever once it was stored.
#pragma once

#include "platform/CArchive.h"

struct CDataNote {
    int Id = 0;
    int Flags = 0;
    COleDateTime Stamp1, Stamp2, Stamp3, Stamp4;
    CString TypeText, Text2;
    int StoreVersion = 2;

    // A note with this identity, stamped with the present moment.
    static CDataNote Now(int id, const CString& typeText);

    // The object with its class in front, as it stands inside the records of entries.
    void Store(CArchive& archive) const;
    static constexpr const char* ClassName = "CDataNote";
    // Reads the record behind the class.
    void Load(CArchive& archive);

    // Compares to the bit, the time stamps included.
    bool operator==(const CDataNote& other) const;
};
