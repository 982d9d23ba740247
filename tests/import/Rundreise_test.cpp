// Exports that are read back, unchanged and edited.
#include <random>

#include "Importe.h"
#include "export/CExport.h"
#include "import/Importdatei.h"
#include "tree/ToXml.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

class Rundreise : public Importe {
protected:
    Rundreise() {
        const std::pair<const char*, const char*> numbers[] = {
            {"1200", "1800"}, {"1210", "1200"}, {"1410", "1400"}, {"1420", "1400"}, {"Aufwand", "77"}};
        for (auto [account, external] : numbers) Change(Konto(account), [&] { Konto(account).Externe_ID = external; });
        for (int i = 0; i < 1000; ++i) AddRandom();
    }

    int Random(int below) { return static_cast<int>(m_random() % below); }
    template <class T>
    T Pick(std::initializer_list<T> from) {
        return from.begin()[Random(static_cast<int>(from.size()))];
    }
    CString PickText() {
        CString text;
        for (int parts = Random(6); parts > 0; --parts)
            text += Pick<const char*>({"Miete ", "\"", "\"weiß\"", ";", ",", "\t", "\r\n", "\\n", "\\neu ", "$$", "ä ",
                                       " ", "27", "Monitor 27\" ", "Verein zur Förderung des Sports "});
        return text;
    }
    CString PickKonto() {
        return Pick<const char*>(
            {"1200 Bank", "1210", "1600", "4210 Miete", "1410", "1420", "Aufwand", "Ertrag", "", "gibt es nicht"});
    }

    void AddRandom() {
        CTreeEntry* above = &Bank;
        if (!m_bookings.empty() && Random(3) == 0)
            above = m_bookings[m_bookings.size() - 1 - Random(2) % m_bookings.size()];
        const CString amount = Pick<const char*>({"119", "33.33", "-7.5", "0", "100+7", "B*2", "SUM", "$*2", "1/0"});
        auto& b = AddBuchung(*above, {2024, 1 + Random(12), 1 + Random(28)}, amount, PickKonto(), PickKonto());
        Change(b, [&] {
            b.Buchungstext = PickText(), b.Kommentar = PickText(), b.Belegnummer = PickText();
            b.Dokument = Pick<const char*>({"", "2026\\november\\r1.pdf", "neu/\"a\";b.pdf"});
            b.ubernehmen = Random(3) == 0, b.Buchungstext_ubernehmen = Random(3) == 0;
            b.Belegnummer_ubernehmen = Random(3) == 0, b.ist_offener_Posten = Random(2) == 0;
            for (auto side : {Soll, Haben})
                if (Random(4) == 0) b.Split[side] = Pick({19.0, 33.33, 7.125}), b.SetKonto(GetSplit(side), PickKonto());
            if (Random(3) == 0)
                b.Klassifizierungen = {{"Bereich", Pick<const char*>({"Verein", "Jugend", "2", "a;b"})}};
        });
        if (Random(5) == 0) AddUmbuchung(b, Pick({100.0, 7.0}), PickKonto(), PickKonto());
        m_bookings.push_back(&b);
    }

    // Makes an export and an import with all standard columns. The limit cuts the text in every column but the ID.
    void Define(bool quoted, bool splitRows, int limit, const CString& separator) {
        while (!Bank.Exporte.IsEmpty()) DeleteEntry(Bank.Exporte[0]);
        while (!Bank.Importe.IsEmpty()) DeleteEntry(Bank.Importe[0]);
        m_export = InsertNew<CExport>(Bank);
        m_export->Dateiname = Path, m_export->Trennzeichen = separator, m_export->Extra1 = splitRows;
        m_export->Textfelder_mit_Anfuhrungsstrichen = quoted, m_export->Kopfzeile_erstellen = true;
        for (auto& field : m_export->Felder)
            field.Zeichenanzahl_begrenzen = limit > 0 && field.Feldname != "ID", field.Anzahl_Zeichen = limit;
        m_import = &Importe::Define(Bank);
        m_import->Trennzeichen = separator, m_import->Textdatei_enthalt_eine_Kopfzeile = true;
        for (auto& field : m_import->Felder)
            for (int column = 0; auto& exported : m_export->Felder)
                if (++column; exported.Feldname == field.Importname) field.Spalte_in_Textdatei = column;
    }
    // Puts another value into the cell, and returns what it means for the booking.
    std::function<void(CBuchung&)> Edit(const CString& name, CString& cell) {
        const CString before = cell;
        if (name.Contains("account number")) {
            static const std::map<CString, CString> accounts = {{"1800", "1200"}, {"1200", "1210"}, {"77", "Aufwand"},
                                                                {"1600", "1600"}, {"4711", ""},     {"", ""}};
            const auto& [number, account] = *std::next(accounts.begin(), Random(static_cast<int>(accounts.size())));
            cell = number;
            const auto role = static_cast<Kontorolle>(name.Contains("Credit") + 2 * name.Contains("split"));
            return [=, this](CBuchung& b) {
                if (before == number) return;
                account.empty() ? b.SetKonto(role, number) : b.Konten[role].Link(Konto(account));
            };
        }
        CString value = "neu \"" + IntStr(Random(1000)) + "\"; x";
        if (name == "Amount") value = "12,34";
        if (name == "Date") value = "05.06.2024";
        if (name.Contains("percentage")) value = "7,5";
        if (name == "Is open position") value = before == "Ja" ? "Nein" : "Ja";
        if (name == "Document") value = "neu\\november.pdf";
        cell = value;
        if (name == "Comment" || name == "booking text") cell += "\\n zwei", value += "\r\nzwei";
        return [=](CBuchung& b) { b.SetProperty(name, value); };
    }
    std::string Save() {
        Document.SaveCopy(Folder + "saved.xpek");
        return ReadWholeFile(ToRealPath(Folder + "saved.xpek"));
    }

    std::mt19937 m_random{34};
    std::vector<CBuchung*> m_bookings;
    CExport* m_export = nullptr;
    CImport_aus_Textdatei* m_import = nullptr;
};

TEST_F(Rundreise, AnUnchangedExportChangesNothing) {
    const struct {
        bool Quoted, SplitRows;
        int Limit;
        const char* Separator;
    } ways[] = {{true, false, 0, "Semicolon"}, {true, true, 12, "Comma"},      {false, true, 0, "Semicolon"},
                {false, false, 0, "Comma"},    {false, true, 12, "Tabulator"}, {false, false, 25, "Semicolon"}};
    for (auto& way : ways) {
        SCOPED_TRACE(&way - ways);
        Define(way.Quoted, way.SplitRows, way.Limit, way.Separator);
        const std::string before = Save();
        m_export->RunExport();
        const CString said = Run(*m_import);
        EXPECT_TRUE(said.Contains("\n\nRows of re-postings") && !said.Contains("Line ")) << said;
        EXPECT_TRUE(Save() == before);

        // A spreadsheet that has read the export as UTF-8 writes this character for each letter that it has lost.
        std::string lossy;
        for (char letter : ReadWholeFile(ToRealPath(Path)))
            lossy += letter & 0x80 ? "\xEF\xBF\xBD" : std::string(1, letter);
        Run(*m_import, lossy);
        EXPECT_TRUE(Save() == before);
    }
}

TEST_F(Rundreise, OnlyWhatWasEditedChangesOrIsNamed) {
    int changed = 0;
    for (int run = 0; run < 20; ++run) {
        SCOPED_TRACE(run);
        Define(run % 2, run % 4 < 2, run % 3 * 12, "Semicolon");
        m_export->RunExport();
        Importdatei file;
        ASSERT_TRUE(file.Open(Ask<CDateiInfo>(*m_import)));
        std::vector<Importzeile> rows;
        for (Importzeile row; file.Read(row) == Importdatei::Row;) rows.push_back(row);

        const int idColumn = Feld(*m_import, "ID").Spalte_in_Textdatei;
        std::map<int, std::function<void(CBuchung&)>> edits;  // by line
        std::map<int, int> ids;
        while (edits.size() < 10) {
            const int line = 2 + Random(static_cast<int>(rows.size()) - 1);
            auto& field = m_import->Felder[Random(static_cast<int>(m_import->Felder.GetCount()))];
            if (field.Importname == "ID" || edits.contains(line)) continue;
            ids[line] = StrToInt(rows[line - 1][idColumn - 1]);
            edits[line] = Edit(field.Importname, rows[line - 1][field.Spalte_in_Textdatei - 1]);
        }
        // The file is as a spreadsheet writes it, with every cell in quotes.
        CString text;
        for (auto& row : rows) {
            for (auto& cell : row) cell.Replace("\"", "\"\""), text += (&cell == &row[0] ? "\"" : ";\"") + cell + "\"";
            text += "\n";
        }

        std::map<int, std::unique_ptr<CTreeEntry>> expected;
        for (auto b : m_bookings) (expected[b->ID] = b->Clone())->SetDocumentPointer(&Document, b->GetParent());
        const CString said = Run(*m_import, text);
        for (auto& [line, edit] : edits) {
            if (said.Contains("Line " + IntStr(line) + ": ")) continue;
            edit(static_cast<CBuchung&>(*expected[ids[line]]));
            ++changed;
        }
        for (auto b : m_bookings) ASSERT_EQ(ToXml(*b->Clone(), "B"), ToXml(*expected[b->ID], "B")) << said;
    }
    EXPECT_GT(changed, 120);
}
