#include "project/CNeues_Projekt.h"

#include "groups/CBuchungsgruppe.h"
#include "project/CProjekt.h"
#include "project/Zaehler.h"
#include "reports/COrdner_Bericht.h"
#include "resources/strings/project.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "util/Paths.h"

// clang-format off
const ValueType CNeues_Projekt::Type = DescribeValue<CNeues_Projekt>("Neues_Projekt")
    .field("Vorgabe", &CNeues_Projekt::Vorgabe)
    .field("XML-Format", &CNeues_Projekt::XML_Format);
// clang-format on

namespace {

// The bookings directly in a bookings folder stay.
void RemoveSampleBookings(CProjekt& project) {
    std::vector<CTreeEntry*> samples;
    ForEach<CBuchungsgruppe>(project, [&](CBuchungsgruppe& group) {
        for (auto& booking : group.Buchungen) samples.push_back(&booking);
    });
    DeleteEntries(samples);
    // The numbers begin anew.
    project.Buchungs_ID = 1;
    ForEach<CBuchung>(project, [&](CBuchung& left) { Ask<CttIDVergeben>(left, {{}, Buchungszaehler, left.ID}); });
}

}  // namespace

CNeues_Projekt::CNeues_Projekt() : Vorgabe(LoadStr(Str::ExampleProject)) {}

std::vector<CString> CNeues_Projekt::GetVorgaben() {
    std::vector<CString> titles;
    std::error_code error;
    for (auto& file : std::filesystem::directory_iterator(ToRealPath(GetProgramDirectory()), error)) {
        const auto extension = file.path().extension();
        if (file.is_regular_file(error) && (extension == ".pek" || extension == ".xpek"))
            titles.push_back(GetFileTitle(FromRealPath(file.path())));
    }
    std::sort(titles.begin(), titles.end());
    titles.erase(std::unique(titles.begin(), titles.end()), titles.end());
    titles.insert(titles.begin(), LoadStr(Str::EmptyProject));
    return titles;
}

bool CNeues_Projekt::IsLeer() const { return Vorgabe.empty() || Vorgabe == LoadStr(Str::EmptyProject); }

CString CNeues_Projekt::GetDatei() const {
    const CString file = BuildFilename(GetProgramDirectory(), Vorgabe + ".pek"), xml = ChangeExtension(file, ".xpek");
    return !FileExists(file) && FileExists(xml) ? xml : file;
}

bool CNeues_Projekt::Create(CTreeDocument& document) const {
    if (!IsLeer()) {
        if (!document.ReadAsTemplate(GetDatei())) return false;
        RemoveSampleBookings(document.GetRoot<CProjekt>());
    }
    auto& project = document.GetRoot<CProjekt>();
    project.OnCreated();
    if (!IsLeer()) return true;
    // The folder's own texts are German.
    for (auto& folder : project.Ordner_Bericht)
        folder.Kopfzeile_links = "[Name lang]", folder.Fuszeile_rechts = "[Seite] / [Seiten]";
    return true;
}
