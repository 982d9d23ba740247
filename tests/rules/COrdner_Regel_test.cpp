// The stored forms of an account's rules, and their place in the tree.
#include "rules/COrdner_Regel.h"

#include <gtest/gtest.h>

#include "bookings/Books.h"
#include "platform/CArchive.h"
#include "rules/Kontoregeln.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

void BeginList(CArchive& archive, size_t count) { archive.WriteClass("CObArray", 0), archive.WriteCount(count); }

// A list of one entry, up to its fields: version 1, no data note.
void BeginListOf(CArchive& archive, const char* className) {
    BeginList(archive, 1);
    archive.WriteClass(className);
    archive << 1;
    archive.WriteNull();
}

constexpr const char* Debit =
    R"(<Wenn_als_Sollkonto_verwendet TypeOf="Wenn_als_Sollkonto_verwendet"><SollSplit>1576</SollSplit>)"
    "<Soll_Split__>19,00</Soll_Split__><Haben>1200 Bank</Haben><HabenSplit>1776</HabenSplit>"
    "<Haben_Split__>7,125</Haben_Split__></Wenn_als_Sollkonto_verwendet>";
constexpr const char* Credit =
    R"(<Wenn_als_Habenkonto_verwendet TypeOf="Wenn_als_Habenkonto_verwendet"><Soll>1600</Soll>)"
    "<SollSplit>1571</SollSplit><Soll_Split__>5,00</Soll_Split__><HabenSplit>1771</HabenSplit>"
    "<Haben_Split__>16,00</Haben_Split__></Wenn_als_Habenkonto_verwendet>";
constexpr const char* Split = R"(<Wenn_als_Splitkonto_verwendet TypeOf="Wenn_als_Splitkonto_verwendet">)"
                              "<Prozentsatz>2,0625</Prozentsatz></Wenn_als_Splitkonto_verwendet>";

}  // namespace

TEST(Regelordner, ReadsItsRecordsAndKeepsEveryDecimalInXml) {
    for (int version : {1, 2}) {
        CArchive stored;
        stored << version;
        stored.WriteNull();
        BeginListOf(stored, "CWenn_als_Sollkonto_verwendet");
        stored << CString("1200 Bank") << 1 << CString("1776") << 2 << 7.125 << CString("1576") << 3 << 19.0;
        BeginList(stored, 0);
        BeginListOf(stored, "CWenn_als_Habenkonto_verwendet");
        stored << CString("1600") << 4 << CString("1571") << 5 << 5.0 << CString("1771") << 6 << 16.0;
        BeginList(stored, 0);
        if (version == 2) BeginListOf(stored, "CWenn_als_Splitkonto_verwendet"), stored << 2.0625;

        COrdner_Regel folder;
        FromRecord(folder, stored.GetBytes());
        EXPECT_EQ(ToXml(folder, "Ordner_Regel"), CString(R"(<Ordner_Regel TypeOf="Ordner_Regel">)") + Debit + Credit +
                                                     (version == 2 ? Split : "") + "</Ordner_Regel>");
        auto &debit = folder.Sollregeln[0].Konten, &credit = folder.Habenregeln[0].Konten;
        EXPECT_EQ((std::array{debit[Haben].Id, debit[HabenSplit].Id, debit[SollSplit].Id, credit[Soll].Id,
                              credit[SollSplit].Id, credit[HabenSplit].Id}),
                  (std::array{1, 2, 3, 4, 5, 6}));
    }
}

TEST(Regelordner, ARuleFollowsItsAccountsAndDescribesItself) {
    Books books;
    auto& bank = books.AddKonto(books.GetKonten(), "1200", "Bank");
    auto& rule = AddKontoregel(books.AddKonto(books.GetKonten(), "4400", "Waren"), Soll, "1200", {"1576", 12.5});
    ChangeEntry(bank, [&] { bank.ID = "1800"; });
    CString text = "[Haben], [SollSplit], [Soll-Split %], [Soll]";
    rule.ReplaceFields(text);
    EXPECT_EQ(text, "1800 Bank, 1576, 12,50, [Soll]");
    CopyToClipboard(rule);
    EXPECT_EQ(
        *Clipboard::Current().Get().GetData(COleDataObject::PlainText),
        "SollSplit:\t1576\r\nSoll-Split %: 12,50\r\nHaben:\t1800 Bank\r\nHabenSplit:\t\r\nHaben-Split %: 0,00\r\n");
}

TEST(Regelordner, TakesRulesButNoFolders) {
    Books books;
    auto& konto = books.AddKonto(books.GetKonten(), "4400", "Waren");
    konto.OnCommand(13005);
    ASSERT_EQ(konto.Ordner_Regel.GetCount(), 1u);
    auto& folder = konto.Ordner_Regel[0];
    for (int command : {13004, 13005, 13005, 13006, 13006, 13006}) folder.OnCommand(command);
    folder.Sollregeln[0].OnCommand(1507);

    CopyToClipboard(folder);
    PasteData(folder, Clipboard::Current().Get());
    ASSERT_EQ(konto.Ordner_Regel.GetCount(), 2u);
    auto& copy = konto.Ordner_Regel[1];
    EXPECT_EQ((std::array{copy.Sollregeln.GetCount(), copy.Habenregeln.GetCount(), copy.Splitregeln.GetCount()}),
              (std::array<size_t, 3>{1, 2, 3}));
    EXPECT_EQ(copy.Sollregeln[0].AbhaengigeBuchungen.GetCount(), 1u);

    auto& dragged = folder.Habenregeln[1];
    EXPECT_FALSE(DropEntry(copy.Sollregeln[0], dragged, false));
    EXPECT_TRUE(DropEntry(copy, dragged, false));
    EXPECT_EQ(copy.Habenregeln.First(), &dragged);
}
