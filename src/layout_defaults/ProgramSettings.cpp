// The shipped options, and other shipped settings of the program as a whole.
#include "layout_defaults/Blocks.h"
#include "layout_defaults/SeedTable.h"
#include "layout_defaults/ToolbarState.h"
#include "platform/UserFolders.h"
#include "resources/menus.h"
#include "util/Paths.h"

namespace {

void AddOptions(SeedTable& table) {
    // These folders must not lie in the program's own folder: every project there is offered as a pattern for new ones,
    // and whoever removes the program removes that folder.
    const CString documents = FromRealPath(GetDocumentsFolder());
    table.In("COptions")
        .Add("Sprache", 1)
        .Add("Schaltflachen_beschriften", "N")
        .Add("Layout_beim_Beenden_speichern", "Y")
        .Add("Dezimaltrennzeichen", ",")
        .Add("Wahrung", "Euro")
        .Add("Doppelklick_auf_Muster_erstellt_Buchung", "Y")
        .Add("Belege_mit_Buchung_ausblenden", "Y")
        .Add("Konto_nur_bis_Datum_der_markierten_Buchung", "N")
        .Add("ist_Datei_vom_Dokument_vorhanden", "N")
        .Add("Haben___Sollkonten_vorhanden", "Y")
        .Add("Splitbuchungen_als_eigene_Buchung_exportieren", "Y")
        .Add("linker_Rand", 400)
        .Add("Anzahl_Zeichen_des_Buchungstextes_beim_Ausdrucken", 45)
        .Add("kein_Ausdruck_von_Kontoauszugen_von_Konten_mit_untergeordneten_Konten", "Y")
        .Add("linker_Rand_cm", "2")
        .Add("Import_erstellt_neue_Buchungsgruppe", "Y")
        .Add("Schriftgrose_Tabellenbereich", 10)
        .Add("NameSteuerberater", "")
        .Add("E_Mail_des_Steuerberaters", "")
        .Add("Telefon", "")
        .Add("Adresse", "")
        .Add("meine_E_Mail", "")
        .Add("Konto_nicht_in_Bericht_Saldenliste_auffuhren__wenn_keine_Bewegung_im_Betrachtungszeitraum_", "Y")
        .Add("Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen", "N")
        .Add("linker_Rand_fur_die_Bereichsangabe", "2")
        .Add("Exportoption", 0)
        .Add("Informationsfenster_automatisch_aktualisieren", "Y")
        .Add("Mogliche_Dateierweiterungen_der_Belege", ".tif .jpg .pdf")
        .Add("Monatssaldo", "N")
        .Add("Gesamtsaldo", "Y")
        .Add("feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum", "Y")
        .Add("Regeln_automatisch_anwenden", "N")
        .Add("Meldung_nach_Import", 1)
        .Add("nicht_vorhandene_Verzeichnisse_fur_Belege_anlegen", "N")
        .Add("Schriftgrose_Berichtvorschau", 14)
        .Add("Schriftgrose_Projektbaum", 14)
        .Add("verkleinerte_dargestellte_Belege_optimieren", "Y")
        .Add("Verzogerungszeit", "0")
        .Add("Mit_Vergroserung__Belegbreite_auf_Fensterbreite__starten", "Y")
        .Add("Belegfenster_sofort_sortiert_anzeigen", "Y")
        .Add("Absteigend_sortieren", "Y")
        .Add(LastVersion::Name, "1.0.0")  // never the running one
        .Add("Zeichenanzahl_Betrag_im_Projektbaum", 9)
        .Add("Microsoft_Webviewer_verwenden", "N")
        .Add("Belegverzeichnis", BuildFilename(documents, "Belege"))
        .Add("Verzeichnis_Projekte", documents);
}

void AddMainFrame(SeedTable& table) {
    table.In("MainFrame")
        .Add("flags", 0)
        .Add("showCmd", 1)
        .Add("ptMinPositionx", -1)
        .Add("ptMinPositiony", -1)
        .Add("ptMaxPositionx", -1)
        .Add("ptMaxPositiony", -1)
        .Add("rcNormalPositionLeft", 21)
        .Add("rcNormalPositionTop", 24)
        .Add("rcNormalPositionRight", 993)
        .Add("rcNormalPositionBottom", 645)
        .Add("ProjektTreeSizeX", SeededTreeWidth);
}

void WriteCommandsUsage(CArchive& ar) {
    // Command and uses.
    constexpr std::pair<int, int> Uses[] = {
        {1901, 6},  {1000, 3},  {2003, 1},   {2000, 7}, {59392, 3}, {6046, 1},  {1895, 6}, {57604, 1}, {58114, 48},
        {6043, 2},  {57601, 1}, {6057, 1},   {1909, 7}, {6037, 14}, {6003, 3},  {1155, 1}, {6017, 1},  {57609, 8},
        {57606, 1}, {6028, 4},  {6011, 1},   {1894, 6}, {-20, 2},   {6042, 12}, {1891, 4}, {2316, 1},  {6056, 13},
        {1143, 2},  {6070, 3},  {6053, 2},   {1817, 2}, {6050, 7},  {1698, 2},  {1899, 6}, {2001, 1},  {58115, 20},
        {6061, 3},  {1893, 9},  {58112, 33}, {2318, 1}, {6058, 12}, {6055, 2}};
    constexpr int Total = 256;  // a figure of its own, not their sum
    ar << Total;
    ar.WriteCount(std::size(Uses));
    for (const auto& [command, uses] : Uses) ar << command << uses;
}

void WriteTabsState(CArchive& ar) {
    // Tabs above, their style, close button, icons, no colours, list of documents, dragging, the default border.
    for (const int option : {1, 5, 1, 1, 0, 1, 1, -1}) ar << option;
    // Not one row but groups, in sight, not split, two margins for dragging, no group stored.
    for (const int state : {0, 1, 1, 0, 40, 40, 0}) ar << state;
}

}  // namespace

void AddProgramSettings(SeedTable& table) {
    AddOptions(table);
    AddMainFrame(table);
    table.In("Printer").Add("dmOrientation", 1).Add("dmCopies", 1);
    table.In("Settings").Add("ApplicationLook", Cmd::Look2000).Add("X", 140).Add("Y", 370);

    const std::vector<uint8_t> emptyList = MakeBlock([](CArchive& ar) { ar.WriteCount(0); });
    table.In("Settings\\BCGCommandManager").Add("CommandsWithoutImages", emptyList).Add("MenuUserImages", emptyList);
    table.In("Settings\\BCGControlBarVersion").Add("Major", 10).Add("Minor", 30);
    table.In(ToolbarParameters::Section)
        .Add(ToolbarParameters::Tooltips, 1)
        .Add(ToolbarParameters::ShortcutKeys, 1)
        .Add(ToolbarParameters::LargeIcons, 0)
        .Add("MenuAnimation", 0)
        .Add("RecentlyUsedMenus", 1)
        .Add("MenuShadows", 1)
        .Add("ShowAllMenusAfterDelay", 1)
        .Add("Look2000", 1)
        .Add("CommandsUsage", MakeBlock(WriteCommandsUsage));
    table.In("Settings\\ControlBars-Summary").Add("Bars", 0).Add("ScreenCX", 3840).Add("ScreenCY", 2160);
    table.In("Settings\\MDIClientArea-0").Add("MDITabsState", MakeBlock(WriteTabsState));
}
