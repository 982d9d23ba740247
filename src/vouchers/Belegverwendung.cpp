#include "vouchers/Belegverwendung.h"

#include "bookings/Anfragen.h"
#include "groups/CBuchungsgruppe.h"
#include "tree/CTreeDocument.h"
#include "util/Options.h"
#include "util/Paths.h"

namespace {

// The same text for all spellings of a path.
CString GetKey(const CString& path) {
    CString key = NormalizePath(GetFullPath(path)).Upper();
    std::ranges::replace(key, '\\', '/');
    return key;
}

CString GetFolderKey(const CString& folder) { return GetKey(folder).TrimRight("/") + "/"; }

CString GetFolderKey(const CTreeEntry& entry) { return GetFolderKey(Ask<CttBelegunterverzeichnis>(entry).Verzeichnis); }

}  // namespace

const Belegverwendung& Belegverwendung::Get(CTreeDocument& document) {
    auto& uses = document.Computed<Belegverwendung>();
    if (uses.m_base != g_Options.Belegverzeichnis) uses = Belegverwendung(document);
    return uses;
}

Belegverwendung::Belegverwendung(CTreeDocument& document) : m_base(g_Options.Belegverzeichnis) {
    CTreeEntry& root = document.GetRootEntry();
    NoteAll(root, m_folders[&root] = GetFolderKey(root));
}

bool Belegverwendung::Update(CTreeDocument& document, uint64_t count) {
    const auto changes = document.GetChangesSince(count);
    if (!changes) return false;
    for (auto& change : *changes) {
        CTreeEntry* entry = change.Entry.get();
        if (!entry) continue;
        const CString folder = GetFolderKey(*entry);
        const auto known = m_folders.find(entry);
        const bool elsewhere = known != m_folders.end() && std::exchange(known->second, folder) != folder;
        if (elsewhere || change.What == CTreeDocument::Change::Inserted)
            NoteAll(*entry, folder);
        else if (auto object = dynamic_cast<CFotoObjekt*>(entry))
            Note(*object, folder);
    }
    return true;
}

void Belegverwendung::NoteAll(CTreeEntry& start, const CString& folder) {
    if (start.IsA<CBuchungsgruppe>()) m_folders[&start] = folder;
    if (auto object = dynamic_cast<CFotoObjekt*>(&start)) Note(*object, folder);
    ForEachTreeEntry(start, [&](CTreeEntry& below) {
        if (below.IsA<CBuchungsgruppe>()) return NoteAll(below, GetFolderKey(below)), false;
        if (auto object = dynamic_cast<CFotoObjekt*>(&below)) Note(*object, folder);
        return true;
    });
}

void Belegverwendung::Note(CFotoObjekt& object, const CString& folder) {
    const int id = object.GetId();
    if (const auto before = m_places.extract(id)) before.mapped()->erase(id);
    if (!object.HasBeleg()) return;
    const bool isName = object.Dokument.find_first_of("\\/:") == CString::npos;
    Users& users = m_users[isName ? folder + object.Dokument.Upper() : GetKey(object.GetBelegpfad())];
    users[id] = &object;
    m_places[id] = &users;
}

std::vector<CFotoObjekt*> Belegverwendung::GetUsers(const CString& path) const {
    std::vector<CFotoObjekt*> alive;
    if (const auto found = m_users.find(GetKey(path)); found != m_users.end())
        for (auto& [id, user] : found->second)
            if (user) alive.push_back(user.get());
    return alive;
}

std::vector<CFotoObjekt*> Belegverwendung::FindUsers(const CString& path) {
    std::vector<CFotoObjekt*> users;
    for (CTreeDocument* document : CTreeDocument::GetOpen())
        std::ranges::copy(Get(*document).GetUsers(path), std::back_inserter(users));
    return users;
}

std::vector<int> Belegverwendung::Count(const CString& folder, std::span<const CString> names) const {
    const CString key = GetFolderKey(folder);
    std::vector<int> counts(names.size());
    for (size_t i = 0; i < names.size(); ++i)
        if (const auto found = m_users.find(key + names[i].Upper()); found != m_users.end())
            for (auto& [id, user] : found->second) counts[i] += user.get() != nullptr;
    return counts;
}
