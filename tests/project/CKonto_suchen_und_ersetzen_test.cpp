#include "project/CKonto_suchen_und_ersetzen.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "Answering.h"
#include "bookings/Books.h"
#include "rules/COrdner_Regel.h"
#include "rules/Kontoregel.h"
#include "templates/CMuster.h"
#include "templates/COrdner_Muster.h"

namespace {

const CString Refused = "Replacing is not possible, because the account is used in accepted booking entries.";

struct Kontentausch : testing::Test, Books {
    // Replaces the account, and returns what the user is told.
    CString Replace(const CString& number, const CString& by, CTreeEntry* below = nullptr) {
        const Answering<CKonto_suchen_und_ersetzen> answer([&](auto& choice) {
            return choice = {number, by, below != nullptr}, true;
        });
        ScriptedUser user;
        ReplaceAccount(below ? *below : Bank);
        return user.Said.at(0);
    }

    CKonto& Bank = AddKonto(GetKonten(), "1200", "Bank");
    CKonto& Old = AddKonto(GetKonten(), "4400", "Alt");
    CKonto& New = AddKonto(GetKonten(), "4410", "Neu");
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchungsgruppe& Other = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung& Booking = AddBuchung(Group, {2024, 1, 1}, "119", "4400", "4400 Alt");
    CUmbuchung__prozentual_& Tax = AddUmbuchung(Booking, 19, "4400", "1200");
};

TEST_F(Kontentausch, BookingsRepostingsAndTemplatesFollowButNoRulesOrFormulas) {
    auto& muster = *InsertNew<CMuster>(*InsertNew<COrdner_Muster>(Projekt));
    Change(muster, [&] {
        for (auto named : {&muster.Konten[Haben], &muster.Konten[SollSplit], &muster.Kontensaldo})
            named->Ref.SetText("4400");
    });
    auto& rules = *InsertNew<COrdner_Regel>(Bank);
    auto& pattern = AddUmbuchung(*InsertNew<CWenn_als_Sollkonto_verwendet>(rules), 19, "4400", "1200");
    auto& uncounted = AddBuchung(Other, {2024, 1, 1}, "1", "4400", "1200");
    auto& formula = AddBuchung(Group, {2024, 1, 1}, "{4400}", "", "");
    Change(uncounted, [&] { uncounted.angenommen = true, Other.auswerten = false; });

    EXPECT_EQ(Replace("4400", "4410 anders"), "4 accounts have been replaced.");
    EXPECT_EQ(muster.GetKonto(Haben), &New);
    for (auto kept :
         {muster.GetKonto(SollSplit), muster.GetKontensaldo(), pattern.GetKonto(Soll), uncounted.GetKonto(Soll)})
        EXPECT_EQ(kept, &Old);
    EXPECT_EQ(formula.SBetrag, "{4400}");

    const QTemporaryDir folder;
    const CString path = folder.path().toStdString() + "/a.pek";
    CTreeDocument read;
    ASSERT_TRUE(Document.SaveCopy(path) && read.ReadAsTemplate(path));
    for (auto document : {&Document, &read})
        for (auto [id, sum] : {std::pair("4400", Hauptbuch::Summe{}), {"4410", {13800, 11900}}}) {
            auto& konto = *document->FindByName<CKonto>(document->GetRootEntry(), id);
            EXPECT_EQ(Hauptbuch::Get(*document).GetSalden(konto).Bewegung, sum);
        }
}

TEST_F(Kontentausch, WhatIsClosedInTheScopeRefuses) {
    auto& accepted = AddBuchung(Other, {2024, 1, 1}, "1", "1200", "1200");
    auto& tax = AddUmbuchung(accepted, 19, "1200", "4400");
    Change(accepted, [&] { accepted.angenommen = true; });
    Change(Booking, [&] { Booking.SetKonto(HabenSplit, "4400"); });
    EXPECT_EQ(Replace("4400", "4410"), Refused);
    EXPECT_EQ(Replace("4400", "4410", &tax), Refused);
    EXPECT_EQ(Replace("1200", "4410"), Refused);
    EXPECT_EQ(Replace("", "4410"), "Invalid entry");
    EXPECT_EQ(Replace("4400", " "), "Invalid entry");
    EXPECT_EQ(Replace("4400", "4411"), "Invalid entry");
    EXPECT_EQ(Replace("440", "4410"), "0 accounts have been replaced.");
    EXPECT_EQ(Replace("4400", "4410", &Group), "4 accounts have been replaced.");
    EXPECT_EQ(tax.GetKonto(Haben), &Old);

    Change(Booking, [&] { Booking.Buchungsstapel = 77; });
    EXPECT_EQ(Replace("4410", "4400"), Refused);
}

}  // namespace
