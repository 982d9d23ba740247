// What a booking does besides counting.
#include <gtest/gtest.h>

#include "bookings/Hauptbuch.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/Guards.h"
#include "util/Jobs.h"
#include "util/Options.h"

namespace {

class Messages : public Panes {
public:
    Messages() { Install(this); }
    ~Messages() override { Install(nullptr); }
    void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) override {
        Rows.push_back({code, text, entry});
    }
    void RemoveMeldung(const CString& code, CTreeEntry* entry) override {
        std::erase_if(Rows, [&](auto& row) { return row.Code == code && row.Entry == entry; });
    }
    bool AreMeldungenShown() const override { return Shown; }
    void ShowError(const CString&) override {}
    void SetFilterText(const CString&) override {}
    void Refresh() override {}

    CString GetCodes() const {
        CString codes;
        for (auto& row : Rows) codes += row.Code + " ";
        return codes.Trimmed();
    }
    struct Row {
        CString Code, Text;
        CTreeEntry* Entry;
    };
    std::vector<Row> Rows;
    bool Shown = true;
};

class BuchungTest : public testing::Test {
protected:
    CKonto& AddKonto(const CString& id, const CString& name) {
        auto account = std::make_unique<CKonto>();
        account->ID = id, account->Bezeichnung = name;
        return static_cast<CKonto&>(*InsertChild(Konten, std::move(account)));
    }
    CBuchung& Add(CTreeEntry& parent, double amount, const CString& debit = {}, const CString& credit = {}) {
        auto& booking = *InsertNew<CBuchung>(parent);
        ChangeEntry(booking, [&] {
            booking.Datum = COleDateTime(2024, 1, 31);
            booking.Betrag_als_Zahl = amount;
            booking.SetKonto(Soll, debit);
            booking.SetKonto(Haben, credit);
        });
        booking.SetNewEntry(false);
        return booking;
    }
    double GetSaldo(const CKonto& account) {
        return static_cast<double>(Hauptbuch::Get(Document).GetSalden(account).GetNeu()) / 100;
    }

    ManualClock Clock;
    ScriptedUser User;
    Messages Pane;
    ScopedValue<COptions> Options{g_Options, COptions()};
    CTreeDocument Document;
    CProjekt& Projekt = Document.GetRoot<CProjekt>();
    COrdner_Konten& Konten = *InsertNew<COrdner_Konten>(Projekt);
    CBuchungsgruppe& Gruppe = *InsertNew<CBuchungsgruppe>(*InsertNew<COrdner_Buchungen>(Projekt));
    CKonto &Bank = AddKonto("1200", "Bank"), &Miete = AddKonto("4200", "Miete");
};

TEST_F(BuchungTest, Caption) {
    auto& booking = Add(Gruppe, 1234.5);
    booking.Belegnummer = "R-17";
    booking.Buchungstext = "Büro\r\nMaterial";
    EXPECT_EQ(booking.GetCaption(), "31.01.2024 1.234,50 R-17 Büro / Material");
    booking.Datum = COleDateTime::Invalid();
    EXPECT_EQ(booking.GetCaption(), "??.??.???? 1.234,50 R-17 Büro / Material");
    booking.Belegnummer = "";
    EXPECT_EQ(booking.GetCaption(), "??.??.???? 1.234,50 Büro / Material");

    g_Options.feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum = true;
    booking.Datum = COleDateTime(2024, 1, 31);
    EXPECT_EQ(booking.GetCaption(), "31.01.2024       1.234,50           Büro / Material");
    g_Options.Zeichenanzahl_Betrag_im_Projektbaum = 5;
    booking.Belegnummer = "R-17";
    EXPECT_EQ(booking.GetCaption(), "31.01.2024   1.234     R-17  Büro / Material");
}

TEST_F(BuchungTest, PictureShowsTheMostImportantState) {
    auto& booking = Add(Gruppe, 10, "4200", "1200");
    auto check = [&](int image, auto change) {
        change(booking);
        EXPECT_EQ(booking.GetImage(), image);
    };
    check(1787, [](CBuchung&) {});
    check(1979, [](CBuchung& b) { b.Dokument = "R17.pdf"; });
    check(1791, [&](CBuchung& b) { Add(b, 0); });
    check(1790, [](CBuchung& b) { b.uberpruft = true; });
    check(1789, [](CBuchung& b) { b.angenommen = true; });
    check(1788, [](CBuchung& b) { b.ist_offener_Posten = true; });
    check(1792, [](CBuchung& b) { b.SetKonto(Haben, "gibt es nicht"); });
    check(2062, [](CBuchung& b) { b.Formel = true, b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); });
    check(1991, [](CBuchung& b) { b.uberpruft = false; });
    check(2042, [](CBuchung& b) { b.IstImFilter = false; });
    check(1975, [](CBuchung& b) { b.Formel = false; });
}

TEST_F(BuchungTest, Checks) {
    const struct {
        const char* Codes;
        int Hints;  // lines of the form's info
        bool Faulty;
        void (*Spoil)(CBuchung& b);
    } cases[] = {
        {"", 0, false, [](CBuchung&) {}},
        {"60", 1, true, [](CBuchung& b) { b.Datum = COleDateTime::Invalid(); }},
        {"11", 0, false, [](CBuchung&) { g_Options.ist_Datei_vom_Dokument_vorhanden = true; }},
        {"12", 0, false,
         [](CBuchung& b) { g_Options.ist_Datei_vom_Dokument_vorhanden = true, b.Dokument = "fehlt.pdf"; }},
        {"13", 0, false, [](CBuchung& b) { b.Betrag_als_Zahl = 0; }},
        {"13", 0, false, [](CBuchung& b) { b.Formel = true, b.SBetrag = "+"; }},
        {"13", 0, false, [](CBuchung& b) { b.Formel = true, b.SBetrag = "1 / 0"; }},
        {"14", 1, true, [](CBuchung& b) { b.SetKonto(Haben, "99"); }},
        {"15", 1, true, [](CBuchung& b) { b.SetKonto(Soll, ""); }},
        {"", 2, true, [](CBuchung& b) { b.SetKonto(Soll, ""), b.SetKonto(Haben, "99"); }},
        {"", 0, false, [](CBuchung& b) { b.SetKonto(Soll, ""), b.SetKonto(Haben, ""); }},
        {"", 0, false, [](CBuchung& b) { b.SetKonto(Haben, "99"), g_Options.Haben___Sollkonten_vorhanden = false; }},
        {"23", 1, true, [](CBuchung& b) { b.SetKonto(HabenSplit, "99"); }},
        {"24", 1, true, [](CBuchung& b) { b.SetKonto(SollSplit, "99"); }},
        {"40 35", 1, true, [](CBuchung& b) { b.Split[Haben] = 19; }},
    };
    auto& booking = Add(Gruppe, 10, "4200", "1200");
    for (auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        auto before = booking.Clone();
        c.Spoil(booking);
        // A second check leaves one row for each finding.
        booking.CheckEntry(), booking.CheckEntry();
        EXPECT_EQ(Pane.GetCodes(), c.Codes);
        EXPECT_EQ(booking.IsFehlerhaft(), c.Faulty);
        booking.PrepareDisplay();
        EXPECT_EQ(std::count(booking.Info.begin(), booking.Info.end(), '\n'), c.Hints) << booking.Info;
        booking.CopyFrom(*before);
        booking.IstImFilter = true;
        g_Options = COptions();
    }
    booking.SetKonto(Haben, "99 Kasse");
    booking.CheckEntry();
    ASSERT_EQ(Pane.Rows.size(), 1u);
    EXPECT_EQ(Pane.Rows[0].Text, "Invalid credit account 99 Kasse");

    // Without the pane, and outside the filter, the rows stay as they are.
    booking.SetKonto(Haben, "1200");
    Pane.Shown = false;
    booking.CheckEntry();
    Pane.Shown = true, booking.IstImFilter = false;
    booking.CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "14");
    Pane.Rows.clear();
    Add(booking, 0, "4200", "1200").CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "") << "subordinate bookings may do without an amount";
}

}  // namespace
