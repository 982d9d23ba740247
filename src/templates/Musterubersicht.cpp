#include "templates/Musterubersicht.h"

#include "bookings/COrdner_Buchungen.h"
#include "project/CProjekt.h"
#include "templates/COrdner_Muster.h"
#include "util/Strings.h"

namespace {

// From group to group: their bookings are not looked at.
void CollectFolders(const ChildList<CBuchungsgruppe>& groups, std::vector<COrdner_Muster*>& folders) {
    for (auto& group : groups) {
        for (auto& folder : group.Ordner_Muster) folders.push_back(&folder);
        CollectFolders(group.Buchungsgruppen, folders);
    }
}

std::vector<COrdner_Muster*> GetFolders(const CProjekt& project) {
    std::vector<COrdner_Muster*> folders;
    for (auto& folder : project.Ordner_Muster) folders.push_back(&folder);
    for (auto& bookings : project.Ordner_Buchungen) CollectFolders(bookings.Buchungsgruppen, folders);
    return folders;
}

}  // namespace

std::vector<Musterubersicht::Row> Musterubersicht::GetRows(CTreeDocument& document, const CTreeEntry* selected,
                                                           const CString& search) {
    auto project = document.GetRootEntry().As<CProjekt>();
    if (!project) return {};
    const auto serving = Ask<CGetMusterOrdner>(selected ? *selected : *project).Ordner;

    enum Section { Bookmarks, Serving, Others };
    struct Found {
        std::pair<Section, SortKey> Place;
        CTreeEntry* Entry;
    };
    std::vector<Found> found;
    for (auto folder : GetFolders(*project)) {
        if (search.empty())
            for (auto& bookmark : folder->Lesezeichen) found.push_back({{Bookmarks, bookmark.Bezeichnung}, &bookmark});
        for (auto& muster : folder->Muster)
            if (ContainsNoCase(muster.Bezeichnung, search))
                found.push_back({{folder == serving ? Serving : Others, muster.Bezeichnung}, &muster});
    }
    std::stable_sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.Place < b.Place; });

    std::vector<Row> rows;
    rows.reserve(found.size());
    for (auto& [place, entry] : found)
        rows.push_back({entry, (place.first == Bookmarks ? "-> " : "") + entry->GetCaption()});
    return rows;
}
