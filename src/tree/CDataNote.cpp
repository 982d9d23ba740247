#include "tree/CDataNote.h"

#include "platform/Clock.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Numbers.h"

bool CDataNote::operator==(const CDataNote& other) const {
    return Id == other.Id && Flags == other.Flags && StoreVersion == other.StoreVersion && TypeText == other.TypeText &&
           Text2 == other.Text2 && IsIdentical(Stamp1, other.Stamp1) && IsIdentical(Stamp2, other.Stamp2) &&
           IsIdentical(Stamp3, other.Stamp3) && IsIdentical(Stamp4, other.Stamp4);
}

CDataNote CDataNote::Now(int id, const CString& typeText) {
    CDataNote note;
    note.Id = id;
    note.TypeText = typeText;
    note.Stamp1 = note.Stamp2 = note.Stamp3 = note.Stamp4 = GetCurrentTime();
    return note;
}

void CDataNote::Store(CArchive& archive) const {
    archive.WriteClass(ClassName);
    archive << StoreVersion << Id << Flags << Text2 << Stamp4 << Stamp3 << Stamp1 << Stamp2 << TypeText;
}

void CDataNote::Load(CArchive& archive) {
    int version;
    archive >> version;
    if (version != 1 && version != 2)
        archive.Refuse(CString(ClassName) + " has the unknown version " + IntStr(version));
    StoreVersion = g_Session.g_bNoUpdate ? version : 2;
    archive >> Id >> Flags >> Text2 >> Stamp4 >> Stamp3 >> Stamp1 >> Stamp2 >> TypeText;
}
