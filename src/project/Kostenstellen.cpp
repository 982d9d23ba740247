#include "project/Kostenstellen.h"

#include "classification/COrdner_Klassifizierung.h"
#include "classification/COrdner_Kostenstelle.h"
#include "project/CProjekt.h"

namespace {

// Projects have a list of classification folders from this version on.
constexpr int FirstVersionWithClassifications = 9;

void AppendCopies(std::span<const std::unique_ptr<CTreeEntry>> entries, CTreeEntry& parent, ChildArray& list) {
    for (auto& entry : entries) list.Attach(parent, list.GetCount(), entry->CloneForPaste());
}

void CopyGuests(const ChildArray& from, CTreeEntry& parent, ChildArray& list) {
    AppendCopies(from.GetAll().subspan(from.GetCount()), parent, list);
}

// The new entry gets the identity of the old one: bookings hold it, and no other entry must get it while the old one is
// kept.
template <class T>
std::unique_ptr<T> MakeSuccessor(const CTreeEntry& old) {
    auto entry = std::make_unique<T>();
    if (old.GetDataNote()) entry->SetDataNote(CDataNote::Now(old.GetId(), T::Type.GetDisplayName()));
    return entry;
}

void Convert(const ChildList<CKostenstelle>& centres, CTreeEntry& parent, ChildArray& list) {
    for (auto& centre : centres) {
        auto k = MakeSuccessor<CKlassifizierung>(centre);
        k->ID = centre.ID, k->Bezeichnung = centre.Bezeichnung, k->Kommentar = centre.Kommentar;
        Convert(centre.Kostenstellen, *k, k->Klassifizierungen);
        list.Attach(parent, 0, std::move(k));
    }
    CopyGuests(centres, parent, list);
}

}  // namespace

void KonvertiereKostenstellen(CProjekt& project) {
    auto& old = project.Ordner_Kostenstelle;
    auto& folders = project.Ordner_Klassifizierung;
    if (!old.IsEmpty()) {
        auto folder = MakeSuccessor<COrdner_Klassifizierung>(old[0]);
        folder->Bezeichnung = "Kostenstelle";
        for (auto& each : old) {
            Convert(each.Kostenstellen, *folder, folder->Klassifizierungen);
            AppendCopies(each.Exporte.GetAll(), *folder, folder->Exporte);
            AppendCopies(each.Importe.GetAll(), *folder, folder->Importe);
        }
        folders.Attach(project, folders.GetCount(), std::move(folder));
    }
    CopyGuests(old, project, folders);
    // A project that keeps a version without a place for the new folder writes the old ones back.
    if (project.GetStoreVersion() >= FirstVersionWithClassifications) old.Clear();
}
