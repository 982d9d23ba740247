// The classification reference, and with it what holds for every kind that has no list of its own.
#include "classification/CKlassifizierungsverweis.h"

#include <gtest/gtest.h>

#include "bookings/Books.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/Paste.h"
#include "tree/ToXml.h"

using namespace std::string_literals;

namespace {

class Klassifizierungsverweis : public testing::Test {
protected:
    Klassifizierungsverweis() {
        auto project = std::make_unique<CProjekt>();
        FromXml(*project, R"(<Projekt>
            <Ordner_Konten>
                <Konto TypeOf="Klassifizierungsverweis" filtern="Y">
                    <Ordner_Klassifizierung>Directory Ort</Ordner_Klassifizierung>
                    <Klassifizierung>1 Ulm</Klassifizierung>
                </Konto>
                <Konto><ID>2</ID></Konto>
                <Konto><ID>1</ID><Konto TypeOf="Klassifizierungsverweis"/></Konto>
            </Ordner_Konten>
            <Ordner_Buchungen TypeOf="Klassifizierungsverweis"/>
            <Ordner_Klassifizierung TypeOf="Klassifizierungsverweis"/>
            <Ordner_Klassifizierung>
                <Bezeichnung>Ort</Bezeichnung>
                <Klassifizierung><ID>1</ID><Bezeichnung>Ulm</Bezeichnung></Klassifizierung>
            </Ordner_Klassifizierung>
        </Projekt>)");
        Document.SetRootEntry(std::move(project));
    }
    CProjekt& Projekt() { return Document.GetRoot<CProjekt>(); }
    COrdner_Konten& Konten() { return Projekt().Ordner_Konten[0]; }
    CKlassifizierungsverweis& Verweis() { return *Konten().Konten.GetAll().back()->As<CKlassifizierungsverweis>(); }
    // Accounts by their numbers, references as "*".
    static CString Show(const ChildArray& list) {
        CString text;
        for (auto& entry : list.GetAll()) {
            auto konto = entry->As<CKonto>();
            text += !konto ? "*" : konto->ID + (konto->Konten.GetAll().empty() ? "" : "(" + Show(konto->Konten) + ")");
        }
        return text;
    }

    ScriptedUser User;
    CTreeDocument Document;
};

TEST_F(Klassifizierungsverweis, StaysBehindTheEntriesOfItsList) {
    auto& list = Konten().Konten;
    EXPECT_EQ(Show(list), "21(*)*");
    EXPECT_EQ(std::distance(list.begin(), list.end()), 2);
    EXPECT_EQ(list.Last()->ID, "1");
    EXPECT_TRUE(list[1].Konten.IsEmpty());
    EXPECT_EQ(list[1].Konten.First(), nullptr);
    EXPECT_EQ(Document.FindEntryById(Verweis().GetId()), &Verweis());

    Konten().SortChildren();
    EXPECT_EQ(Show(list), "1(*)2*");
    InsertNew<CKonto>(Konten(), {.Index = -1})->ID = "3";
    InsertNew<CKonto>(Konten())->ID = "4";
    EXPECT_EQ(Show(list), "41(*)23*");
    MoveEntry(list[0], Konten(), *list[0].GetParentList(), -1);
    EXPECT_EQ(Show(list), "1(*)234*");
    DeleteEntries(std::array<CTreeEntry*, 3>{&list[1], &Verweis(), &list[3]});
    EXPECT_EQ(Show(list), "1(*)3");
    EXPECT_EQ(list.GetCount(), 2u);
    DeleteEntry(*list[0].Konten.GetAll()[0]);
    EXPECT_EQ(Show(list), "13");
    EXPECT_EQ(list[0].Konten.GetCount(), 0u);

    // The reference does not count as the one bookings folder that a project may have, and its name clashes with no
    // other.
    Projekt().OnCommand(Menu::Ordner_Buchungen);
    EXPECT_EQ(Projekt().Ordner_Buchungen.GetCount(), 1u);
    auto& folder = Projekt().Ordner_Klassifizierung[0];
    PasteData(folder, *folder.CreateDataSource());
    EXPECT_EQ(Projekt().Ordner_Klassifizierung.Last()->Bezeichnung, "Ort(1)");
}

TEST_F(Klassifizierungsverweis, IsPastedOnlyWithItsParent) {
    auto& list = Konten().Konten;
    const auto data = *Verweis().CreateDataSource();
    for (auto target : std::array<CTreeEntry*, 4>{&Projekt(), &Konten(), &list[0], &Verweis()}) {
        EXPECT_FALSE(PasteData(*target, data));
        EXPECT_FALSE(DropEntry(*target, Verweis(), false));
    }
    EXPECT_FALSE(DropEntry(Verweis(), list[0], false));
    EXPECT_EQ(Show(list), "21(*)*");

    auto copy = PasteData(list[0], *list[1].CreateDataSource(), true);
    ASSERT_TRUE(copy);
    EXPECT_EQ(Show(copy->As<CKonto>()->Konten), "*");
}

TEST_F(Klassifizierungsverweis, IsRefusedWhereItWouldNotBeSaved) {
    CKonto konto;
    EXPECT_THROW(FromXml(konto, R"(<Konto><Bericht_Vorschau TypeOf="Klassifizierungsverweis"/></Konto>)"),
                 CArchiveException);
}

TEST_F(Klassifizierungsverweis, FollowsRenames) {
    auto& folder = Projekt().Ordner_Klassifizierung[0];
    auto& ulm = folder.Klassifizierungen[0];
    ChangeEntry(ulm, [&] { ulm.ID = "2"; });
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Stadt"; });
    EXPECT_EQ(Verweis().Ordner.Get(Verweis()), &folder);
    auto getText = [&] { return *Verweis().CreateDataSource()->GetData(COleDataObject::PlainText); };
    EXPECT_EQ(getText(), "filtern: ja\r\nOrdner Klassifizierung:\tDirectory Stadt\r\nKlassifizierung:\t2 Ulm\r\n");
    Verweis().filtern = false;
    EXPECT_EQ(getText(), "filtern: nein\r\n");
}

TEST_F(Klassifizierungsverweis, HasThisRecord) {
    const std::string bytes = "\1\0\0\0"s + "\0\0"s + "\1\0\0\0"s + "\3Ort" + "\7\0\0\0"s + "\3Ulm" + "\x08\0\0\0"s;
    CArchive in(bytes), out;
    CKlassifizierungsverweis read;
    read.Serialize(in);
    EXPECT_TRUE(read.filtern);
    EXPECT_EQ(read.Ordner.GetText() + read.Klassifizierung.GetText(), "OrtUlm");
    read.Serialize(out);
    EXPECT_EQ(out.GetBytes(), bytes);
}

}  // namespace
