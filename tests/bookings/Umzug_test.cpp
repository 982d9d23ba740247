// What a booking shows when it moves, is copied or is turned round.
#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <random>

#include "bookings/Books.h"
#include "platform/UserInterface.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "vouchers/CDokumentenverweis.h"

namespace {

class Umzug : public testing::Test, protected Books {
protected:
    Umzug() {
        for (auto id : {"1200", "1576", "4400"}) AddKonto(GetKonten(), id, "");
    }

    static CBuchungsgruppe& AddGruppe(CTreeEntry& parent, const CString& folder) {
        auto group = std::make_unique<CBuchungsgruppe>();
        group->Bezeichnung = group->Beleg_Unterverzeichnis = folder;
        return *InsertChild(parent, std::move(group))->As<CBuchungsgruppe>();
    }
    // The booking's voucher has the name that the first scan in every folder gets.
    CBuchung& Add(CTreeEntry& parent, const CString& amount, const CString& soll = "4400",
                  const CString& haben = "1200") {
        auto& booking = AddBuchung(parent, {2024, 3, 2}, amount, soll, haben);
        Change(booking, [&] {
            booking.Dokument = "B_0001.jpg";
            booking.Buchungstext = "Einkauf\r\nBüro", booking.Belegnummer = "17";
        });
        return booking;
    }
    CBuchung& AddBelow(CBuchung& above, const CString& amount) {
        auto& booking = Add(above, amount, "1576", "4400");
        Change(booking, [&] {
            booking.ubernehmen = booking.Belegnummer_ubernehmen = true;
            booking.Datum = COleDateTime::Invalid();
            booking.Buchungstext = "Steuer: $$", booking.Belegnummer = "$$";
        });
        return booking;
    }
    static CString Show(const CBuchung& b) {
        return DateStr(b.GetDatum()) + " " + BetragStr(b.GetBetrag()) + " " + b.GetBelegnummer() + " " +
               b.GetBuchungstextAufgeloest() + " " + b.GetBelegpfad();
    }
    static CBuchung& Paste(CTreeEntry& target, const CBuchung& copied, bool inside = false) {
        CopyToClipboard(copied);
        return *PasteData(target, Clipboard::Current().Get(), inside)->As<CBuchung>();
    }

    ScriptedUser User;
    CBuchungsgruppe &Kasse = AddGruppe(GetBuchungen(), "/v/kasse"), &Bank = AddGruppe(GetBuchungen(), "/v/bank");
    Books Other;
    CBuchungsgruppe& Elsewhere = AddGruppe(Other.GetBuchungen(), "/w");
};

}  // namespace

TEST_F(Umzug, WhatItTookFromAboveIsItsOwnInAGroup) {
    const CString shown = "02.03.2024 25,00 17 Steuer: Einkauf/Büro /v/kasse/B_0001.jpg";
    auto& above = Add(Kasse, "100");
    auto& below = AddBelow(above, "$/4");
    Change(below, [&] { below.uberpruft = below.angenommen = true; });
    ASSERT_EQ(Show(below), shown);
    for (CBuchungsgruppe* target : {&Kasse, &Bank, &Elsewhere}) {
        EXPECT_TRUE(DropEntry(*target, below, true));
        for (auto copy : {target->Buchungen.First(), &Paste(*target, below)}) {
            EXPECT_EQ(Show(*copy), shown);
            EXPECT_FALSE(copy->uberpruft || copy->angenommen);
        }
    }

    // Below another booking, a booking that is pasted or moved takes its date, number and text from there.
    auto& other = Add(Bank, "8");
    Change(other, [&] { other.Datum = COleDateTime(2024, 5, 1), other.Belegnummer = "18", other.Buchungstext = "X"; });
    const CString taken = "01.05.2024 2,00 18 Steuer: X /v/kasse/B_0001.jpg";
    EXPECT_EQ(Show(Paste(other, below, true)), taken);
    auto moveTo = [&](CTreeEntry& parent) {
        return MoveEntry(below, parent, *parent.GetType().GetListFor(CBuchung::Type), 0);
    };
    EXPECT_TRUE(moveTo(other));
    EXPECT_EQ(Show(below), taken);
    EXPECT_TRUE(moveTo(above) && moveTo(Bank));
    EXPECT_EQ(Show(below), shown);
    EXPECT_TRUE(below.uberpruft && below.angenommen);

    // A booking whose formula gave no amount gets none.
    auto& none = AddBelow(Add(Kasse, "1/0"), "$+5");
    EXPECT_TRUE(DropEntry(Bank, none, false));
    EXPECT_EQ(none.GetBetrag(), 0);

    // A move into another project deletes the original. The new booking stays checked.
    Change(below, [&] { below.angenommen = false; });
    EXPECT_TRUE(DropEntry(Elsewhere, below, false));
    EXPECT_EQ(Show(*Elsewhere.Buchungen.First()), shown);
    EXPECT_TRUE(Elsewhere.Buchungen.First()->uberpruft);
}

TEST_F(Umzug, AmountsFromBalancesStayInAnotherProject) {
    Add(Kasse, "50", "1200", "4400");
    auto& year = AddGruppe(Kasse, "2024");
    for (CTreeEntry* moved : std::initializer_list<CTreeEntry*>{&Add(Bank, "{1200}/10", "1576", "4400"), &year}) {
        if (moved == &year) Add(year, "{1200}/10", "1576", "4400");
        ASSERT_TRUE(DropEntry(Elsewhere, *moved, false));
    }
    EXPECT_EQ(Elsewhere.Buchungen.First()->GetBetrag(), 5);
    auto& groups = Elsewhere.GetParent()->As<COrdner_Buchungen>()->Buchungsgruppen;
    EXPECT_EQ(groups.Last()->Buchungen.First()->GetBetrag(), 5);
}

TEST_F(Umzug, VouchersStayTheSameFiles) {
    auto& booking = Add(Kasse, "1");
    auto& year = AddGruppe(Kasse, "2024");
    auto& inYear = Add(year, "1");
    auto& reference = *InsertNew<CDokumentenverweis>(booking);
    Change(reference, [&] { reference.Dokument = "scans/R1.pdf"; });
    Change(booking, [&] { booking.angenommen = true; });
    auto check = [&](const CString& name, const CString& furtherName, const CString& folder) {
        EXPECT_EQ(booking.Dokument, name);
        EXPECT_EQ(reference.Dokument, furtherName);
        EXPECT_EQ(year.Beleg_Unterverzeichnis, folder);
        EXPECT_EQ(inYear.Dokument, "B_0001.jpg");
        EXPECT_EQ(booking.GetBelegpfad(), "/v/kasse/B_0001.jpg");
        EXPECT_EQ(reference.GetBelegpfad(), "/v/kasse/scans/R1.pdf");
        EXPECT_EQ(inYear.GetBelegpfad(), "/v/kasse/2024/B_0001.jpg");
    };
    auto move = [&](CBuchungsgruppe& group) {
        for (CTreeEntry* entry : std::initializer_list<CTreeEntry*>{&booking, &year})
            MoveEntry(*entry, group, *group.GetType().GetListFor(entry->GetType()), 0);
    };
    // Below the voucher folder, paths are stored relative to the group's folder, so that another computer finds the
    // vouchers too.
    for (auto& [all, way] : {std::pair("", "/v/kasse/"), {"/v", "../kasse/"}}) {
        const ScopedValue<CString> folder(g_Options.Belegverzeichnis, all);
        move(Bank);
        check(way + CString("B_0001.jpg"), way + CString("scans/R1.pdf"), way + CString("2024"));
        // When the group gets another folder, the vouchers elsewhere are still found.
        for (auto& [folder, up] : {std::pair("/v/2025/bank", "../"), {"/v/bank", ""}}) {
            ChangeEntry(Bank, [&] { Bank.Beleg_Unterverzeichnis = folder; });
            const CString further = *all ? up + CString(way) : CString(way);
            check(further + "B_0001.jpg", further + "scans/R1.pdf", further + "2024");
        }
        move(Kasse);
        check("B_0001.jpg", "scans/R1.pdf", "2024");
    }

    EXPECT_TRUE(DropEntry(Elsewhere, Kasse, true));
    auto& copy = *Elsewhere.GetParent()->As<COrdner_Buchungen>()->Buchungsgruppen.Last();
    EXPECT_EQ(copy.Buchungen.First()->GetBelegpfad(), "/v/kasse/B_0001.jpg");
    User.Answers = {UserInterface::Answer::Yes};
    year.Auflosen();
    EXPECT_EQ(inYear.GetParent(), &Kasse);
    EXPECT_EQ(inYear.GetBelegpfad(), "/v/kasse/2024/B_0001.jpg");

    // An empty group has no vouchers, so its folder is not adapted. A renamed folder is followed.
    move(Bank);
    EXPECT_EQ(year.Beleg_Unterverzeichnis, "2024");
    move(Kasse);
    ChangeEntry(Kasse, [&] { Kasse.Beleg_Unterverzeichnis = "/v/barkasse"; });
    EXPECT_EQ(booking.GetBelegpfad(), "/v/barkasse/B_0001.jpg");
}

TEST_F(Umzug, AnAccountLeavesItsBookingsOnlyWhenTheUserSaysSo) {
    Add(Kasse, "1");
    auto& account = *GetKonto("4400");
    for (auto answer : {UserInterface::Answer::No, UserInterface::Answer::Yes}) {
        User.Answers = {answer};
        EXPECT_EQ(DropEntry(Other.GetKonten(), account, false), answer == UserInterface::Answer::Yes);
        EXPECT_EQ(GetKonto("4400") == nullptr, answer == UserInterface::Answer::Yes);
        EXPECT_EQ(Other.GetKonten().Konten.IsEmpty(), answer == UserInterface::Answer::No);
    }
    EXPECT_EQ(User.Said.size(), 2u);
    // No booking uses this account, so moving it asks nothing.
    EXPECT_TRUE(DropEntry(Other.GetKonten(), *GetKonto("1576"), false));
    EXPECT_EQ(User.Said.size(), 2u);
}

TEST_F(Umzug, VouchersElsewhereStayWhereTheyAreWhenAGroupGetsAnotherFolder) {
    const QTemporaryDir temporary;
    const std::filesystem::path root = temporary.path().toStdString();
    const ScopedValue<CString> all(g_Options.Belegverzeichnis, FromRealPath(root));
    for (auto name : {"kasse", "depot", "2025"}) std::filesystem::create_directory(root / name);
    WriteFileSafely(root / "depot/B_0001.jpg", "");
    auto rename = [&](const CString& folder) { ChangeEntry(Kasse, [&] { Kasse.Beleg_Unterverzeichnis = folder; }); };
    rename("kasse");
    auto &own = Add(Kasse, "1"), &elsewhere = Add(Kasse, "2");
    Change(elsewhere, [&] { elsewhere.Dokument = "../depot/B_0001.jpg"; });
    auto check = [&](const CString& name) { EXPECT_EQ(own.Dokument + " " + elsewhere.Dokument, "B_0001.jpg " + name); };
    rename("2025/kasse");
    check("../../depot/B_0001.jpg");
    rename("kasse");
    check("../depot/B_0001.jpg");
    // The user has moved both folders on the disk.
    for (auto folder : {"kasse", "depot"}) std::filesystem::rename(root / folder, root / "2025" / folder);
    rename("2025/kasse");
    check("../depot/B_0001.jpg");
}

TEST_F(Umzug, VouchersOfAnotherProjectStayTheSameFiles) {
    const ScopedValue<CString> all(g_Options.Belegverzeichnis, "/v");
    Change(Other.Projekt, [&] { Other.Projekt.Beleg_Unterverzeichnis = "verein"; });
    Change(Elsewhere, [&] { Elsewhere.Beleg_Unterverzeichnis = "kasse"; });
    Add(AddGruppe(Kasse, "2024"), "1");
    EXPECT_TRUE(DropEntry(Elsewhere, Add(Kasse, "1"), false) && DropEntry(Elsewhere, Kasse, true));
    auto& booking = *Elsewhere.Buchungen.First();
    auto& group = *Other.GetBuchungen().Buchungsgruppen.Last();
    for (auto& [folder, up] : {std::pair("verein", ""), {"2025/verein", "../"}}) {
        ChangeEntry(Other.Projekt, [&] { Other.Projekt.Beleg_Unterverzeichnis = folder; });
        EXPECT_EQ(booking.Dokument, up + CString("../../kasse/B_0001.jpg"));
        EXPECT_EQ(group.Beleg_Unterverzeichnis, up + CString("../kasse"));
        EXPECT_EQ(group.Buchungsgruppen.First()->Buchungen.First()->GetBelegpfad(), "/v/kasse/2024/B_0001.jpg");
    }
}

// Compares the balances with a sum that uses neither the ledger nor the program's reading of formulas.
TEST_F(Umzug, StaysRightWhateverMoves) {
    const ScopedValue<CString> folder(g_Options.Belegverzeichnis, "/v");
    std::mt19937 random(30);
    auto pick = [&](auto& list) -> auto& { return list[random() % std::size(list)]; };
    const std::vector<CString> accounts = {"1200", "1576", "4400"}, amounts = {"10", "7.77", "SUMS", "sumh"};

    std::function<int64_t(const CBuchung&)> getCents = [&](const CBuchung& b) {
        if (!b.Formel) return ToCents(b.Betrag_als_Zahl);
        if (b.SBetrag == "$/4") return ToCents(FromCents(getCents(*b.FindParent<CBuchung>())) / 4);
        const CString own = b.Konten[b.SBetrag.Upper() == "SUMS" ? Soll : Haben].Ref.GetText();
        int64_t sum = 0;
        ForEach<CBuchung>(const_cast<CBuchung&>(b), [&](const CBuchung& below) {
            const bool debit = b.SBetrag.Upper() == "SUMS";
            sum += getCents(below) * ((below.Konten[debit ? Soll : Haben].Ref.GetText() == own) -
                                      (below.Konten[debit ? Haben : Soll].Ref.GetText() == own));
        });
        return sum;
    };
    auto check = [&](CTreeDocument& document) {
        std::map<CString, int64_t> sums;
        ForEach<CBuchung>(document.GetRootEntry(), [&](const CBuchung& b) {
            sums[b.Konten[Soll].Ref.GetText()] += getCents(b), sums[b.Konten[Haben].Ref.GetText()] -= getCents(b);
        });
        for (auto& id : accounts) {
            auto& konto = *document.FindByName<CKonto>(document.GetRootEntry(), id);
            EXPECT_EQ(Hauptbuch::Get(document).GetSalden(konto).GetNeu(), sums[id]) << id;
        }
    };

    auto getAll = [&] {
        std::vector<CBuchung*> all;
        ForEach<CBuchung>(GetBuchungen(), [&](CBuchung& b) { all.push_back(&b); });
        return all;
    };
    const std::vector<CBuchungsgruppe*> groups = {&Kasse, &Bank, &AddGruppe(Kasse, "2024")};
    for (int step = 0; step < 600 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        auto all = getAll();
        for (; all.size() > 60; all = getAll()) DeleteEntry(*all.front());
        if (all.size() < 12) {
            auto& top = Add(*pick(groups), pick(amounts), pick(accounts), pick(accounts));
            Add(top, "3", pick(accounts), pick(accounts));
            if (!top.Formel) AddBelow(top, "$/4");
            continue;
        }
        auto& booking = *pick(all);
        auto& target = *pick(groups);
        const CString before = Show(booking);
        switch (random() % 6) {
            case 0:
                MoveEntry(booking, target, *target.GetType().GetListFor(CBuchung::Type), 0);
                EXPECT_EQ(Show(booking), before);
                break;
            case 1:
                EXPECT_EQ(Show(Paste(target, booking)), before);
                break;
            case 2:
                // A share of a sum that adds the share up is a loop, and has no amount of its own.
                if (auto& above = *pick(all); !above.Formel && !above.IsBelow(booking)) {
                    MoveEntry(booking, above, *above.GetType().GetListFor(CBuchung::Type), 0);
                    EXPECT_EQ(booking.GetBelegpfad(), before.Mid(before.find("/v/")));
                }
                break;
            case 3: {
                const double amount = booking.GetBetrag();
                booking.Stornieren();
                EXPECT_EQ(booking.GetBetrag(), amount);
                break;
            }
            case 4:
                DeleteEntry(booking);
                break;
            case 5:
                MoveEntry(*groups[2], *groups[random() % 2], *Kasse.GetType().GetListFor(CBuchungsgruppe::Type), 0);
                EXPECT_EQ(Show(booking), before);
        }
        check(Document);
        if (step % 100 == 0) InBothFormats(Document, check);
    }
}
