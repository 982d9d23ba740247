// Tables: what a derived kind and a feature's file add, and the slips that the check finds.
#include <gtest/gtest.h>

#include "groups/Cabhangige_Buchung.h"
#include "platform/CArchive.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Paste.h"
#include "tree/TestEntries.h"

namespace {

struct CspTestdateien : CSpider {
    CString Dateien;
};
struct CttTestbreite : CToTop {
    int Breite = 0;
};
constexpr int Leeren = 13050;

// clang-format off
const auto g_anhang = Extend<CTestanhang>()
    .command(Leeren, [](CTestanhang& a) { a.Datei.clear(); }, [](const CTestanhang& a) { return !a.Datei.empty(); })
    .onSpider([](CTestanhang& a, CspTestdateien& m) { m.Dateien += a.Datei + ";"; })
    .onToTop([](CTestanhang&, CttTestbreite& m) { m.Breite = -1; });
// clang-format on
const auto g_bild = Extend<CTestbild>().onToTop([](CTestbild& b, CttTestbreite& m) { m.Breite = b.Breite; });

TEST(EntryType, ADerivedKindHasWhatItsBaseHasAndWhatOtherFilesGaveIt) {
    CTreeDocument document("Testmappe");
    auto& root = document.GetRootEntry();
    auto inner = InsertNew<CTestmappe>(root);
    auto bild = InsertNew<CTestbild>(*inner);
    auto anhang = InsertNew<CTestanhang>(root);
    EXPECT_FALSE(InsertNew<CTesteintrag>(root));
    ASSERT_TRUE(bild->SetProperty("Datei", "a.png") && anhang->SetProperty("Datei", "b.pdf"));
    EXPECT_EQ(bild->GetProperty("Endung"), "png");

    CspTestdateien files;
    root.Spider(files);
    EXPECT_EQ(files.Dateien, "b.pdf;a.png;");
    EXPECT_EQ(Ask<CttTestbreite>(*anhang).Breite, -1);
    EXPECT_EQ(Ask<CttTestbreite>(*bild).Breite, 100);

    EXPECT_TRUE(bild->OnCommand(Leeren));
    EXPECT_EQ(bild->Datei, "");
    CCmdUI state(Leeren);
    EXPECT_TRUE(bild->OnUpdateCommandUI(state));
    EXPECT_FALSE(state.IsEnabled());
}

TEST(EntryType, TheRecordOfADerivedKindHoldsItsBasesWithItsVersion) {
    using namespace std::string_literals;
    auto read = [](char baseVersion) {
        COleDataSource data;
        data.CacheData("VOXAMTestbild", "\1\0\0\0"s + baseVersion +
                                            "\0\0\0"
                                            "\0\0"
                                            "\1x"
                                            "\0\0"
                                            "\7\0\0\0"s);
        return CreateFromDataObject(data, CTestbild::Type);
    };
    auto bild = read(1);
    ASSERT_TRUE(bild);
    EXPECT_EQ(bild->GetProperty("Datei") + bild->GetProperty("Breite"), "x7");
    EXPECT_FALSE(read(2));
}

TEST(EntryType, TheCheckNamesEachSlip) {
    using Table = Describe<CTestbuchung>;
    using B = CTestbuchung;
    // clang-format off
    const std::pair<void (*)(Table&), const char*> slips[] = {
        {[](Table& t) { t.record(2).like(7); }, "no version 7"},
        {[](Table& t) { t.record(1, "Text"); }, "version 1 can't be declared"},
        {[](Table& t) { t.record(2).like(1).remove("Datum"); }, "has no item Datum"},
        {[](Table& t) { t.record(2, "Text, Txet"); }, "no such item: Txet"},
        {[](Table& t) { t.record(2, "Text, Text"); }, "Text stands twice"},
        {[](Table& t) { t.field("Prozent", &B::Prozent); }, "Prozent is neither in the newest record"},
        {[](Table& t) { t.children("Anhang", &B::Anhange); }, "Anhang is neither in the newest record"},
        {[](Table& t) { t.notInRecord(); }, "Text is in the newest record, but"},
        {[](Table& t) { t.field("Kopie", &B::Text).notInRecord(); }, "Kopie has the member of another"},
        {[](Table& t) { t.field("Text", &B::Prozent).notInRecord(); }, "Text has the name of another"},
        {[](Table& t) { t.missingIsNow(); }, "Text has an option for fields of another kind"},
        {[](Table& t) { t.newOnce(); }, "stands behind no list"},
        {[](Table& t) { t.onlyWith("Aktiv"); }, "no flag Aktiv"},
        {[](Table& t) { t.children("Anhang", &B::Anhange).notStored().takes<B>(); }, "can't hold Testbuchung"},
        {[](Table& t) { t.children("Anhang", &B::Anhange).notStored().takes<struct CVertippt>(); }, "has no table"},
    };
    // clang-format on
    auto check = [](void (*slip)(Table&)) {
        Table table("Probe");
        slip(table.field("Text", &B::Text).record(1, "Text"));
        CString found;
        for (auto& text : table.GetTable().Check()) found += text + "\n";
        return found;
    };
    EXPECT_EQ(check([](Table&) {}), "");
    for (auto [slip, named] : slips) EXPECT_TRUE(check(slip).Contains(named)) << named << "\n" << check(slip);
}

TEST(EntryType, TheCheckFindsALostIdentityAndAReferenceThatFindsNothing) {
    struct CProbe : Cabhangige_Buchung {
        EntryReference<CTestmappe> Mappe;
    };
    Describe<CProbe, Cabhangige_Buchung> table("Probe");
    // The base's record has no data note.
    table.field("Mappe", &CProbe::Mappe).record(1, "base, Mappe");
    const auto slips = table.GetTable().Check();
    ASSERT_EQ(slips.size(), 2u);
    EXPECT_TRUE(slips[0].Contains("data note"));
    EXPECT_TRUE(slips[1].Contains("Testmappe, which is not named"));
}

}  // namespace
