#include "vouchers/Belegumzug.h"

#include "bookings/Anfragen.h"
#include "groups/CBuchungsgruppe.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "util/Guards.h"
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

// The path of the entry's voucher, or of the folder that the entry gives to those below.
CString GetPfad(const CTreeEntry& entry) {
    if (auto group = entry.As<CBuchungsgruppe>()) return GetFullPath(BuildFilename(group->GetBelegverzeichnis(), {}));
    auto object = dynamic_cast<const CFotoObjekt*>(&entry);
    return object && object->HasBeleg() ? GetFullPath(object->GetBelegpfad()) : CString();
}

// Keeps the vouchers of this one entry. False when those of all entries below it are settled too.
bool Behalte(CTreeEntry& entry, const CString& folderBefore) {
    if (auto object = dynamic_cast<CFotoObjekt*>(&entry); object && object->HasBeleg())
        object->Dokument = object->GetBelegname(BuildFilename(folderBefore, object->Dokument));
    auto group = entry.As<CBuchungsgruppe>();
    if (!group) return true;
    CString& own = group->Beleg_Unterverzeichnis;
    const CString folder = BuildFilename(folderBefore, BuildFilename(own, {}));
    // A group without a folder of its own may hold groups that have one.
    if (!HasBelege(*group) && (own.empty() || GetFileNames(folder).empty())) return own.empty();
    own = GetWay(GetBelegverzeichnisUm(*group), folder).TrimRight("\\/");
    return false;
}

}  // namespace

CString GetWay(const CString& folder, const CString& path) {
    const CString to = GetFullPath(path), all = GetFullPath(BuildFilename(g_Options.Belegverzeichnis, {}));
    CString from = GetFullPath(BuildFilename(folder, {})), up;
    for (; !StartsWith(to, from); up += "../") {
        if (g_Options.Belegverzeichnis.empty() || from == all || !StartsWith(from, all)) return to;
        from = BuildFilename(from, "../");
    }
    return up + to.Mid(from.GetLength());
}

CString GetBelegverzeichnisUm(const CTreeEntry& entry) {
    return entry.GetParent() ? GetFullPath(Ask<CttBelegunterverzeichnis>(*entry.GetParent()).Verzeichnis) : CString();
}

void BehalteBelege(CTreeEntry& entry, const CString& folderBefore) {
    // The entry had no place before, or one with the same folder around it.
    if (folderBefore.empty() || GetBelegverzeichnisUm(entry) == folderBefore) return;
    auto keep = [&](CTreeEntry& each) { return Behalte(each, folderBefore); };
    if (keep(entry)) ForEachTreeEntry(entry, keep);
}

std::function<void()> BehalteBelegeAusserhalb(CTreeEntry& entry, CString& own) {
    return [&entry, &own, ownBefore = own] {
        if (own == ownBefore) return;
        struct Place {
            CTreeEntry* Entry;
            CString Path, FolderAround;
        };
        std::vector<Place> outside;
        {
            const ScopedValue<CString> asBefore(own, ownBefore);
            const CString folder = GetFullPath(BuildFilename(Ask<CttBelegunterverzeichnis>(entry).Verzeichnis, {}));
            ForEachTreeEntry(entry, [&](CTreeEntry& each) {
                const CString path = GetPfad(each);
                if (path.empty() || StartsWith(path, folder)) return true;
                outside.push_back({&each, path, GetBelegverzeichnisUm(each)});
                return !each.IsA<CBuchungsgruppe>();
            });
        }
        auto isThere = [](const CString& path) { return GetPathType(path) > PathMissing; };
        // No bulk change: the tree would be rebuilt under the click that leaves the form.
        for (auto& [each, path, around] : outside)
            // The user may have moved all folders together.
            if (isThere(path) || !isThere(GetPfad(*each)))
                ChangeEntry(
                    *each, [&] { Behalte(*each, around); }, ByCode);
    };
}
