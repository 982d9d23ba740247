#include "classification/ClassRows_Window.h"

#include "classification/COrdner_Klassifizierung.h"
#include "project/CProjekt.h"

namespace {

constexpr int MostClassRows = 16;

// A value that is not chosen yet is stored as a blank, which would stand unseen before what is typed.
CString GetClass(const std::vector<CBuchungsklassifizierung>& values, const CString& folder) {
    const auto value = std::ranges::find(values, folder, &CBuchungsklassifizierung::Klasse);
    return value != values.end() ? value->Wert.Trimmed() : CString();
}

// Replaces all values of that folder: the row shows only the first.
void SetClass(std::vector<CBuchungsklassifizierung>& values, COrdner_Klassifizierung& folder, const CString& title) {
    const auto isMeant = [&](auto& value) { return value.Klasse == folder.Bezeichnung; };
    const auto place = std::ranges::find_if(values, isMeant) - values.begin();
    std::erase_if(values, isMeant);
    if (title.empty()) return;
    auto found = folder.FindKlassifizierung(title);
    values.insert(values.begin() + place, {folder.Bezeichnung, title, found ? found->GetId() : 0});
}

}  // namespace

void FormWithClassRows::AddRows(Values CTreeEntry::*values, const ClassRows& rows) {
    auto project = GetEntry()->GetRoot().As<CProjekt>();
    if (!project) return;
    int row = 0;
    for (auto& folder : project->Ordner_Klassifizierung) {
        if (row == MostClassRows) break;
        const int id = 2 * row++, top = GetSheet().GetBottom(rows.Page) + 3;
        const WeakEntry<COrdner_Klassifizierung> handle(&folder);
        GetSheet().Add(
            {.Id = rows.Label + id, .Kind = "label", .Text = folder.Bezeichnung + ":", .Place = {{12, top, 76, 13}}},
            rows.Page);
        GetSheet().Add({.Id = rows.Picker + id,
                        .Kind = "list",
                        .Place = {{108, top, 252, 13}, true},
                        .Choices = [handle] { return handle ? handle->GetTitles() : std::vector<CString>(); },
                        .Completion = [handle](auto& text) { return handle ? handle->CompleteTitle(text) : text; }},
                       rows.Page);
        Bind(
            rows.Picker + id,
            [=](const CTreeEntry& e) { return handle ? GetClass(e.*values, handle->Bezeichnung) : CString(); },
            [=](CTreeEntry& e, const CString& title) {
                if (handle) SetClass(e.*values, *handle, handle->CompleteTitle(title));
            });
        WaitForCommit(rows.Picker + id);
    }
}
