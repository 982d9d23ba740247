#include "output/Berichtsrahmen.h"

#include "classification/COrdner_Klassifizierung.h"
#include "output/CBericht.h"
#include "project/CProjekt.h"
#include "resources/strings/previews.h"
#include "resources/strings/wording.h"
#include "util/Dates.h"
#include "util/Options.h"

namespace {

constexpr int UnitsPerCm = 200, RightBorder = 400, NoteSpace = 40, LargestFont = 72;

// Whatever the options say, the report stays on the paper.
double Margin(double centimetres) { return std::clamp(centimetres, 0.0, 10.0); }

bool AddRangeTable(CProjekt& project, CBereichsauswahlInDenBericht& request) {
    auto table = std::make_unique<CB_Tabelle>(2);
    table->HeaderRows = 0;
    table->LeftOffset = UnitsPerCm * static_cast<int>(Margin(g_Options.linker_Rand_fur_die_Bereichsangabe));
    auto addRow = [&](const CString& name, const CString& value) {
        table->AddRow({WithApostrophes(name)});
        table->SetBoldCell(1, WithApostrophes(value));
    };
    if (project.Datumsbereich) {
        addRow(LoadStr(Str::RangeFrom), DateStr(project.min__Datum));
        addRow(LoadStr(Str::RangeTo), DateStr(project.max__Datum));
    }
    if (project.Filtern_nach_Kostenstelle && !project.Kostenstelle.empty())
        addRow(LoadStr(Str::RangeCostCentre), project.Kostenstelle);
    CString notes;
    for (auto& folder : project.Ordner_Klassifizierung) {
        if (!folder.Filtern) continue;
        auto selected = folder.GetAuswahl();
        addRow(folder.Bezeichnung + ":", selected ? folder.Auswahl : LoadStr(Str::FilteredWithoutClass));
        if (selected && selected->Kommentar_in_Berichten_anzeigen) notes += selected->Kommentar + "\n";
    }
    if (table->GetRowCount() > 0) request.Bericht.AddEintrag(std::move(table));
    if (!notes.empty()) request.Bericht.AddTextLines("(Size-1)" + notes, NoteSpace, NoteSpace);
    return true;
}

const auto g_project = Extend<CProjekt>().onToTop(AddRangeTable);

}  // namespace

void SetBerichtsrahmen(CBericht& bericht, const CTreeEntry& owner, bool withCaption) {
    bericht.BorderLeft = static_cast<int>(Margin(g_Options.linker_Rand_cm) * UnitsPerCm);
    bericht.BorderRight = RightBorder;
    if (g_Options.Schriftgrose_Tabellenbereich > 0)
        bericht.FontSize = std::min(g_Options.Schriftgrose_Tabellenbereich, LargestFont);
    if (withCaption) bericht.HeaderLeft = owner.GetCaption();

    auto project = owner.FindParent<CProjekt>();
    if (!project) return;
    auto& folders = project->Ordner_Bericht;
    CttKopfFusszeile texts;
    if (!const_cast<CTreeEntry&>(owner).ToTop(texts) && (folders.IsEmpty() || !folders.At(0).ToTop(texts))) return;
    bericht.HeaderLeft += (withCaption ? "  " : "") + project->ReplaceProjektPlatzhalter(texts.Kopfzeile_links);
    bericht.HeaderRight = project->ReplaceProjektPlatzhalter(texts.Kopfzeile_rechts);
    bericht.FooterLeft = project->ReplaceProjektPlatzhalter(texts.Fusszeile_links);
    bericht.FooterRight = project->ReplaceProjektPlatzhalter(texts.Fusszeile_rechts);
}

void AddMeldung(CBericht& bericht, const CString& text) {
    bericht.Meldungen.push_back(text);
    bericht.AddText(text).SizePrefix = false;
}

void AddBereichsauswahl(CBericht& bericht, const CTreeEntry& owner) {
    Ask(owner, CBereichsauswahlInDenBericht{{}, bericht});
}

void AddUeberschriftPlain(CBericht& bericht, const CString& text) { bericht.AddUeberschrift(text).SizePrefix = false; }

CString WithApostrophes(CString text) {
    std::ranges::replace(text, '"', '\'');
    return text;
}
