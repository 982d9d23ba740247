// Old projects with cost centres, written item by item.
#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <fstream>

#include "bookings/Books.h"
#include "classification/COrdner_Kostenstelle.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "util/Guards.h"

namespace {

class OldFile {
public:
    // 100 in "Halle", 20 in "Dusche" below it, 3 in "Sauna" below that; 4000 in "Platz", 50000 in "Bus" of a second
    // folder, 600000 in none.
    explicit OldFile(int version) {
        const COleDateTime day(2003, 5, 17);
        Put(1, version, NoNote, "Verein");
        if (version >= 6) Put(0, day, day);
        if (version >= 8) Put(0);
        if (version >= 6) Put("", 0);
        Put("", "", "", "", "", "", "", 0, "", "", "", "", "", "Kommentar", 7);
        if (version >= 7) Put(20);
        Put("");

        List(Plain, 1), Entry("COrdner_Buchungen", 1), List(Sorted, 6);
        int id = 0;
        for (auto [amount, centre] : {std::pair(100.0, "10 Halle"),
                                      {20.0, "11 Dusche"},
                                      {3.0, " Sauna"},
                                      {4000.0, "20"},
                                      {50000.0, "30 Bus"},
                                      {600000.0, ""}}) {
            Entry("CBuchung", 11);
            Put(++id, day, "Text", "1", amount, "4210", 0, "1200", 0, 0.0, "", 0, 0.0, "", 0, centre, 0, 0, "", "");
            List(Plain, 0);
        }
        List(Plain, 1), Entry("COrdner_Konten", 1), List(Plain, 2);
        Entry("CKonto", 1), Put("1200", "Bank"), List(Plain, 0);
        Entry("CKonto", 1), Put("4210", "Miete"), List(Plain, 0);
        List(Plain, 0);                    // reports
        if (version >= 9) List(Plain, 0);  // classifications
        List(Sorted, 0);                   // templates

        List(Plain, 2);
        Entry("COrdner_Kostenstelle", 3), List(Sorted, 2);
        Entry("CKostenstelle", 2, 500), Put("10", "Halle", "am Markt"), List(Sorted, 2);
        Entry("CKostenstelle", 2), Put("11", "Dusche", ""), List(Sorted, 1);
        Entry("CKostenstelle", 1), Put("", "Sauna", "");
        Entry("CKlassifizierungsverweis", 1), Put(1, "", 0, "20 Platz", 0);
        Entry("CKostenstelle", 1), Put("20", "Platz", "");
        List(Plain, 0), List(Plain, 0);
        Entry("COrdner_Kostenstelle", 1), List(Sorted, 1);
        Entry("CKostenstelle", 1), Put("30", "Bus", "");
    }
    const std::string& GetBytes() const { return m_archive.GetBytes(); }

private:
    static constexpr uint16_t NoNote = 0;
    enum Array { Plain, Sorted };
    template <class... Items>
    void Put(Items... items) {
        (m_archive << ... << std::conditional_t<std::is_pointer_v<Items>, CString, Items>(items));
    }
    void List(Array kind, size_t count) {
        m_archive.WriteClass(kind == Sorted ? "CPropertySort" : "CObArray", kind == Sorted);
        m_archive.WriteCount(count);
    }
    void Entry(const char* name, int version, int id = 0) {
        m_archive.WriteClass(name);
        Put(version);
        id ? CDataNote::Now(id, "").Store(m_archive) : Put(NoNote);
    }
    CArchive m_archive;
};

CString Show(const CTreeEntry& parent) {
    CString text;
    for (auto& list : parent.GetType().GetLists())
        for (auto& child : list.In(parent).GetAll()) text += "[" + child->GetCaption() + Show(*child) + "]";
    return text;
}

class Kostenstellen : public testing::Test {
protected:
    CString At(const CString& name) const { return m_folder.path().toStdString() + "/" + name; }
    void Open(const CString& name) {
        m_document = std::make_unique<CTreeDocument>();
        ASSERT_TRUE(m_document->ReadAsTemplate(At(name))) << m_user.Said.back();
    }
    void OpenOld(int version) {
        std::ofstream(At("alt.pek")) << OldFile(version).GetBytes();
        Open("alt.pek");
    }
    void SaveAndOpen(const CString& name) {
        ASSERT_TRUE(m_document->SaveCopy(At(name)));
        Open(name);
    }
    CProjekt& Projekt() { return m_document->GetRoot<CProjekt>(); }

    void ExpectConverted() {
        ASSERT_EQ(Projekt().Ordner_Klassifizierung.GetCount(), 1u);
        auto& folder = Projekt().Ordner_Klassifizierung[0];
        EXPECT_EQ(folder.Bezeichnung, "Kostenstelle");
        ASSERT_EQ(Show(folder), "[30 Bus][20 Platz][10 Halle[11 Dusche[Sauna]][Classification reference]]");
        EXPECT_EQ(folder.Klassifizierungen.Last()->Kommentar, "am Markt");
        EXPECT_FALSE(Show(Projekt()).Contains("cost centre"));

        auto& miete = *m_document->FindByName<CKonto>(Projekt(), "4210");
        for (auto [selected, sum] : {std::pair("10 Halle", 123),
                                     {"11 Dusche", 23},
                                     {"Sauna", 3},
                                     {"20 Platz", 4000},
                                     {"30 Bus", 50000},
                                     {"", 654123}}) {
            folder.Auswahl = selected, folder.Filtern = *selected;
            Projekt().UpdateFilter();
            EXPECT_EQ(Hauptbuch::Get(*m_document).GetSalden(miete).Bewegung.GetSaldo(), sum * 100) << selected;
        }
    }

    QTemporaryDir m_folder;
    ScriptedUser m_user;
    std::unique_ptr<CTreeDocument> m_document;
};

TEST_F(Kostenstellen, BecomeOneClassificationFolderThatFilters) {
    for (int version = 5; version <= 9; ++version) {
        SCOPED_TRACE(version);
        ASSERT_NO_FATAL_FAILURE(OpenOld(version));
        ExpectConverted();
        // The bookings know their classes before anything is saved.
        EXPECT_EQ(Projekt().Ordner_Buchungen[0].Buchungen[0].Klassifizierungen.at(0).ID, 500);
        for (auto name : {"neu.pek", "neu.xpek"}) {
            ASSERT_NO_FATAL_FAILURE(SaveAndOpen(name));
            ExpectConverted();
        }
    }
}

TEST_F(Kostenstellen, SurviveInAVersionThatIsKept) {
    const ScopedValue noUpdate(g_Session.g_bNoUpdate, true);
    for (int version = 5; version <= 9; ++version) {
        SCOPED_TRACE(version);
        ASSERT_NO_FATAL_FAILURE(OpenOld(version));
        // Saving a second time shows what the first time would double.
        for (int i = 0; i < 2; ++i) ASSERT_NO_FATAL_FAILURE(SaveAndOpen("wieder.pek"));
        EXPECT_EQ(Projekt().GetStoreVersion(), version);
        ExpectConverted();
        if (version < 9) {
            ASSERT_EQ(Projekt().Ordner_Kostenstelle.GetCount(), 2u);
            EXPECT_EQ(Show(Projekt().Ordner_Kostenstelle[0]),
                      "[10 Halle[11 Dusche[ Sauna]][Classification reference]][20 Platz]");
            EXPECT_EQ(Projekt().Ordner_Kostenstelle[1].GetStoreVersion(), 1);
            EXPECT_TRUE(m_document->GetNames(CKostenstelle::Type).empty());
        }
        ASSERT_NO_FATAL_FAILURE(SaveAndOpen("wieder.xpek"));
        ExpectConverted();
    }
}

TEST_F(Kostenstellen, ComeIntoAProjectInNoOtherWay) {
    Books books;
    const COrdner_Kostenstelle folder;
    EXPECT_FALSE(books.Projekt.OnCommand(Menu::Ordner_Kostenstelle));
    EXPECT_FALSE(PasteData(books.Projekt, *folder.CreateDataSource()));
    EXPECT_FALSE(CanDropEntry(books.Projekt, folder));
    std::ofstream(At("a.xpek"))
        << R"(<Root><Projekt><Ordner_Kostenstelle TypeOf="Ordner_Kostenstelle"/></Projekt></Root>)";
    EXPECT_FALSE(books.Document.ReadAsTemplate(At("a.xpek")));
}

TEST_F(Kostenstellen, AreMadeAndPastedByTheirMenus) {
    CTreeDocument document("Ordner_Kostenstelle");
    auto& folder = document.GetRoot<COrdner_Kostenstelle>();
    for (auto id : {"10", "9"}) {
        ASSERT_TRUE(folder.OnCommand(Cmd::NewKostenstelle));
        folder.Kostenstellen[0].ID = id;
    }
    auto& nine = folder.Kostenstellen[0];
    folder.Kostenstellen[1].OnCommand(Cmd::Copy);
    EXPECT_FALSE(folder.OnCommand(Cmd::Paste));
    for (int command : {int{Cmd::Paste}, 1562, int{Cmd::NewKostenstelle}}) EXPECT_TRUE(nine.OnCommand(command));
    folder.SortChildren();
    EXPECT_EQ(Show(folder), "[10 ][10 ][9 [ ][10 ]]");
}

}  // namespace
