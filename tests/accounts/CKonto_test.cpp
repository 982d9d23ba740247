#include "accounts/CKonto.h"

#include <QTemporaryDir>
#include <random>

#include "Answering.h"
#include "Beispielprojekt.h"
#include "accounts/Kontenubersicht.h"
#include "accounts/Kontogruppe.h"
#include "accounts/Kontonummern.h"
#include "bookings/Books.h"
#include "bookings/Messages.h"
#include "platform/UserInterface.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "util/Files.h"

using namespace std::string_literals;

namespace {

class KontoTest : public testing::Test, protected Beispielprojekt {
protected:
    KontoTest() { SetDatumsbereich({2024, 1, 1}, {2024, 12, 31}); }
    ~KontoTest() override {
        DialogFor<CKontonummer_bereits_vergeben>() = [](auto&) { return true; };
        Clipboard::Current().Set({});
    }

    std::string Salden(const CString& name) { return Beispielprojekt::Salden(Konto(name)); }
    static void SetNumber(CKonto& konto, const CString& number) {
        ChangeEntry(konto, [&] { konto.ID = number; });
    }
    // Answers the questions about duplicate numbers in turn, each with a number, "" for the next free one or "-" to
    // cancel. Their texts are in Asked.
    void Answer(std::vector<CString> answers) {
        DialogFor<CKontonummer_bereits_vergeben>() = [this, answers](CKontonummer_bereits_vergeben& question) mutable {
            Asked.push_back(question.Anzeigetext);
            CString answer = answers.at(0);
            answers.erase(answers.begin());
            question.Nachste_freie_Nummer_vergeben = answer.empty();
            question.Folgende_Nummer_verwenden = !answer.empty();
            question.Neue_Nummer = answer;
            return answer != "-";
        };
    }
    std::vector<CString> Asked;
};

TEST_F(KontoTest, BalancesAddUpAlongTheTree) {
    const std::vector<std::array<const char*, 3>> cases = {
        // account, in 2024, without a date range
        {"1200", "1000, 240, 450", "0, 1240, 450"},
        {"1210", "0, 100, 0", "0, 100, 0"},
        {"1600", "200, 60, 119", "0, 260, 169"},
        {"1000", "1200, 400, 569", "0, 1600, 619"},
        {"1576", "0, 19, 0", "0, 19, 0"},
        {"4930", "0, 100, 0", "0, 100, 0"},
        {"Bestand", "1200, 419, 569", "0, 1619, 619"},
        {"Aufwand", "0, 450, 0", "0, 500, 0"},
        {"Ertrag", "0, 0, 300", "0, 0, 300"},
        {"9000", "-1200, 0, 0", "0, 0, 1200"},
        {"9100", "0, 0, 0", "0, 0, 0"},
    };
    for (auto& [name, ranged, all] : cases) EXPECT_EQ(Salden(name), ranged) << name;
    ChangeEntry(Projekt, [&] { Projekt.Datumsbereich = false; });
    for (auto& [name, ranged, all] : cases) EXPECT_EQ(Salden(name), all) << name;

    auto& bereich = *Projekt.Ordner_Klassifizierung.First();
    ChangeEntry(bereich, [&] { bereich.Filtern = true, bereich.Auswahl = "Jugend"; });
    EXPECT_EQ(Salden("1200"), "0, 0, 0");
    EXPECT_EQ(Salden("1000"), "0, 60, 119");
}

TEST_F(KontoTest, BookingsStayOnAnAccountThatGetsAnotherNumberOrName) {
    auto& bank = Konto("1200");
    SetNumber(bank, "1250");
    auto& cash = Konto("1600");
    ChangeEntry(cash, [&] { cash.Bezeichnung = " Handkasse "; });
    EXPECT_EQ(Salden("1250"), "1000, 240, 450");
    EXPECT_EQ(Salden("1000"), "1200, 400, 569");
    EXPECT_EQ(Projekt.Ordner_Buchungen[0].Buchungen[0].Konten[Soll].Ref.GetText(), "1250 Bank");

    // Bookings that are read from a file find the renamed accounts as well.
    InBothFormats(Document, [&](CTreeDocument& read) {
        auto salden = [&](const CString& number) {
            return Hauptbuch::Get(read).GetSalden(*read.FindByName<CKonto>(read.GetRootEntry(), number));
        };
        EXPECT_EQ(salden("1250").GetNeu(), 79000);
        EXPECT_EQ(salden("1600 Handkasse").GetNeu(), 14100);
    });
}

TEST_F(KontoTest, AccountsOfSimilarNamesKeepTheirOwnBookings) {
    const struct {
        const char *Text, *ID, *Name, *OtherID, *OtherName;
    } cases[] = {
        {"2200 Depot", "2200", "Depot", "", "2200 Depot"},  {"2200", "2200", "Depot", "", "2200"},
        {"2200 Depot", "2200", "Aktien", "", "2200-Depot"}, {"2200 Depot", "", "2200 Depot", "2200", "Aktien"},
        {"10.1", "10.1", "Zelt", "10-1", "Zelt"},           {"10.1 Zelt", "10.1", "Zelt", "10-1", "Zelt"},
        {"10.1 Zelt", "10.1", "Boot", "10-1", "Zelt"},      {"2200 depot", "2200", "Depot", "2200", "Aktien"},
    };
    for (auto& c : cases)
        for (bool otherFirst : {false, true}) {
            SCOPED_TRACE(testing::Message() << &c - cases << " " << otherFirst);
            Books books;
            auto add = [&](auto id, auto name) { return &books.AddKonto(books.GetKonten(), id, name); };
            auto other = otherFirst ? add(c.OtherID, c.OtherName) : nullptr;
            auto meant = add(c.ID, c.Name);
            if (!other) other = add(c.OtherID, c.OtherName);
            auto& booking = books.AddBuchung(books.GetBuchungen(), {2024, 5, 1}, "7", c.Text, "");
            EXPECT_EQ(booking.GetKonto(Soll), meant);

            // Nor does the other account get the booking when the meant one gets another number.
            SetNumber(*meant, "7000");
            EXPECT_EQ(booking.GetKonto(Soll), meant);
        }
}

TEST_F(KontoTest, FormulasFollowTheAccountsTheyRead) {
    auto& closing =
        Book({2024, 12, 31}, "{1200} + {O,1200 Bank} * 2 - {1600 Kasse} + {Bestand} - { 1210 ", "9100", "9000");
    const double amount = closing.GetBetrag();
    closing.angenommen = true;
    auto &bank = Konto("1200"), &stock = Konto("Bestand");
    SetNumber(bank, "1250");
    ChangeEntry(bank, [&] { bank.Bezeichnung = "Giro"; });
    SetNumber(Konto("1210"), "1200");
    ChangeEntry(stock, [&] { stock.Bezeichnung = "Mittel"; });
    EXPECT_EQ(closing.SBetrag, "{1250} + {O,1250 Giro} * 2 - {1600 Kasse} + {Mittel} - {1200");
    EXPECT_EQ(closing.GetBetrag(), amount);
    EXPECT_NE(amount, 0);
}

TEST_F(KontoTest, ARenameFillsNoAccountThatWasLeftEmpty) {
    auto& bank = Konto("1200");
    auto &kept = Book({2024, 5, 1}, "7", "1200", ""), &emptied = Book({2024, 5, 1}, "9", "1200", "9000");
    ASSERT_EQ(emptied.GetKonto(Soll), &bank);
    Change(emptied, [&] { emptied.SetKonto(Soll, ""); });
    for (auto [number, name] : {std::pair(" ", ""), {"1250", "Giro"}}) {
        ChangeEntry(bank, [&] { bank.ID = number, bank.Bezeichnung = name; });
        EXPECT_EQ(kept.GetKonto(Soll), &bank);
        EXPECT_EQ(kept.Konten[Soll].Ref.GetText(), bank.GetTitle().Trimmed());
        EXPECT_FALSE(kept.GetKonto(Haben) || emptied.GetKonto(Soll));
    }
    EXPECT_EQ(Salden("1250"), "1000, 247, 450");
}

// Numbers change hands, accounts come and go, and bookings are written, copied and read in between.
TEST(Kontonamen, RenamesInABulkChangeEndAsTheyWouldOneByOne) {
    auto play = [](unsigned seed, bool inBulk) {
        std::mt19937 random(seed);
        Books books;
        auto& head = books.AddKonto(books.GetKonten(), "", "Bestand");
        auto pick = [&](auto& list) -> auto& { return list[random() % list.GetCount()]; };
        auto getFreeNumber = [&] {
            CString number;
            do number = std::to_string(10 + random() % 9);
            while (books.GetKonto(number));
            return number;
        };
        auto getText = [&]() -> CString {
            auto& konto = random() % 6 ? pick(head.Konten) : head;
            return random() % 2 ? konto.GetToolTip() : konto.GetTitle();
        };
        auto book = [&] {
            const CString amount = random() % 2 ? "{O," + getText() + "}+1" : "5", soll = getText(), haben = getText();
            books.AddBuchung(books.GetBuchungen(), {2024, 1, 1}, amount, soll, haben);
        };
        for (int i = 0; i < 5; ++i) books.AddKonto(head, getFreeNumber(), "Konto");
        for (int i = 0; i < 8; ++i) book();

        std::string seen;
        std::optional<BulkChange> bulk;
        if (inBulk) bulk.emplace(books.Document);
        for (int step = 0; step < 40; ++step) {
            auto& konto = pick(head.Konten);
            auto& booking = pick(books.GetBuchungen().Buchungen);
            const auto what = random() % 24;
            if (what == 0) book();
            if (what == 1) Books::Change(booking, [&] { booking.SetKonto(Soll, getText()); });
            if (what == 2) InsertChild(books.GetBuchungen(), booking.CloneForPaste(), {Insertion::Copy});
            if (what == 3) seen += booking.Konten[Haben].Ref.GetText() + "\n";
            if (what == 4) seen += std::to_string(books.GetBuch().GetSalden(konto).GetNeu()) + "\n";
            if (what == 5 && head.Konten.GetCount() < 8) books.AddKonto(head, getFreeNumber(), "Neu");
            if (what == 6) ChangeEntry(head, [&] { head.Bezeichnung += "e"; });
            if (what == 7) ChangeEntry(konto, [&] { konto.Bezeichnung += "s"; });
            if (what >= 8) ChangeEntry(konto, [&] { konto.ID = getFreeNumber(); });
            EXPECT_EQ(books.GetKonto(konto.ID), &konto);
        }
        bulk.reset();
        for (auto& booking : books.GetBuchungen().Buchungen) {
            seen += booking.SBetrag;
            for (auto role : {Soll, Haben}) seen += "|" + std::to_string(booking.GetKonto(role)->GetId());
            seen += "\n";
        }
        return seen;
    };
    for (unsigned seed = 0; seed < 50; ++seed) ASSERT_EQ(play(seed, true), play(seed, false)) << seed;
}

TEST_F(KontoTest, ADeletedAccountLeavesNoBookingsToTheOneThatGotItsOldNumber) {
    auto &bank = Konto("1200"), &savings = Konto("1210");
    {
        const BulkChange bulk(Document);
        SetNumber(bank, "1250");
        SetNumber(savings, "1200");
        DeleteEntry(bank);
    }
    EXPECT_EQ(Salden("1200"), "0, 100, 0");
}

TEST_F(KontoTest, AnAccountWithoutNumberIsCalledByThoseBelowIt) {
    auto& stock = Konto("Bestand");
    auto& booking = Book({2024, 5, 1}, "7", "1000 - 1700 Bestand", "9100");
    EXPECT_EQ(stock.GetCaption(), "1000 - 1700 Bestand");
    EXPECT_EQ(Salden("Bestand"), "1200, 426, 569");

    const auto isFound = [&] {
        // The booking looks its account up anew, by the text alone.
        booking.SetKonto(Soll, CString(booking.Konten[Soll].Ref.GetText()));
        return booking.GetKonto(Soll) == &stock;
    };
    SetNumber(Konto("1000"), "0999");
    EXPECT_EQ(booking.Konten[Soll].Ref.GetText(), "0999 - 1700 Bestand");
    EXPECT_TRUE(isFound());
    DeleteEntry(Konto("1700"));
    EXPECT_EQ(stock.GetCaption(), "0999 - 1400 Bestand");
    EXPECT_TRUE(isFound());
    SetNumber(Konto("0999"), "");
    EXPECT_EQ(stock.GetCaption(), "1200 - 1400 Bestand");
    EXPECT_TRUE(isFound());
    stock.SortChildren();
    EXPECT_TRUE(isFound());
    EXPECT_EQ(Salden("Bestand"), "1200, 426, 569");
    // What names an account that is gone means neither the first one below it, nor another group, nor a new account
    // that has no name yet.
    AddKonto(GetKonten(), "", "");
    for (auto gone : {"1200 - 1400 Umlauf", "Bestand und Schulden", "-  Kasse"}) {
        booking.SetKonto(Soll, gone);
        EXPECT_FALSE(booking.GetKonto(Soll)) << gone;
    }
    booking.SetKonto(Soll, "1200 - 1. Girokonto");
    EXPECT_TRUE(booking.GetKonto(Soll) == &Konto("1200"));
}

TEST_F(KontoTest, BothSidesOfAMoveKeepTheirBookings) {
    auto &stock = Konto("Bestand"), &expenses = Konto("Aufwand"), &money = Konto("1000");
    auto& booking = Book({2024, 5, 1}, "7", "Bestand", "Aufwand");
    ASSERT_TRUE(booking.GetKonto(Soll) == &stock && booking.GetKonto(Haben) == &expenses);
    ASSERT_TRUE(MoveEntry(money, expenses, *CKonto::Type.GetListFor(CKonto::Type), 0));
    EXPECT_EQ(booking.Konten[Soll].Ref.GetText(), "1400 - 1700 Bestand");
    EXPECT_EQ(booking.Konten[Haben].Ref.GetText(), "1000 - 4900 Aufwand");
}

TEST_F(KontoTest, MovedAndDeletedAccountsTakeTheirSumsAlong) {
    auto &savings = Konto("1210"), &money = Konto("1000"), &claims = Konto("1400");
    ASSERT_TRUE(MoveEntry(savings, claims, *claims.GetParentList(), 0));
    EXPECT_EQ(savings.ID, "1210");
    EXPECT_EQ(Beispielprojekt::Salden(money), "1200, 300, 569");
    EXPECT_EQ(Beispielprojekt::Salden(claims), "0, 119, 0");

    // A locked booking keeps its accounts.
    ScriptedUser user;
    auto& booking = const_cast<CBuchung&>(*Hauptbuch::Get(*savings.GetDocument()).GetPostings(savings).front().Buchung);
    booking.angenommen = true;
    savings.OnCommand(2000);
    EXPECT_EQ(user.Said.back(), "Entry can not be deleted.\n\n1210 Sparkonto\nLocked bookings that use it: 1");
    EXPECT_EQ(Beispielprojekt::Salden(claims), "0, 119, 0");
    booking.angenommen = false;
    user.Said.clear();

    // The one question before an account is deleted counts its bookings, also those in a group that is not analysed.
    auto& draft = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    ChangeEntry(draft, [&] { draft.auswerten = false; });
    AddBuchung(draft, {2024, 4, 1}, "5", "1210", "1200");
    AddBuchung(draft, {2024, 4, 1}, "{1210}/2", "4210", "1200");
    user.Answers = {UserInterface::Answer::Yes};
    savings.OnCommand(2000);
    EXPECT_EQ(user.Said, std::vector<CString>{"Really deleting entry?\n\n1210 Sparkonto\nBookings that use it: 3"});
    EXPECT_EQ(Beispielprojekt::Salden(claims), "0, 19, 0");
    EXPECT_EQ(Salden("1200"), "1000, 240, 450");
}

TEST_F(KontoTest, ATakenNumberIsAskedAbout) {
    auto& bank = Konto("1200");
    Answer({"-", "1600", ""});
    SetNumber(bank, "1210");
    EXPECT_EQ(bank.ID, "1601");
    EXPECT_EQ(Asked, (std::vector<CString>{"Account Bank: The account number 1210 is already used. ",
                                           "Account Bank: The account number 1210 is already used. ",
                                           "Account Bank: The account number 1600 is already used. "}));
    EXPECT_EQ(Beispielprojekt::Salden(bank), "1000, 240, 450");
    EXPECT_EQ(Salden("1210"), "0, 100, 0");

    SetNumber(Konto("1210"), "a1");
    Answer({"", " B2 "});
    SetNumber(bank, "A1");
    EXPECT_EQ(bank.ID, "01");
    SetNumber(bank, "1600");
    EXPECT_EQ(bank.ID, "B2");
}

TEST_F(KontoTest, FiguresReadWhileANumberIsAskedAboutDoNotStay) {
    auto& bank = Konto("1200");
    DialogFor<CKontonummer_bereits_vergeben>() = [&](auto& question) {
        Beispielprojekt::Salden(bank);
        question.Nachste_freie_Nummer_vergeben = false, question.Folgende_Nummer_verwenden = true;
        question.Neue_Nummer = "1200";
        return true;
    };
    SetNumber(bank, "1210");
    EXPECT_EQ(Hauptbuch::Get(Document).GetSalden(bank).Bewegung.Soll, 24000);
}

TEST(Kontonummern, CountUpToTheNextFreeOne) {
    Beispielprojekt project;
    for (auto& [number, next] :
         std::vector<std::pair<CString, CString>>{{"1200", "1201"},
                                                  {"1209", "1211"},
                                                  {"0099", "0100"},
                                                  {"99", "100"},
                                                  {"A1", "01"},
                                                  {"9999999999", "10000000000"},
                                                  {"99999999999999999999", "100000000000000000000"}})
        EXPECT_EQ(Kontonummern(project.Document).GetNextFree(number), next);
}

TEST_F(KontoTest, CopiesTakeFreeNumbersAndLeaveTheBookings) {
    auto& money = Konto("1000");
    CopyToClipboard(money);
    auto copy = static_cast<CKonto*>(PasteData(money, Clipboard::Current().Get()));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->ID, "1001");
    std::string below;
    for (auto& konto : copy->Konten) below += konto.ID + " ";
    EXPECT_EQ(below, "1201 1211 1601 ");
    EXPECT_EQ(Beispielprojekt::Salden(*copy), "0, 0, 0");
    EXPECT_EQ(Beispielprojekt::Salden(money), "1200, 400, 569");

    CopyToClipboard(*Projekt.Ordner_Konten.First());
    PasteData(*Projekt.Ordner_Konten.First(), Clipboard::Current().Get());
    std::set<CString> numbers;
    int count = 0;
    ForEach<CKonto>(Projekt, [&](CKonto& konto) { count += !konto.ID.empty() && numbers.insert(konto.ID).second; });
    EXPECT_EQ(count, 2 * (27 + 4));
}

// Files know an account without a number by its name alone.
TEST_F(KontoTest, NoAccountTakesTheBookingsOfItsNamesake) {
    auto &club = AddKonto(GetKonten(), "", "Club"), &cash = AddKonto(club, "", "Geldkassette");
    AddKonto(club, "", "Leer");
    Book({2024, 5, 1}, "100", "Geldkassette", "9000");
    CopyToClipboard(club);
    auto copy = static_cast<CKonto*>(PasteData(club, Clipboard::Current().Get()));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Bezeichnung + "|" + copy->Konten[0].Bezeichnung + "|" + copy->Konten[1].Bezeichnung,
              "Club|Geldkassette 2|Leer");
    InBothFormats(Document, [](CTreeDocument& read) {
        int64_t booked = 0;
        ForEach<CKonto>(read.GetRootEntry(), [&](CKonto& konto) {
            if (konto.Bezeichnung == "Geldkassette") booked += Hauptbuch::Get(read).GetSalden(konto).GetNeu();
        });
        EXPECT_EQ(booked, 10000);
    });

    // A file may already hold two accounts with one name. The check names both.
    Messages messages;
    ChangeEntry(copy->Konten[0], [&] { copy->Konten[0].Bezeichnung = "Geldkassette"; });
    auto countNamesakes = [&] {
        messages.Rows.clear();
        Kontonamen::Check(Document);
        return messages.Rows.size();
    };
    EXPECT_EQ(countNamesakes(), 2u);
    ChangeEntry(cash, [&] { cash.ID = "1650"; });
    EXPECT_EQ(countNamesakes(), 0u);
}

TEST_F(KontoTest, MarkedAccountsBecomeAGroup) {
    auto images = [&](std::initializer_list<const char*> names) {
        std::vector<int> result;
        for (const CString name : names) result.push_back(Konto(name).GetImage());
        return result;
    };
    Projekt.UpdateFilter();
    EXPECT_EQ(images({"Bestand", "1200", "1410"}), (std::vector{2001, 1913, 1903}));
    SetAccountGroupBegin(Konto("4910"));
    EXPECT_EQ(images({"4910", "4930", "4970"}), (std::vector{1914, 1915, 1903}));
    SetAccountGroupEnd(Konto("1600"));  // of another list
    SetAccountGroupEnd(Konto("4970"));
    EXPECT_EQ(images({"4910", "4930", "4970"}), (std::vector{1914, 1918, 1915}));

    DialogFor<CKontogruppe_zusammenfassen>() = [](auto& choice) {
        EXPECT_EQ(choice.Bezeichnung, "Porto");
        choice.Neues_Konto_anlegen = true;
        choice.Bezeichnung = "Büro";
        return true;
    };
    CreateAccountGroup(Konto("4930"));
    DialogFor<CKontogruppe_zusammenfassen>() = [](auto&) { return true; };
    auto& office = Konto("Büro");
    EXPECT_EQ(office.GetCaption(), "4910 - 4970 Büro");
    EXPECT_EQ(office.GetParent(), &Konto("4900"));
    EXPECT_EQ(office.Konten.GetCount(), 3u);
    EXPECT_EQ(Beispielprojekt::Salden(office), "0, 100, 0");
    EXPECT_FALSE(g_Session.AccountGroupBegin);

    SetAccountGroupBegin(Konto("1200"));
    CreateAccountGroup(Konto("1600"));
    EXPECT_EQ(Konto("1210").GetParent(), &Konto("1200"));
    EXPECT_EQ(Salden("1200"), "1000, 340, 450");
    EXPECT_EQ(Konto("1000").Konten.GetCount(), 2u);
}

TEST(Kontogruppe, OnlyWhatTheTreeShowsAsMarkedIsMoved) {
    struct Case {
        const char* End;  // null: the marked account was deleted
        bool NewAccount;
        size_t Members;
    };
    for (auto [end, newAccount, members] : {Case{"1710", false, 0},
                                            {"1776", false, 0},
                                            {"1710", true, 1},
                                            {"1776", true, 1},
                                            {nullptr, false, 1},
                                            {nullptr, true, 2}}) {
        Beispielprojekt books;
        SetAccountGroupBegin(books.Konto("1776"));
        end ? SetAccountGroupEnd(books.Konto(end)) : void(g_Session.AccountGroupEnd = {});
        const Answering<CKontogruppe_zusammenfassen> answer(
            [on = newAccount](auto& choice) { return choice.Neues_Konto_anlegen = on, true; });
        CreateAccountGroup(books.Konto("1776"));
        auto& head = newAccount ? *books.Konto("1776").FindParent<CKonto>() : books.Konto("1776");
        EXPECT_EQ(head.GetParent(), &books.Konto("1700"));
        EXPECT_EQ(head.Konten.GetCount(), members) << (end ? end : "none") << newAccount;
    }
}

TEST_F(KontoTest, NamesComeFromATextFile) {
    const QTemporaryDir folder;
    const CString path = folder.path().toStdString() + "/names.txt";
    WriteFileSafely(path.c_str(),
                    "1200 First\r\n1200   Giro  account \r\n Nameless\n4210 \n4930\tPaper\n01600 Other\n"
                    "\"8010 Adults\"\n4910 Geb\xC3\xBChr\n7000 Elsewhere");
    auto& elsewhere = AddKonto(*InsertNew<COrdner_Konten>(Projekt, {.Index = -1}), "7000", "Fremd");
    auto& twin = AddKonto(GetKonten(), "4910", "Zwilling");
    auto& booking = Book({2024, 5, 1}, "{1200 Bank}", "1200 Bank", "1600");
    const Answering<CKontonummer_bereits_vergeben> asked([](auto&) {
        ADD_FAILURE() << "asked about a number";
        return true;
    });
    Document.SetModifiedFlag(false);
    ScriptedUser user;
    user.Files = {std::nullopt, path + ".gone"};

    for (int run = 0; run < 2; ++run) GetKonten().OnCommand(13007);
    EXPECT_EQ(user.Said.back(), "The file " + path + ".gone can't be read. No account was renamed.");
    EXPECT_FALSE(Document.IsModified());

    user.Files = {path, path}, user.Answers = {UserInterface::Answer::No, UserInterface::Answer::Yes};
    GetKonten().OnCommand(13007);
    EXPECT_TRUE(user.Said.back().Contains("other names for accounts: 4. Rename them?\n\n1200 \"Bank\" becomes \"Giro"));
    EXPECT_FALSE(Document.IsModified());
    GetKonten().OnCommand(13007);
    EXPECT_TRUE(Document.IsModified());
    for (auto [id, name] : {std::pair("1200", "Giro  account"),
                            {"Bestand", "Bestand"},
                            {"4210", "Miete"},
                            {"4930", "Bürobedarf"},
                            {"1600", "Kasse"},
                            {"8010", "Adults"}})
        EXPECT_EQ(Konto(id).Bezeichnung, name);
    EXPECT_EQ(twin.GetCaption(), "4910 Gebühr");
    EXPECT_EQ(elsewhere.Bezeichnung, "Fremd");
    EXPECT_EQ(booking.Konten[Soll].Ref.GetText(), "1200 Giro  account");
    EXPECT_EQ(booking.SBetrag, "{1200 Giro  account}");

    user.Files = {path};
    GetKonten().OnCommand(13007);
    EXPECT_EQ(user.Said.back(), "Accounts renamed: 0");
}

TEST_F(KontoTest, TheOverviewHasARowForEveryAccount) {
    Konto("1200").Externe_ID = "DE77";
    Projekt.UpdateFilter();
    auto rows = Kontenubersicht::GetRows(Document);
    ASSERT_EQ(rows.size(), 30u);
    auto texts = [&](size_t row) {
        std::vector<CString> shown;
        for (auto& cell : rows[row].Cells) shown.push_back(cell.Text);
        return shown;
    };
    EXPECT_EQ(texts(0),
              (std::vector<CString>{"", "", "Bestand", "", "1.200,00", "1.050,00", "-150,00", "419,00", "569,00"}));
    EXPECT_EQ(texts(2),
              (std::vector<CString>{"1200", "DE77", "Bank", "3", "1.000,00", "790,00", "-210,00", "240,00", "450,00"}));
    auto find = [&](const CString& text) {
        std::string found;
        for (auto& row : Kontenubersicht::GetRows(Document, text)) found += row.Konto->Bezeichnung + " ";
        return found;
    };
    EXPECT_EQ(find("de7"), "Bank ");
    EXPECT_EQ(find("BANK"), "Bank Bankgebühren ");
    EXPECT_EQ(find("810"), "Feste ");
}

TEST_F(KontoTest, KnowsItsNumbers) {
    auto &stock = Konto("Bestand"), &bank = Konto("1200");
    EXPECT_EQ(stock.GetProperty("SortStr"), "00001000");
    EXPECT_EQ(bank.GetProperty("SortStr"), "00001200");
    EXPECT_EQ(CKonto().GetProperty("SortStr"), "00000000");
    EXPECT_FALSE(bank.SetProperty("SortStr", "1"));
    EXPECT_TRUE(bank.IsGleichOderUntergeordnet("1200"));
    EXPECT_TRUE(bank.IsGleichOderUntergeordnet("1000"));
    EXPECT_FALSE(bank.IsGleichOderUntergeordnet("1400"));
    EXPECT_EQ(bank.GetExterneIdOderId(), "1200");
    CString text = "[ID] [ID] [Bezeichnung] [SortStr]";
    bank.ReplaceFields(text);
    EXPECT_EQ(text, "1200 1200 Bank 00001200");
}

// A folder of version 1, which holds an account of version 11 with sums that were stored beside it.
TEST(Konto, OldRecordsAreRead) {
    const auto text = [](const std::string& value) { return std::string(1, static_cast<char>(value.size())) + value; };
    const std::string one = "\1\0\0\0"s, none = "\0\0\0\0"s;
    const std::string account = "\x0B\0\0\0\0\0"s + text("  4400 ") + text("8400") + text("Erl\xF6se ") + text("") +
                                one + none + "\2\0"s + std::string(2 * 56, 'x') + none + one + one +
                                "\0\0\0\0\0\x4A\x93\x40"s +  // 1234.5
                                none + "\x18\0\0\0"s + "\3\0\0\0"s + "\xFF\xFF\1\0\x0D\0CPropertySort\0\0"s;
    const std::string bytes = one + "\0\0"s + "\xFF\xFF\0\0\x08\0CObArray\1\0"s + "\xFF\xFF\1\0\6\0CKonto"s + account;
    COrdner_Konten folder;
    FromRecord(folder, bytes);
    ASSERT_EQ(folder.Konten.GetCount(), 1u);
    auto& konto = folder.Konten[0];
    EXPECT_EQ(konto.GetCaption(), "4400 Erl\xF6se");
    EXPECT_EQ(konto.GetExterneIdOderId(), "8400");
    EXPECT_TRUE(konto.In_Grafik_anzeigen && !konto.negativ && !konto.Schatzwert_erstellen && !konto.Trend);
    EXPECT_TRUE(konto.Wert_des_letzten_Buchungsmonats && konto.Einen_festen_Wert_verwenden);
    EXPECT_EQ(konto.Fester_Wert, 1234.5);
    EXPECT_EQ(konto.Vergleichsmonat, 24);
    EXPECT_EQ(konto.Vergleichszeitraum__Monate_, 3);
    EXPECT_EQ(konto.GetStoreVersion(), 14);
}

}  // namespace
