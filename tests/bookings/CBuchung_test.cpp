#include "bookings/CBuchung.h"

#include <gtest/gtest.h>

#include "accounts/COrdner_Konten.h"
#include "bookings/Buchungsexport.h"
#include "bookings/Buchungsubersicht.h"
#include "bookings/COrdner_Buchungen.h"
#include "bookings/Nachrichten.h"
#include "classification/COrdner_Klassifizierung.h"
#include "platform/CArchive.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

// A record written item by item.
struct EmptyList {};
struct CostCentre {
    const char* Name;
};
// A booking, nothing, and a classification value.
struct FilledList {};
template <class T>
void Write(CArchive& archive, const T& item) {
    if constexpr (std::is_same_v<T, CostCentre>) {
        archive.WriteCount(1);
        archive.WriteClass("CBuchungsklassifizierung");
        archive << 1 << CString("Kostenstelle") << CString(item.Name) << 9;
    } else if constexpr (std::is_same_v<T, FilledList>) {
        archive.WriteClass("CObArray", 0);
        archive.WriteCount(3);
        archive.WriteClass("CBuchung");
        CBuchung().Serialize(archive);
        archive.WriteNull();
        archive.WriteClass("CBuchungsklassifizierung");
        archive << 1 << CString("Ort") << CString("Ulm") << 9;
    } else if constexpr (std::is_same_v<T, EmptyList>) {
        archive.WriteClass("CObArray", 0);
        archive.WriteCount(0);
    } else if constexpr (std::is_convertible_v<T, const char*>) {
        archive << CString(item);
    } else {
        archive << item;
    }
}
template <class... Items>
std::unique_ptr<CBuchung> Read(int version, const Items&... items) {
    CArchive stored;
    stored << version;
    stored.WriteNull();  // no data note
    (Write(stored, items), ...);
    CArchive archive(stored.GetBytes());
    auto booking = std::make_unique<CBuchung>();
    booking->Serialize(archive);
    EXPECT_EQ(archive.GetRemaining(), 0u) << "version " << version;
    return booking;
}

const COleDateTime Day(2003, 5, 17), Marker(1999, 1, 1);
constexpr EmptyList None;

class Buchungen : public testing::Test {
protected:
    Buchungen() {
        auto& accounts = *InsertNew<COrdner_Konten>(Projekt);
        for (auto [id, name] :
             {std::pair("1200", "Bank"), {"1576", "Vorsteuer"}, {"1776", "Umsatzsteuer"}, {"4400", "Material"}}) {
            auto& konto = *InsertNew<CKonto>(accounts);
            ChangeEntry(konto, [&] { konto.ID = id, konto.Bezeichnung = name; });
        }
        Ordner = InsertNew<COrdner_Buchungen>(Projekt);
    }
    CBuchung& Add(CTreeEntry& parent, double amount, const CString& soll = "4400 Material",
                  const CString& haben = "1200 Bank") {
        auto booking = std::make_unique<CBuchung>();
        booking->Datum = {2024, 2, 1};
        booking->Betrag_als_Zahl = amount;
        booking->SetKonto(Soll, soll);
        booking->SetKonto(Haben, haben);
        auto& added = static_cast<CBuchung&>(*InsertChild(parent, std::move(booking), {.Index = -1}));
        added.IstImFilter = true;
        return added;
    }
    CBuchung& AddFormula(CTreeEntry& parent, const CString& formula) {
        auto& booking = Add(parent, 0);
        ChangeEntry(booking, [&] { booking.Formel = true, booking.SBetrag = formula; });
        return booking;
    }

    CTreeDocument Document;
    CProjekt& Projekt = Document.GetRoot<CProjekt>();
    COrdner_Buchungen* Ordner;
};

}  // namespace

TEST(Buchungssatz, OldRecords) {
    // The kind of tax and its side became split percentages.
    struct {
        int Kind, Side;
        double Soll, Haben;
        const char *SollSplit, *HabenSplit;
    } taxes[] = {{1, 2, 7, 0, "4800 Umsatzsteuer", ""}, {2, 1, 0, 16, "", "2600 Vorsteuer"}, {1, 0, 0, 0, "", ""}};
    for (auto& tax : taxes) {
        auto b = Read(2, 7, Day, "Miete", "12", 500.5, "4210", "1200", tax.Kind, tax.Side, 0.0, 0, "Mai");
        EXPECT_EQ(b->ID, 7);
        EXPECT_EQ(b->Datum, Day);
        EXPECT_EQ(b->Betrag_als_Zahl, 500.5);
        EXPECT_EQ(b->GetKontoText(Haben), "1200");
        EXPECT_EQ(b->Kommentar, "Mai");
        EXPECT_EQ(b->Split[Soll], tax.Soll);
        EXPECT_EQ(b->Split[Haben], tax.Haben);
        EXPECT_EQ(b->GetKontoText(SollSplit), tax.SollSplit);
        EXPECT_EQ(b->GetKontoText(HabenSplit), tax.HabenSplit);

        b->SetStoreVersion(2);
        CBuchung back;
        FromRecord(back, ToRecord(*b));
        EXPECT_EQ(back.Split, b->Split) << "written in that version again";
    }

    // The cost centre became a classification. Markers in the fields said what is taken over from the entry above.
    auto b = Read(11, 7, Marker, "$$", "$$", 119.0, "4400", 5, "1200", 6, 19.0, "1576", 7, 0.0, "", 0, " Werkstatt", 8,
                  1, "a.pdf", "Text", None);
    EXPECT_TRUE(b->ubernehmen && b->Buchungstext_ubernehmen && b->Belegnummer_ubernehmen);
    EXPECT_TRUE(b->ist_offener_Posten);
    EXPECT_EQ(b->Dokument, "a.pdf");
    EXPECT_EQ(b->Konten[SollSplit].Id, 7);
    ASSERT_EQ(b->Klassifizierungen.size(), 1u);
    EXPECT_EQ(b->Klassifizierungen[0].Klasse + "=" + b->Klassifizierungen[0].Wert, "Kostenstelle=Werkstatt");

    b = Read(19, 7, Day, "", "", 5.0, 0, "", "4400", 0, "1200", 0, 0.0, "", 0, 0.0, "", 0, "Werkstatt", 8, 0, "", 0,
             Day, 0, Day, "", CostCentre{"12 Halle"}, None, None, None, None);
    EXPECT_EQ(b->Klassifizierungen.size(), 1u) << "it has a value already";
    EXPECT_EQ(b->GetProperty("Kostenstelle"), "12 Halle");

    // A list that only two versions had is dropped, whatever it holds.
    b = Read(18, 7, Day, "", "", 5.0, 0, "", "4400", 0, "1200", 0, 0.0, "", 0, 0.0, "", 0, "", 0, 0, "", 0, Day, 0, Day,
             "", CostCentre{"12 Halle"}, FilledList{}, None, None, None, None);
    EXPECT_EQ(b->Klassifizierungen.size(), 1u);
    EXPECT_TRUE(b->Unterbuchungen.IsEmpty());

    // The amount as a text, which may be a formula.
    struct {
        const char *Text, *Formula;
        double Amount;
    } amounts[] = {{"sum*2", "sum*2", 0}, {"$", "$", 0}, {"12,50", "", 12.5}, {"1.234,5", "", 1234.5}};
    for (auto& amount : amounts) {
        b = Read(14, 7, Day, "Text", "1", amount.Text, "4400", 0, "1200", 0, 0.0, "", 0, 0.0, "", 0, "", 0, 0, "", 1,
                 Day, 0, Day, "", None, None, None);
        EXPECT_EQ(b->Formel, *amount.Formula != 0) << amount.Text;
        EXPECT_EQ(b->SBetrag, amount.Formula);
        EXPECT_EQ(b->Betrag_als_Zahl, amount.Amount);
        EXPECT_TRUE(b->uberpruft && !b->angenommen && b->Klassifizierungen.empty());
    }

    b = Read(21, 7, Marker, 0, "Text", "1", 12.5, 0, "", "4400", 0, "1200", 0, 0.0, "", 0, 0.0, "", 0, 0, "", 0, Day, 1,
             Day, "", uint16_t(0), None, None, None, None);
    EXPECT_FALSE(b->Datum.IsValid());
    EXPECT_TRUE(b->ubernehmen && b->angenommen);
    EXPECT_EQ(b->Buchungsstapel, -1);
}

TEST(Buchungssatz, Xml) {
    tinyxml2::XMLDocument text;
    text.Parse(
        R"(<Buchung TypeOf="Buchung" ID="7" Datum="01.01.1999" Formel="y" ist_offener_Posten="Y" Buchungsstapel="0"
        uberpruft_am="Invalid DateTime" angenommen_am="17.05.2003 10:20:30"><Betrag_als_Zahl>1.234,56</Betrag_als_Zahl>
        <SollSplit>1576</SollSplit><Soll_Split>19</Soll_Split><Buchungsklassifizierung TypeOf="Buchungsklassifizierung">
        <Klasse>Projekt</Klasse><Wert>10 Hotel</Wert></Buchungsklassifizierung><Info>x</Info>
        <Buchung TypeOf="Buchung" Datum="17.5.2003"/><Buchung TypeOf="Buchung"/></Buchung>)");
    ASSERT_FALSE(text.Error());
    ManualClock clock;
    CBuchung b;
    b.ReadXML(*text.RootElement());
    EXPECT_EQ(b.ID, 7);
    EXPECT_FALSE(b.Datum.IsValid() || b.Formel || b.ubernehmen);
    EXPECT_TRUE(b.ist_offener_Posten);
    EXPECT_EQ(b.Buchungsstapel, 0);
    EXPECT_EQ(b.uberpruft_am, GetCurrentTime());
    EXPECT_EQ(b.angenommen_am, COleDateTime(2003, 5, 17, 10, 20, 30));
    EXPECT_EQ(b.Betrag_als_Zahl, 1234.56);
    EXPECT_EQ(b.Split[Soll], 19);
    EXPECT_EQ(b.GetKontoText(SollSplit), "1576");
    EXPECT_EQ(b.GetProperty("Projekt"), "10 Hotel");
    ASSERT_EQ(b.Unterbuchungen.GetCount(), 2u);
    EXPECT_EQ(b.Unterbuchungen[0].Datum, Day);
    EXPECT_EQ(b.Unterbuchungen[0].Buchungsstapel, -1);
    EXPECT_FALSE(b.Unterbuchungen[1].Datum.IsValid());

    CBuchung empty;
    InvalidDate(empty.Datum);
    EXPECT_EQ(ToXml(empty, "Buchung"), R"(<Buchung TypeOf="Buchung" Datum="$$" uberpruft_am="10.03.2022 12:00:00" )"
                                       R"(angenommen_am="10.03.2022 12:00:00" erfasst_am="10.03.2022 12:00:00"/>)");
    // More decimals than two are cents in the books.
    empty.Split[Haben] = 6.5421;
    EXPECT_TRUE(ToXml(empty, "Buchung").Contains("<Haben_Split>6,5421</Haben_Split>"));
}

TEST(Buchungssatz, SplitPartsAddUpToTheAmount) {
    struct {
        double Amount, Percentage;
        int64_t Main, Split;
    } cases[] = {
        {119, 19, 10000, 1900}, {100, 7, 9346, 654},       {119, 0, 11900, 0}, {119, -100, 11900, 0},
        {0.05, 100, 3, 2},      {-119, 19, -10000, -1900}, {0.01, 19, 1, 0},   {1e9, 19, 84033613445, 15966386555},
    };
    for (auto& [amount, percentage, main, split] : cases)
        for (Kontorolle side : {Soll, Haben}) {
            CBuchung b;
            b.Betrag_als_Zahl = amount;
            b.Split[side] = percentage;
            EXPECT_EQ(b.GetCents(side), main) << amount << " " << percentage;
            EXPECT_EQ(b.GetCents(GetSplit(side)), split) << amount << " " << percentage;
            EXPECT_EQ(b.GetCents(GetGegenseite(side)), ToCents(amount));
        }
}

TEST_F(Buchungen, TakeValuesFromAbove) {
    auto& top = Add(*Ordner, 100);
    auto& middle = Add(top, 0);
    auto& low = Add(middle, 0);
    top.Buchungstext = "Reise\r\nBerlin", top.Belegnummer = "17";
    middle.ubernehmen = middle.Buchungstext_ubernehmen = middle.Belegnummer_ubernehmen = true;
    low.ubernehmen = low.Belegnummer_ubernehmen = true;
    low.Buchungstext = "$$\r\nHotel";
    EXPECT_EQ(low.GetDatum(), top.Datum);
    EXPECT_EQ(low.GetBelegnummer(), "17");
    EXPECT_EQ(low.GetBuchungstext(), "Reise/Berlin/Hotel");
    EXPECT_EQ(middle.GetBuchungstext(), "Reise\r\nBerlin") << "taken over as it stands";
    InvalidDate(top.Datum);
    EXPECT_FALSE(low.GetDatum().IsValid());
}

TEST_F(Buchungen, FormulasWithoutAValueCountNowhere) {
    auto& top = AddFormula(*Ordner, "SUM*2");
    Add(top, 10);
    auto& below = AddFormula(top, "$");
    EXPECT_EQ(top.TryGetBetrag(), 20) << "at its second entry it counts as nothing";
    EXPECT_EQ(below.TryGetBetrag(), 20);
    auto setFormula = [&](const CString& text) { ChangeEntry(below, [&] { below.SBetrag = text; }); };
    setFormula("30/4");
    EXPECT_EQ(top.TryGetBetrag(), 35);
    auto& lowest = AddFormula(below, "$*2");
    EXPECT_EQ(lowest.GetBetrag(), 15);
    for (auto [formula, shown] :
         {std::pair("2*", 2.0), {"x", -999999.0}, {"5/0", 99999999999.0}, {"5/0-1", 99999999998.0}}) {
        setFormula(formula);
        EXPECT_EQ(below.GetBetrag(), shown);
        for (auto booking : {&below, &lowest, &top})
            EXPECT_EQ(booking->TryGetBetrag().has_value(), shown == 2) << formula;
    }
    EXPECT_EQ(top.GetProperty("Summe"), "10,00");
}

TEST_F(Buchungen, ValuesByName) {
    auto& top = Add(*Ordner, 1000);
    auto& b = Add(top, 1234.5);
    b.ID = 42;
    struct {
        const char *Name, *Value, *Result;
    } cases[] = {
        {"Betrag", "1.234,5", "1234,50"},
        {"Amount", "12.50", "12,50"},
        {"Betrag als Zahl", "1234.5", "1234,50"},
        {"Soll Kontonummer", "4400 Material", "4400"},
        {"Debit account number", "9999", ""},
        {"Haben Kontonummer", "1200", "1200"},
        {"Soll", "4400", "4400"},
        {"Soll Split", "19", "19,00"},
        {"Soll Split Prozent", "7", "7,0"},
        {"SollSplit", "1576", "1576"},
        {"Datum", "31.12.2023", "31.12.2023"},
        {"booking text", "Zeile 1\r\nZeile 2", "Zeile 1/Zeile 2"},
        {"Belegnummer", " 5 ", " 5 "},
        {"Formel", "2", "Ja"},
        {"Formel", "-1", "Nein"},
        {"überprüft", "wahr", "Ja"},
        {"überprüft am", "1.2.2024", "01.02.2024"},
        {"angenommen", "1", "Ja"},
        {"Document", "a.pdf", "a.pdf"},
        {"Comment", "x", "x"},
    };
    for (auto& [name, value, result] : cases) {
        EXPECT_TRUE(b.SetProperty(name, value)) << name;
        EXPECT_EQ(b.GetProperty(name), result) << name;
    }
    struct {
        const char *Name, *Value;
    } computed[] = {
        {"Soll Haben Kennzeichen", "+"},
        {"Summe", "0,00"},
        {"Datum Kurzform", "31122023"},
        {"DBetrag", "1000,00"},
        {"Datumkey", "2023123100000042"},
        {"Status", "TA"},
        {"betrag", ""},
        {"Kostenstelle ID", ""},
    };
    for (auto& [name, value] : computed) EXPECT_EQ(b.GetProperty(name), value) << name;
    for (auto name : {"Summe", "Debit Credit Indicator", "Datumkey", "Kostenstelle ID", ""})
        EXPECT_FALSE(b.SetProperty(name, "1"));
    EXPECT_TRUE(b.Klassifizierungen.empty());
}

TEST_F(Buchungen, ClassificationsByName) {
    auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt);
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Projekt"; });
    auto& hotel = *InsertNew<CKlassifizierung>(folder);
    ChangeEntry(hotel, [&] { hotel.ID = "10", hotel.Bezeichnung = "Hotel"; });
    auto& b = Add(*Ordner, 5);
    EXPECT_FALSE(b.SetProperty("Projekt", "10 Hotel"));
    ASSERT_EQ(b.Klassifizierungen.size(), 1u);
    EXPECT_EQ(b.Klassifizierungen[0].ID, hotel.GetId());
    b.SetProperty("Projekt", "11 Reise");
    EXPECT_EQ(b.Klassifizierungen.size(), 1u);
    EXPECT_EQ(b.GetProperty("Projekt"), "11 Reise");

    b.Buchungstext = "a\nb", b.Kommentar = "K";
    for (auto [pattern, filled] :
         {std::pair("[Buchungstext], [booking text] [Betrag] [Amount] [Formel]", "a\nb, a\nb 5,00 [Amount] [Formel]"),
          {"[Projekt] [Kommentar]", "[Projekt] K"},
          {"[KlassifizierungsDialogelemente][Projekt]", "11 Reise"}}) {
        CString text = pattern;
        b.ReplaceFields(text);
        EXPECT_EQ(text, filled);
    }
}

TEST_F(Buchungen, ClassificationsNamedLikeAProperty) {
    auto& b = Add(*Ordner, 5);
    b.Kommentar = "own", b.Dokument = "a.pdf", b.erfasst_am = Day;
    for (auto name : {"Info", "Kommentar", "erfasst am", "Dokument"}) b.Klassifizierungen.push_back({name, "class"});
    for (auto [name, value] : {std::pair("Info", "class"),
                               {"Kommentar", "class"},
                               {"erfasst am", "class"},
                               {"Dokument", "a.pdf"},
                               {"Comment", "own"},
                               {"Key Kommentar", "own"}})
        EXPECT_EQ(b.GetProperty(name), value) << name;
    CString text = "[Kommentar] [erfasst am]";
    b.ReplaceFields(text);
    EXPECT_EQ(text, "own 17.05.2003");
}

TEST_F(Buchungen, SumsOfWhatLiesBelow) {
    auto& top = Add(*Ordner, 0);
    Add(top, 100);
    Add(Add(top, 20, "1200", "4400"), 3, "4400", "");
    Add(top, 1000, "", "");
    EXPECT_EQ(top.GetProperty("Summe"), "123,00");
    EXPECT_EQ(top.GetProperty("Summe Soll"), "83,00");
    EXPECT_EQ(top.GetProperty("Summe Haben"), "80,00");
}

TEST_F(Buchungen, StampsAndDates) {
    auto& b = Add(*Ordner, 100);
    auto& below = Add(b, 50);
    below.Datum = {2024, 2, 29};
    ManualClock clock({2025, 6, 1, 12, 0, 0});
    auto send = [&](auto message) { return b.Spider(message), message; };
    send(CspBuchungAnnehmen());
    EXPECT_TRUE(b.angenommen && below.angenommen);
    EXPECT_EQ(below.angenommen_am, GetCurrentTime());

    EXPECT_EQ(send(CspNeuestesDatum()).Datum, below.Datum);
    EXPECT_TRUE(send(CspNeuereBuchung{{}, below.Datum}).Gefunden);
    EXPECT_FALSE(send(CspNeuereBuchung{{}, {2024, 3, 1}}).Gefunden);
    send(CspDokuSetzeDatum());
    EXPECT_EQ(b.Datum, COleDateTime(2025, 2, 1));
    EXPECT_FALSE(below.Datum.IsValid()) << "there is no 29 February";
    send(CspBuchungAnnehmenAufheben());
    b.Datum = COleDateTime::Invalid();
    EXPECT_EQ(send(CspNeuestesDatum()).Datum, Marker);
    EXPECT_FALSE(b.Datum.IsValid()) << "only asked";
}

TEST_F(Buchungen, ExportRowsAddUpToTheAmount) {
    auto& b = Add(*Ordner, 119);
    b.Split = {19, 19};
    b.SetKonto(SollSplit, "1576"), b.SetKonto(HabenSplit, "1776");
    auto rows = [&](bool split, const char* conditionOn = "") {
        CString text;
        WriteExportzeilen(
            b, split, [&](auto& row) { return row.GetProperty("Soll Kontonummer") != conditionOn; },
            [&](auto& row) {
                text += row.GetProperty("Soll Kontonummer") + ">" + row.GetProperty("Haben Kontonummer") + " " +
                        row.GetProperty("Betrag") + "|";
            });
        return text;
    };
    EXPECT_EQ(rows(false), "4400>1200 119,00|");
    EXPECT_EQ(rows(true), "4400>1200 81,00|1576>1200 19,00|4400>1776 19,00|");
    EXPECT_EQ(rows(true, "1576"), "4400>1200 81,00|4400>1776 19,00|");
    EXPECT_EQ(rows(true, "4400"), "");
    b.SetKonto(HabenSplit, "gibt es nicht");
    EXPECT_EQ(rows(true), "4400>1200 100,00|1576>1200 19,00|");

    b.SetKonto(Haben, "");
    for (auto [option, count] : {std::pair(0, 0), {1, 1}, {2, 1}, {3, 0}}) {
        g_Options.Exportoption = option;
        EXPECT_EQ(!rows(false).empty(), count == 1) << option;
    }
    g_Options.Exportoption = 1;
    b.Formel = true, b.SBetrag = "x";
    EXPECT_EQ(rows(true), "") << "no amount";
    g_Options.Exportoption = 0;
}

TEST_F(Buchungen, Search) {
    auto& b = Add(*Ordner, 12.5);
    b.ID = 4711, b.Buchungstext = "Büromaterial", b.Belegnummer = "R-17", b.uberpruft = true;
    auto find = [&](const CString& text, auto status) {
        CspUbersicht_Buchungen search;
        search.Suchtext = text, search.Status = status;
        Document.Spider(search);
        return search.Buchungen.size();
    };
    for (auto [text, found] : {std::pair("", 1u),
                               {"MATERIAL", 1u},
                               {"r-1", 1u},
                               {"4711", 1u},
                               {"471", 0u},
                               {"12,50", 1u},
                               {"12.50", 1u},
                               {"12,5", 0u}})
        EXPECT_EQ(find(text, CspUbersicht_Buchungen::Alle), found) << text;
    EXPECT_EQ(find("", CspUbersicht_Buchungen::NichtUberpruft), 0u);
    EXPECT_EQ(find("", CspUbersicht_Buchungen::NichtAngenommen), 1u);

    auto& group = *InsertNew<CBuchungsgruppe>(*Ordner);
    Add(group, 1);
    EXPECT_EQ(find("", CspUbersicht_Buchungen::Alle), 2u);
    group.auswerten = false;
    EXPECT_EQ(find("", CspUbersicht_Buchungen::Alle), 1u);
    b.IstImFilter = false;
    EXPECT_EQ(find("", CspUbersicht_Buchungen::Alle), 0u);
}
