#include "bookings/Hauptbuch.h"

#include <random>
#include <set>

#include "bookings/Books.h"
#include "platform/UserInterface.h"
#include "util/Numbers.h"

namespace {

const COleDateTime January(2024, 1, 15), March(2024, 3, 1), May(2024, 5, 31), LastYear(2023, 12, 31);

class HauptbuchTest : public testing::Test, protected Books {
protected:
    HauptbuchTest() {
        auto& bestand = AddKonto(GetKonten(), "", "Bestand");
        auto& geld = AddKonto(bestand, "1000", "Geld");
        AddKonto(geld, "1200", "Bank");
        AddKonto(geld, "1600", "Kasse");
        AddKonto(bestand, "1576", "Vorsteuer");
        AddKonto(GetKonten(), "4400", "Aufwand");
        AddKonto(GetKonten(), "8000", "Ertrag");
    }
    void SetRange(const COleDateTime& from, const COleDateTime& to) {
        ChangeEntry(Projekt, [&] { Projekt.Datumsbereich = true, Projekt.min__Datum = from, Projekt.max__Datum = to; });
    }
    // "old balance|debit/credit" of an account.
    CString Salden(const CString& account) {
        auto salden = GetBuch().GetSalden(*GetKonto(account));
        auto text = [](int64_t cents) { return DoubleStr(".", 2, FromCents(cents)); };
        return text(salden.Alt.GetSaldo()) + "|" + text(salden.Bewegung.Soll) + "/" + text(salden.Bewegung.Haben);
    }
    // The sum over whole days, including both ends.
    double Summe(const CString& account, const COleDateTime& from, const COleDateTime& to) {
        return FromCents(GetBuch().GetSummen(*GetKonto(account), {from, to + 1}).front().GetSaldo());
    }
    // "source role cents counter-account" for each posting.
    CString Postings(const CKonto& account) {
        CString text;
        for (auto& posting : GetBuch().GetPostings(account))
            text += IntStr(posting.Buchung->ID) + (posting.Umbuchung ? "/" + posting.Umbuchung->Bezeichnung : "") +
                    " " + "SHsh"[posting.Rolle] + std::to_string(posting.Cents) + " " +
                    (posting.Gegenkonto ? posting.Gegenkonto->ID : CString("-")) + "|";
        return text;
    }
    // Everything the ledger says, in one text.
    std::string Snapshot() {
        std::string text;
        ForEach<CKonto>(GetKonten(), [&](CKonto& konto) {
            auto s = GetBuch().GetSalden(konto);
            auto sum = GetBuch().GetSummen(konto, {LastYear, March}).front();
            for (int64_t value : {s.Alt.Soll, s.Alt.Haben, s.Bewegung.Soll, s.Bewegung.Haben, sum.Soll, sum.Haben,
                                  int64_t{GetBuch().GetBuchungsanzahl(konto)}, GetBuch().GetSaldoAm(konto, January)})
                text += std::to_string(value) + " ";
            text += Postings(konto) + "\n";
        });
        ForEach<CBuchung>(GetBuchungen(), [&](CBuchung& b) { text += std::to_string(b.GetBetrag()) + " "; });
        const auto [first, last] = GetBuch().GetDatumsbereich();
        return text + std::to_string(first.GetValue()) + " " + std::to_string(last.GetValue());
    }
};

}  // namespace

TEST_F(HauptbuchTest, AccountsAddUpAlongTheirTree) {
    AddBuchung(GetBuchungen(), January, "100.10", "1200 Bank", "8000");
    AddBuchung(GetBuchungen(), March, "30.05", "4400", "1600 Kasse");
    AddBuchung(GetBuchungen(), LastYear, "7", "1600", "8000");
    EXPECT_EQ(Salden("1000"), "0.00|107.10/30.05");
    SetRange({2024, 1, 1}, {2024, 3, 31});
    EXPECT_EQ(Salden("1200"), "0.00|100.10/0.00");
    EXPECT_EQ(Salden("1000"), "7.00|100.10/30.05");
    EXPECT_EQ(Salden("8000"), "-7.00|0.00/100.10");
    SetRange({2024, 2, 1}, {2024, 3, 31});
    EXPECT_EQ(Salden("1000"), "107.10|0.00/30.05");

    MoveEntry(*GetKonto("1600"), GetKonten(), *GetKonten().GetType().GetListFor(CKonto::Type), 0);
    EXPECT_EQ(Salden("1000"), "100.10|0.00/0.00");
    DeleteEntry(*GetKonto("1200"));
    EXPECT_EQ(Salden("1000"), "0.00|0.00/0.00");
    EXPECT_EQ(Salden("8000"), "-107.10|0.00/0.00");
}

TEST_F(HauptbuchTest, SplitPartsAddUpToTheAmount) {
    auto& booking = AddBuchung(GetBuchungen(), January, "119", "4400", "1200");
    auto split = [&](double percentage) {
        Change(booking, [&] { booking.SetKonto(SollSplit, "1576"), booking.Split[Soll] = percentage; });
        return Salden("4400") + " " + Salden("1576");
    };
    EXPECT_EQ(split(19), "0.00|100.00/0.00 0.00|19.00/0.00");
    EXPECT_EQ(split(7), "0.00|111.21/0.00 0.00|7.79/0.00");
    EXPECT_EQ(split(0), "0.00|119.00/0.00 0.00|0.00/0.00");
    EXPECT_EQ(split(-100), "0.00|119.00/0.00 0.00|0.00/0.00");
    EXPECT_EQ(Salden("1200"), "0.00|0.00/119.00");
}

TEST_F(HauptbuchTest, RepostingsCountWhereTheirBookingDoes) {
    auto& group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    auto& above = AddBuchung(group, LastYear, "107", "4400", "1200");
    auto& below = AddBuchung(above, January, "119", "4400", "1200");
    auto& old = AddUmbuchung(above, 7, "1576", "4400");
    AddUmbuchung(below, 19, "1576", "gibt es nicht");
    AddUmbuchung(AddBuchung(group, January, "viel", "4400", "1200"), 19, "1576", "4400");
    EXPECT_EQ(Salden("1576"), "0.00|26.00/0.00");
    EXPECT_EQ(Salden("4400"), "0.00|226.00/7.00");
    EXPECT_EQ(Summe("1576", January, May), 19);
    EXPECT_EQ(GetBuch().GetBuchungsanzahl(*GetKonto("1576")), 3);
    SetRange({2024, 1, 1}, {2024, 12, 31});
    EXPECT_EQ(Salden("1576"), "7.00|19.00/0.00");
    EXPECT_EQ(Summe("1576", LastYear, May), 19);
    EXPECT_EQ(GetBuch().GetBuchungsanzahl(*GetKonto("1576")), 2);

    auto& other = AddBuchung(group, March, "214", "4400", "1200");
    MoveEntry(old, other, *old.GetParentList(), 0);
    EXPECT_EQ(Salden("1576"), "0.00|33.00/0.00");
    DeleteEntry(old);
    EXPECT_EQ(Salden("1576"), "0.00|19.00/0.00");
    ChangeEntry(group, [&] { group.auswerten = false; });
    EXPECT_EQ(Salden("1576"), "0.00|0.00/0.00");
}

TEST_F(HauptbuchTest, PostingsNameTheirSourceAndCounterAccount) {
    AddUmbuchung(AddBuchung(GetBuchungen(), March, "10.7", "1600", "1200"), 7, "4400", "");
    auto& booking = AddBuchung(GetBuchungen(), January, "119", "4400", "1200");
    AddUmbuchung(booking, 19, "1576", "4400");
    AddUmbuchung(booking, 100, "4400", "4400").Bezeichnung = "Hälfte";
    Change(booking, [&] { booking.SetKonto(SollSplit, "1576"), booking.Split[Soll] = 7; });
    EXPECT_EQ(Postings(*GetKonto("4400")),
              "2 S11121 1200|2/Steuer H1900 1576|2/Hälfte S5950 4400|2/Hälfte H5950 4400|1/Steuer S70 -|");
    EXPECT_EQ(Postings(*GetKonto("1576")), "2 s779 1200|2/Steuer S1900 4400|");
}

TEST_F(HauptbuchTest, FormulasWaitForTheRepostingsOfOtherFormulas) {
    auto& reader = AddBuchung(GetBuchungen(), January, "{1576}", "1600", "8000");
    auto& tax = AddUmbuchung(AddBuchung(GetBuchungen(), January, "100+19", "4400", "1200"), 19, "1576", "4400");
    EXPECT_EQ(reader.GetBetrag(), 19);
    Change(tax, [&] { tax.Prozentsatz = 100; });
    EXPECT_EQ(reader.GetBetrag(), 59.5);
    DeleteEntry(tax);
    EXPECT_EQ(reader.GetBetrag(), 0);
}

TEST_F(HauptbuchTest, BookingsBelowCountByTheirOwnDate) {
    auto& above = AddBuchung(GetBuchungen(), LastYear, "10", "1200", "8000");
    AddBuchung(above, January, "5", "1200", "8000");
    auto& inherited = AddBuchung(above, March, "3", "1200", "8000");
    Change(inherited, [&] { inherited.ubernehmen = true; });
    EXPECT_EQ(Summe("1200", LastYear, LastYear), 13);
    EXPECT_EQ(Summe("1200", January, January), 5);
    EXPECT_EQ(GetBuch().GetBuchungsanzahl(*GetKonto("1200")), 3);
    // A change of the upper booking takes along what depends on it.
    Change(above, [&] { above.Datum = May; });
    EXPECT_EQ(Summe("1200", May, May), 13);
    Change(above, [&] { above.Datum = LastYear; });
    SetRange({2024, 1, 1}, {2024, 12, 31});
    EXPECT_EQ(Salden("1200"), "13.00|5.00/0.00");
    EXPECT_EQ(Summe("1200", LastYear, May), 5);
    EXPECT_EQ(GetBuch().GetBuchungsanzahl(*GetKonto("1200")), 1);
    EXPECT_EQ(AddBuchung(GetBuchungen(), May, "{1200}", "4400", "8000").GetBetrag(), 5);
}

TEST_F(HauptbuchTest, HalfASecondIsNoDifferenceBetweenDateRanges) {
    AddBuchung(GetBuchungen(), January + 0.5, "10", "1200", "8000");
    for (double seconds : {-0.6, -0.4, 0.4, 0.6}) {
        const auto sums = GetBuch().GetSummen(*GetKonto("1200"), {January, January + (0.5 + seconds / 86400), May});
        EXPECT_EQ(sums[seconds < 0.5].Soll, 1000) << seconds;
    }
}

TEST_F(HauptbuchTest, GroupsThatAreNotEvaluatedCountNothing) {
    auto& group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    auto& booking = AddBuchung(group, January, "10", "1200", "8000");
    EXPECT_EQ(Salden("1200"), "0.00|10.00/0.00");
    ChangeEntry(group, [&] { group.auswerten = false; });
    EXPECT_EQ(Salden("1200"), "0.00|0.00/0.00");
    Change(booking, [&] { SetBetrag(booking, "{O,1200}+SUM+20"); });
    AddBuchung(booking, January, "$/2", "1200", "8000");
    EXPECT_EQ(Salden("1200"), "0.00|0.00/0.00");
    EXPECT_EQ(booking.GetBetrag(), 20);
    EXPECT_EQ(booking.Unterbuchungen.First()->GetBetrag(), 10);
    MoveEntry(booking, GetBuchungen(), *GetBuchungen().GetType().GetListFor(CBuchung::Type), 0);
    EXPECT_EQ(Salden("1200"), "0.00|30.00/0.00");
}

TEST_F(HauptbuchTest, FormulasAreEvaluatedOnceTheirBalancesAreKnown) {
    auto& interest = AddBuchung(GetBuchungen(), January, "{1000}*0.1", "4400", "8000");
    auto& half = AddBuchung(interest, January, "$/2", "1576", "8000");
    auto& onBank = AddBuchung(GetBuchungen(), January, "{O,4400}+{1576}", "1600", "8000");
    auto& plain = AddBuchung(GetBuchungen(), January, "100", "1200", "8000");
    AddBuchung(GetBuchungen(), LastYear, "7", "4400", "8000");
    SetRange({2024, 1, 1}, {2024, 12, 31});
    // 1600 gets 7 and half of a tenth of (100 + itself): a loop, in which the second entry counts as nothing.
    EXPECT_EQ(onBank.GetBetrag(), 7 + 5);
    EXPECT_EQ(interest.GetBetrag(), 10.7);
    EXPECT_EQ(half.GetBetrag(), 5.35);
    Change(onBank, [&] { SetBetrag(onBank, "{O,4400}"); });
    EXPECT_EQ(Salden("1000"), "0.00|107.00/0.00");
    EXPECT_EQ(Salden("1576"), "0.00|5.35/0.00");
    Change(plain, [&] { SetBetrag(plain, "193"); });
    EXPECT_EQ(Salden("1576"), "0.00|10.00/0.00");
    DeleteEntry(plain);
    EXPECT_EQ(Salden("1576"), "0.00|0.35/0.00");
}

TEST_F(HauptbuchTest, LoopsEnd) {
    AddBuchung(GetBuchungen(), January, "100", "1200", "8000");
    auto& closing = AddBuchung(GetBuchungen(), May, "{1200}", "8000", "1200");
    EXPECT_EQ(closing.GetBetrag(), 100);
    EXPECT_EQ(Salden("1200"), "0.00|100.00/100.00");
    // The order in which the two bookings came doesn't matter.
    auto& second = AddBuchung(GetBuchungen(), May, "{1200}", "8000", "1200");
    EXPECT_EQ(closing.GetBetrag(), second.GetBetrag());

    auto& above = AddBuchung(GetBuchungen(), January, "SUM+100", "1600", "8000");
    auto& below = AddBuchung(above, January, "$*2", "1600", "8000");
    EXPECT_EQ(above.GetBetrag(), 100);
    EXPECT_EQ(below.GetBetrag(), 200);
    EXPECT_EQ(Salden("1600"), "0.00|300.00/0.00");
}

// The form works on a copy, while the booking is posted as it was.
TEST_F(HauptbuchTest, AFormulaThatIsBeingTypedGivesWhatItWillGiveOnceStored) {
    AddBuchung(GetBuchungen(), LastYear, "1000", "1200", "8000");
    AddBuchung(GetBuchungen(), January, "100", "1200", "8000");
    auto& booking = AddBuchung(GetBuchungen(), January, "30", "1200", "8000");
    AddUmbuchung(booking, 50, "1200", "8000");
    AddBuchung(booking, January, "7", "1200", "8000");
    for (bool hasRange : {false, true}) {
        if (hasRange) SetRange({2024, 1, 1}, {2024, 12, 31});
        for (auto formula : {"{1200}", "{O,1200}", "{1000}*2", "SUM", "SUMS+B", "1+{4400}"}) {
            auto typed = booking.Clone();
            SetBetrag(static_cast<CBuchung&>(*typed), formula);
            const double shown = static_cast<CBuchung&>(*typed).GetBetrag();
            Change(booking, [&] { SetBetrag(booking, formula); });
            EXPECT_EQ(shown, booking.GetBetrag()) << formula;
            EXPECT_EQ(static_cast<CBuchung&>(*booking.Clone()).GetBetrag(), shown) << formula;
        }
    }
}

// Each booking has the balance of the account that the next one posts to.
TEST(Hauptbuch, FormulasThatGoTooDeepCantBeRead) {
    const struct {
        int Length, Parentheses;
        bool IsRing;
        int Readable;  // how many at the end of the chain
    } cases[] = {{1500, 0, false, 1500}, {4500, 0, false, 2000}, {200, 98, false, 20}, {200, 98, true, 0}};
    for (auto& c : cases)
        for (bool backwards : {false, true}) {
            SCOPED_TRACE(testing::Message() << &c - cases << " " << backwards);
            Books books;
            auto name = [&](int i) { return "K" + IntStr(c.IsRing ? i % c.Length : i); };
            for (int i = 0; i <= c.Length; ++i) books.AddKonto(books.GetKonten(), "K" + IntStr(i), "");
            std::vector<CBuchung*> chain(c.Length);
            for (int n = 0; n < c.Length; ++n) {
                const int i = backwards ? c.Length - 1 - n : n;
                CString formula = CString(c.Parentheses, '(') + "{" + name(i + 1) + "}" + CString(c.Parentheses, ')');
                chain[i] = &books.AddBuchung(books.GetBuchungen(), January, formula, name(i), "");
            }
            auto& plain = books.AddBuchung(books.GetBuchungen(), January, "0", name(c.Length), "");
            // The amounts are right after a whole pass over the books, and after a change.
            for (double amount : {1, 2}) {
                Books::Change(plain, [&] { plain.Betrag_als_Zahl = amount; });
                for (int i = 0; i < c.Length; ++i)
                    ASSERT_EQ(chain[i]->TryGetBetrag(),
                              i < c.Length - c.Readable ? std::nullopt : std::optional(amount))
                        << i;
            }
        }
}

TEST_F(HauptbuchTest, AmountsThatCantBeReadAreLeftOut) {
    auto& above = AddBuchung(GetBuchungen(), January, "5 / 0", "1200", "8000");
    auto& below = AddBuchung(above, January, "$*2", "1200", "8000");
    auto& unreadable = AddBuchung(GetBuchungen(), January, "viel", "1200", "8000");
    auto& sum = AddBuchung(GetBuchungen(), January, "SUM", "1200", "8000");
    AddBuchung(sum, January, "viel", "1200", "8000");
    AddBuchung(sum, January, "1", "1200", "8000");
    AddBuchung(GetBuchungen(), January, "1e308*10", "1200", "8000");
    for (double stored : {1e300, -HUGE_VAL, std::nan("")}) {
        auto& huge = AddBuchung(GetBuchungen(), January, "0", "1200", "8000");
        Change(huge, [&] { huge.Betrag_als_Zahl = stored; });
        EXPECT_FALSE(huge.TryGetBetrag() || AddBuchung(huge, January, "$", "1200", "8000").TryGetBetrag()) << stored;
    }
    EXPECT_EQ(Salden("1200"), "0.00|1.00/0.00");
    EXPECT_EQ(Summe("1200", January, January), 1);
    EXPECT_EQ(above.GetBetrag(), 99999999999.0);
    EXPECT_EQ(unreadable.GetBetrag(), -999999);
    EXPECT_FALSE(below.TryGetBetrag() || sum.TryGetBetrag());
    EXPECT_EQ(GetBuch().GetPostings(*GetKonto("1200")).size(), 1u);
}

TEST_F(HauptbuchTest, ForgetsWhatItReadDuringAChangeThatCameToNothing) {
    for (bool fails : {true, false}) {
        auto& booking = AddBuchung(GetBuchungen(), January, "1", "1200", "8000");
        try {
            Change(booking, [&] {
                booking.Betrag_als_Zahl = 7;
                GetBuch();
                if (fails) throw CUserException();
                booking.Betrag_als_Zahl = 1;
            });
        } catch (const CUserException&) {
        }
        EXPECT_EQ(Summe("1200", January, January), fails ? 1 : 2);
    }
}

TEST_F(HauptbuchTest, AFormulaReadByNameInABulkChangeHasFollowedItsAccount) {
    auto& booking = AddBuchung(GetBuchungen(), January, "{1200}", "", "");
    auto& bank = *GetKonto("1200");
    const BulkChange bulk(Document);
    ChangeEntry(bank, [&] { bank.ID = "1300"; });
    EXPECT_EQ(booking.GetProperty("SBetrag"), "{1300}");
    ChangeEntry(bank, [&] { bank.ID = "1400"; });
    CString text = "[SBetrag]";
    booking.ReplaceFields(text);
    EXPECT_EQ(text, "{1400}");
}

// Whatever is done to the books, one by one or many at once, inside a bulk change or not, a fresh pass finds the same
// figures.
TEST_F(HauptbuchTest, StaysRightWhateverIsEdited) {
    ScriptedUser user;
    std::mt19937 random(25);
    auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    const char* accounts[] = {"1200", "1600", "1576", "4400", "8000", "Bestand", "9999", ""};
    const char* amounts[] = {"10",      "7.77",          "-3",   "{1200}/2", "{O,1000}+1", "$/3",
                             "SUM/2+1", "{8000}-{4400}", "SUMS", "x"};
    const COleDateTime dates[] = {LastYear, January, January + 0.5, March, May, COleDateTime::Invalid()};
    auto& group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    auto& cash = *GetKonto("1600");
    auto getBookings = [&] {
        std::vector<CBuchung*> all;
        ForEach<CBuchung>(GetBuchungen(), [&](CBuchung& booking) { all.push_back(&booking); });
        return all;
    };
    auto pickBooking = [&]() -> CBuchung* {
        const auto all = getBookings();
        return all.empty() ? nullptr : all[static_cast<size_t>(pick(static_cast<int>(all.size())))];
    };
    SetRange({2024, 1, 1}, {2024, 3, 31});
    auto pickSeveral = [&] {
        std::set<int> ids;
        for (int i = 0; i < 3; ++i) ids.insert(pickBooking()->GetId());
        std::vector<CTreeEntry*> several;
        for (int id : ids) several.push_back(Document.FindEntryById(id));
        return several;
    };
    auto editUmbuchung = [&](CBuchung& booking, int step) {
        std::vector<CUmbuchung__prozentual_*> all;
        ForEach<CUmbuchung__prozentual_>(GetBuchungen(), [&](auto& umbuchung) { all.push_back(&umbuchung); });
        auto pickOne = [&] { return all[static_cast<size_t>(pick(static_cast<int>(all.size())))]; };
        if (all.empty() || pick(3) == 0) {
            AddUmbuchung(booking, 19, accounts[pick(8)], accounts[pick(8)]).Bezeichnung = IntStr(step);
            return;
        }
        auto& one = *pickOne();
        switch (pick(6)) {
            case 0:
                return Change(one, [&] { one.Prozentsatz = pick(4) * 50 - 100; });
            case 1:
                return Change(one, [&] { one.Konten[pick(2)].Ref.SetText(accounts[pick(8)]); });
            case 2:
                return void(MoveEntry(one, pick(3) ? booking : *one.GetBuchung(), *one.GetParentList(), pick(2) - 1));
            case 3:
                return void(DeleteEntry(one));
            case 4:
                return void(DeleteEntries(std::array<CTreeEntry*, 3>{&one, &booking, pickOne()}));
            case 5:
                return one.GetBuchung()->Stornieren();
        }
    };
    std::optional<BulkChange> bulk;
    for (int step = 0; step < 5000; ++step) {
        if (pick(25) == 0) bulk ? bulk.reset() : void(bulk.emplace(Document));
        auto booking = pickBooking();
        CTreeEntry* places[] = {&GetBuchungen(), &group, booking ? static_cast<CTreeEntry*>(booking) : &group};
        auto& place = *places[pick(3)];
        auto& list = *place.GetType().GetListFor(CBuchung::Type);
        switch (booking ? pick(22) : 0) {
            case 0:
            case 1:
                AddBuchung(place, dates[pick(6)], amounts[pick(10)], accounts[pick(8)], accounts[pick(8)]).ID = step;
                break;
            case 2:
                Change(*booking, [&] { SetBetrag(*booking, amounts[pick(10)]); });
                break;
            case 3:
                Change(*booking, [&] { booking->SetKonto(Kontorollen[pick(4)], accounts[pick(8)]); });
                break;
            case 4:
                Change(*booking, [&] { booking->Split[pick(2)] = pick(3) * 19; });
                break;
            case 5:
                Change(*booking, [&] { booking->Datum = dates[pick(6)], booking->ubernehmen = pick(2); });
                break;
            case 6:
                MoveEntry(*pickBooking(), place, list, 0);
                break;
            case 7:
                DeleteEntry(*booking);
                break;
            case 8:
                MoveEntries(pickSeveral(), place, list, pick(3) - 1);
                break;
            case 9:
                if (pick(2)) DeleteEntries(pickSeveral());
                break;
            case 10: {
                std::vector<std::unique_ptr<CTreeEntry>> copies;
                for (auto original : pickSeveral())
                    copies.push_back(pick(4) ? original->Clone() : original->CloneForPaste());
                InsertChildren(place, list, std::move(copies), {Insertion::Copy});
                break;
            }
            case 11:
                // Bookings on the number that names nothing find an account, and take it along to its old number.
                ChangeEntry(cash, [&] { cash.ID = cash.ID == "1600" ? "9999" : "1600"; });
                break;
            case 12:
                ChangeEntry(cash, [&] { cash.negativ ^= true; });
                if (pick(5) == 0) SetRange(pick(2) ? LastYear : January, {2024, 3, 31});
                break;
            case 13:
                if (group.Buchungsgruppen.IsEmpty())
                    InsertChild(group, group.CloneForPaste(), {Insertion::Copy});
                else
                    DeleteEntry(*group.Buchungsgruppen.First());
                break;
            default:
                editUmbuchung(*booking, step);
        }
        // In loops of very many formulas, the amounts depend on which one is read first.
        while (getBookings().size() > 80) DeleteEntry(*pickBooking());
        if (pick(100) == 0) ChangeEntry(group, [&] { group.auswerten ^= true; });
        if (pick(3) == 0) continue;
        auto edited = Snapshot();
        if (pick(5) > 0) continue;
        Document.OnFilterChange();
        ASSERT_EQ(edited, Snapshot()) << "step " << step;
    }
}
