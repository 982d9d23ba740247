#include "vouchers/Belegumzug.h"

#include "bookings/Anfragen.h"
#include "groups/CBuchungsgruppe.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

bool HasBelege(CTreeEntry& start) {
    bool any = false;
    ForEachTreeEntry(start, [&](CTreeEntry& entry) {
        auto object = dynamic_cast<CFotoObjekt*>(&entry);
        any |= object && object->HasBeleg();
        return !any;
    });
    return any;
}

void BehalteVerzeichnis(CBuchungsgruppe& group, const CString& folderBefore) {
    CString& own = group.Beleg_Unterverzeichnis;
    const CString folder = BuildFilename(folderBefore, BuildFilename(own, {})), around = GetBelegverzeichnisUm(group);
    // What lies below the folder around it still does so on another computer.
    CString name = StartsWith(folder, around) ? folder.Mid(around.GetLength()) : folder;
    name.TrimRight("\\/");
    const bool isThere = IsSameFile(folder, GetFullPath(group.GetBelegverzeichnis()));
    if ((!isThere || name.GetLength() < own.GetLength()) && HasBelege(group)) own = name;
}

void BehalteBeleg(CFotoObjekt& object, const CString& folderBefore) {
    if (!object.HasBeleg()) return;
    const CString path = BuildFilename(folderBefore, object.Dokument), name = object.GetBelegname(path);
    // "2024/R1.pdf" is shorter than its full path, and the name alone is shorter than either.
    if (name.GetLength() < object.Dokument.GetLength() || !object.HasBeleg(path)) object.Dokument = name;
}

}  // namespace

CString GetBelegverzeichnisUm(const CTreeEntry& entry) {
    return entry.GetParent() ? GetFullPath(Ask<CttBelegunterverzeichnis>(*entry.GetParent()).Verzeichnis) : CString();
}

void BehalteBelege(CTreeEntry& entry, const CString& folderBefore) {
    // It had no place, or one like this.
    if (folderBefore.empty() || GetBelegverzeichnisUm(entry) == folderBefore) return;
    auto keep = [&](CTreeEntry& each) {
        if (auto group = each.As<CBuchungsgruppe>()) return BehalteVerzeichnis(*group, folderBefore), false;
        if (auto object = dynamic_cast<CFotoObjekt*>(&each)) BehalteBeleg(*object, folderBefore);
        return true;
    };
    if (keep(entry)) ForEachTreeEntry(entry, keep);
}
