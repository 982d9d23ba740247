#include "classification/COrdner_Klassifizierung.h"

#include "classification/CBuchungsklassifizierung.h"
#include "resources/menus.h"
#include "resources/strings/classification.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Strings.h"

// clang-format off
const EntryType COrdner_Klassifizierung::Type = Describe<COrdner_Klassifizierung>("Ordner_Klassifizierung")
    .displayName("Ordner Klassifizierung")
    .field("Bezeichnung", &COrdner_Klassifizierung::Bezeichnung)
    .field("Filtern", &COrdner_Klassifizierung::Filtern)
    .field("Auswahl", &COrdner_Klassifizierung::Auswahl)
    .children("Klassifizierung", &COrdner_Klassifizierung::Klassifizierungen)
        .sortedBy([](const CKlassifizierung& k) { return k.ID; })
    .children("Export", &COrdner_Klassifizierung::Exporte)
    .children("Import aus Textdatei", &COrdner_Klassifizierung::Importe)
    .record(1, "Bezeichnung, Klassifizierung:plain")
    .record(2, "Bezeichnung, Filtern, int=0, Auswahl, Klassifizierung:plain")
    .record(3).like(2).add("Export, Import_aus_Textdatei")
    .record(4).like(3).replace("Klassifizierung:plain", "Klassifizierung")
    .record(5).like(4).remove("int=0")
    .menu(Menu::Ordner_Klassifizierung).named();
// clang-format on

CString COrdner_Klassifizierung::GetCaption() const {
    return FormatStr(LoadStr(Str::ClassificationFolderCaption), Bezeichnung, FormatStyle::Printf);
}

CString COrdner_Klassifizierung::GetTitle() const {
    const StoredWording wording;
    return GetCaption();
}

CKlassifizierung* COrdner_Klassifizierung::FindKlassifizierung(const CString& title) {
    CKlassifizierung* found = nullptr;
    if (!title.empty())
        ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& k) {
            if (!found && k.GetTitle() == title) found = &k;
            return !found;
        });
    return found;
}

std::vector<CString> COrdner_Klassifizierung::GetTitles() {
    std::vector<CString> titles;
    ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& entry) { titles.push_back(entry.GetTitle()); });
    return titles;
}

CString COrdner_Klassifizierung::CompleteTitle(const CString& text) {
    // Nobody sees blanks at the ends: lists leave them out.
    const CString seen = text.Trimmed();
    if (seen.empty() || FindKlassifizierung(text)) return text;
    std::vector<CString> byTitle, byNumber;
    ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& k) {
        if (k.GetTitle().Trimmed() == seen) byTitle.push_back(k.GetTitle());
        if (k.ID == seen) byNumber.push_back(k.GetTitle());
    });
    const auto& titles = byTitle.empty() ? byNumber : byTitle;
    return titles.size() == 1 ? titles.front() : text;
}

void COrdner_Klassifizierung::OnTitelGeaendert(const CKlassifizierung& changed, const CKlassifizierung& before) {
    CspKlassifizierungBezeichnungGeaendert change;
    change.Klasse = Bezeichnung;
    change.AlteID = before.ID;
    change.AlterTitel = before.GetTitle();
    change.NeuerTitel = changed.GetTitle();
    // While the class has no title, the old one still tells its bookings from the others.
    if (change.AlterTitel.Trimmed().empty() || change.NeuerTitel.Trimmed().empty()) return;
    ForEach<CKlassifizierung>(*this, [&](CKlassifizierung& k) {
        if (&k != &changed) change.AndereTitel.push_back(k.GetTitle());
    });
    // Changed by code: after an edit, a folder with a namesake from an old file would get another name, and lose its
    // bookings.
    if (Auswahl == change.AlterTitel && !change.IsTitelVergeben(Auswahl))
        ChangeEntry(
            *this, [&] { Auswahl = change.NeuerTitel; }, ByCode);
    GetRoot().Spider(change);
}

bool COrdner_Klassifizierung::IsNameVergeben(const CString& name) const {
    auto list = GetParent() ? GetParent()->GetType().GetListFor(Type) : nullptr;
    if (!list) return false;
    const auto folders = list->In(*GetParent()).GetEntries();
    return std::any_of(folders.begin(), folders.end(), [&](auto& folder) {
        return folder.get() != this && static_cast<COrdner_Klassifizierung&>(*folder).Bezeichnung == name;
    });
}

void COrdner_Klassifizierung::MakeNameUnique() {
    CString name = Bezeichnung;
    for (int n = 1; !name.empty() && IsNameVergeben(Bezeichnung); ++n) Bezeichnung = name + "(" + IntStr(n) + ")";
}

// Bookings know a folder by its name: a copy that shared it would take them over as soon as either is changed.
void COrdner_Klassifizierung::TakeFreeNumbers() { MakeNameUnique(); }

void COrdner_Klassifizierung::OnChanged(const CTreeEntry& before) {
    MakeNameUnique();
    CspKlasseBezeichnungChanged change;
    change.AlterName = static_cast<const COrdner_Klassifizierung&>(before).Bezeichnung;
    change.NeuerName = Bezeichnung;
    if (change.AlterName.empty() || change.NeuerName.empty() || change.AlterName == change.NeuerName) return;
    if (!IsNameVergeben(change.AlterName)) GetRoot().Spider(change);
}
