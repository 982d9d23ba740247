#include "vouchers/Belegumzug.h"

#include "bookings/Anfragen.h"
#include "groups/CBuchungsgruppe.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "util/Options.h"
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
    const CString folder = BuildFilename(folderBefore, BuildFilename(own, {}));
    const CString name = GetWay(GetBelegverzeichnisUm(group), folder).TrimRight("\\/");
    const bool isThere = IsSameFile(folder, GetFullPath(group.GetBelegverzeichnis()));
    const bool isUsed = HasBelege(group) || (!own.empty() && !GetFileNames(folder).empty());
    if (isUsed && (!isThere || name.GetLength() < own.GetLength())) own = name;
}

void BehalteBeleg(CFotoObjekt& object, const CString& folderBefore) {
    if (!object.HasBeleg()) return;
    const CString path = BuildFilename(folderBefore, object.Dokument), name = object.GetBelegname(path);
    // "2024/R1.pdf" is shorter than its full path, and the name alone is shorter than either.
    if (name.GetLength() < object.Dokument.GetLength() || !object.HasBeleg(path)) object.Dokument = name;
}

}  // namespace

CString GetWay(const CString& folder, const CString& path) {
    const CString from = GetFullPath(BuildFilename(folder, {})), to = GetFullPath(path);
    if (StartsWith(to, from)) return to.Mid(from.GetLength());
    const CString all = GetFullPath(BuildFilename(g_Options.Belegverzeichnis, {}));
    if (g_Options.Belegverzeichnis.empty() || !StartsWith(from, all) || !StartsWith(to, all)) return to;
    return std::filesystem::path(std::string(to)).lexically_relative(std::string(from)).string();
}

CString GetBelegverzeichnisUm(const CTreeEntry& entry) {
    return entry.GetParent() ? GetFullPath(Ask<CttBelegunterverzeichnis>(*entry.GetParent()).Verzeichnis) : CString();
}

void BehalteWegeHinaus(CBuchungsgruppe& group, const CString& own) {
    const CString before = BuildFilename(GetBelegverzeichnisUm(group), BuildFilename(own, {}));
    const CString now = GetFullPath(BuildFilename(group.GetBelegverzeichnis(), {}));
    ForEachTreeEntry(group, [&](CTreeEntry& each) {
        auto object = dynamic_cast<CFotoObjekt*>(&each);
        if (!object || !StartsWith(object->Dokument, "..")) return true;
        const CString folder = GetFullPath(BuildFilename(GetBelegverzeichnisUm(*object), {}));
        if (!StartsWith(folder, now)) return true;
        const CString path = BuildFilename(before + folder.Mid(now.GetLength()), object->Dokument);
        if (!StartsWith(path, before) && FileExists(path))
            ChangeEntry(
                *object, [&] { object->Dokument = object->GetBelegname(path); }, ByCode);
        return true;
    });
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
