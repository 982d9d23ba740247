#include "project/CProjekt.h"

#include <gtest/gtest.h>

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "classification/COrdner_Klassifizierung.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "project/Zaehler.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/IsEnabled.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Paths.h"

using namespace std::string_literals;

TEST(Projekt, DateBoundsInXml) {
    ManualClock clock{COleDateTime(2022, 3, 10, 12, 0, 0)};
    const struct {
        const char* Attribute;
        COleDateTime Read;
        const char* Written;
    } cases[] = {
        {R"(min__Datum="29.02.2024")", {2024, 2, 29}, R"(min__Datum="29.02.2024")"},
        {R"(min__Datum="2024-02-29")", {2024, 2, 29}, R"(min__Datum="29.02.2024")"},
        {R"(min__Datum="")", COleDateTime::Null(), R"(min__Datum="")"},
        {R"(min__Datum="bald")", {2022, 3, 10, 12}, R"(min__Datum="10.03.2022 12:00:00")"},
        {"", {2022, 3, 10, 12}, R"(min__Datum="10.03.2022 12:00:00")"},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.Attribute);
        CProjekt project;
        FromXml(project, "<Projekt " + CString(c.Attribute) + "/>");
        EXPECT_EQ(project.min__Datum, c.Read);
        EXPECT_TRUE(ToXml(project, "Projekt").Contains(c.Written)) << ToXml(project, "Projekt");
    }
    CProjekt project;
    project.min__Datum = COleDateTime::Invalid();
    EXPECT_TRUE(ToXml(project, "Projekt").Contains(R"(min__Datum="")"));
}

// Version 7, with a bookings folder of version 1.
TEST(Projekt, OldRecordIsRead) {
    const auto text = [](const std::string& value) { return std::string(1, static_cast<char>(value.size())) + value; };
    const std::string newYear = "\0\0\0\0\0\0\0\0\xA0\x0B\xE5\x40"s;  // 1.1.2018
    for (const std::string costCentre : {"", "Verein"}) {
        const std::string bytes = "\7\0\0\0\0\0"s + text("Kasse") + "\1\0\0\0"s + newYear + newYear + text(costCentre) +
                                  "\5\0\0\0"s + text("kurz") + text("lang") + text("") + text("24103") + text("Kiel") +
                                  text("") + text("") + "\3\0\0\0"s + text("") + text("") + text("") + text("") +
                                  text("DE123") +                                                               //
                                  text("Kommentar") + "\x11\0\0\0"s + "\x22\0\0\0"s + text("Belege") +          //
                                  "\xFF\xFF\0\0\x08\0CObArray\1\0"s + "\xFF\xFF\1\0\x11\0COrdner_Buchungen"s +  //
                                  "\1\0\0\0\0\0"s + "\xFF\xFF\1\0\x0D\0CPropertySort\0\0"s +                    //
                                  std::string(8, '\0');  // no accounts, reports, templates, cost centres
        CProjekt project;
        FromRecord(project, bytes);
        EXPECT_EQ(project.Bezeichnung, "Kasse");
        EXPECT_EQ(project.max__Datum, COleDateTime(2018, 1, 1));
        EXPECT_EQ(project.Ort, "Kiel");
        EXPECT_EQ(project.Umsatzsteuer_ID_Nummer, "DE123");
        EXPECT_EQ(project.nachste_Belegnummer, 0x11);
        EXPECT_EQ(project.Buchungs_ID, 0x22);
        EXPECT_EQ(project.Beleg_Unterverzeichnis, "Belege");
        EXPECT_EQ(project.Ordner_Buchungen.GetCount(), 1u);
        // The old record told only by the name of its cost centre that the project filters.
        EXPECT_EQ(project.Filtern_nach_Kostenstelle, !costCentre.empty());
        EXPECT_EQ(project.GetStoreVersion(), 15);
    }
}

TEST(Projekt, PropertiesAndPlaceholders) {
    CProjekt project;
    project.Name_kurz = "Verein";
    project.Bezeichnung = "Kasse [PLZ]";
    project.PLZ = "24103";
    project.min__Datum = COleDateTime(2024, 1, 1);
    project.max__Datum = COleDateTime::Invalid();
    EXPECT_EQ(project.GetProperty("Mandantenname"), "Verein");
    EXPECT_EQ(project.GetProperty("Key Name kurz"), "Verein");
    EXPECT_EQ(project.GetProperty("nächste Belegnummer"), "1");
    EXPECT_EQ(project.GetProperty("Kostenstelle"), "");
    EXPECT_FALSE(project.SetProperty("Mandantenname", "x"));
    EXPECT_TRUE(project.SetProperty("Umsatzsteuer ID Land", "DE"));
    EXPECT_EQ(
        project.ReplaceProjektPlatzhalter("[Bezeichnung], [min. Datum]-[max. Datum], [plz], [Umsatzsteuer ID Land]"),
        "Kasse 24103, 01.01.2024-??.??.????, [plz], DE");
    EXPECT_EQ(project.ReplaceProjektPlatzhalter("[Druckdatum]"), DateStr(GetNow()));
}

TEST(Projekt, CommandsForFolders) {
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    // One folder for bookings is enough; classification folders line up.
    EXPECT_TRUE(IsEnabled(project, 1119));
    project.OnCommand(1119);
    EXPECT_FALSE(IsEnabled(project, 1119));
    project.OnCommand(1119);
    EXPECT_EQ(project.Ordner_Buchungen.GetCount(), 1u);
    project.OnCommand(1698);
    auto first = project.Ordner_Klassifizierung.First();
    EXPECT_TRUE(IsEnabled(project, 1698));
    project.OnCommand(1698);
    EXPECT_EQ(project.Ordner_Klassifizierung.First(), first);
    for (int command : {2000, 2001, 2003})
        EXPECT_FALSE(project.OnCommand(command) || IsEnabled(project, command)) << command;

    auto& folder = *project.Ordner_Buchungen.First();
    EXPECT_FALSE(folder.OnCommand(1155)) << "bookings belong into groups";
    CCmdUI copy(2001);
    EXPECT_FALSE(folder.OnUpdateCommandUI(copy) || folder.OnCommand(2001)) << "pasted, it would double every balance";
    EXPECT_TRUE(folder.OnCommand(1244));
    EXPECT_EQ(folder.Buchungsgruppen.GetCount(), 1u);

    // A folder with an accepted booking can't be deleted.
    auto booking = InsertNew<CBuchung>(*folder.Buchungsgruppen.First());
    EXPECT_TRUE(folder.CanDelete());
    booking->angenommen = true;
    EXPECT_FALSE(folder.CanDelete());
}

TEST(Projekt, DocumentationMovesDatesIntoThisYear) {
    ManualClock clock{COleDateTime(2024, 6, 1)};
    ScriptedUser user;
    SetCommandLine({"/DOKUDATUM"});
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    project.OnCreated();
    auto booking = InsertNew<CBuchung>(*InsertNew<CBuchungsgruppe>(*project.Ordner_Buchungen.First()));
    booking->Datum = COleDateTime(2019, 11, 5);
    project.Datumsbereich = true;
    project.min__Datum = COleDateTime(2019, 10, 1);
    project.max__Datum = COleDateTime(2019, 12, 31);
    project.AfterOpening();
    SetCommandLine({});
    EXPECT_EQ(project.min__Datum, COleDateTime(2024, 10, 1));
    EXPECT_EQ(booking->Datum, COleDateTime(2024, 11, 5));
    EXPECT_TRUE(booking->IstImFilter);
    EXPECT_EQ(user.Said.size(), 1u);
}

TEST(Projekt, BookingsFromFilesGetNumbers) {
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    project.OnCreated();
    auto& folder = *project.Ordner_Buchungen.First();
    std::vector<CBuchung*> bookings;
    for (int id : {0, 9, 0, 0}) {
        auto booking = std::make_unique<CBuchung>();
        booking->ID = id;
        bookings.push_back(booking.get());
        folder.Buchungen.Attach(folder, folder.Buchungen.GetCount(), std::move(booking));
    }
    project.AfterReading();
    EXPECT_EQ(bookings[0]->ID, 13);
    EXPECT_EQ(bookings[1]->ID, 9);
    EXPECT_EQ(bookings[2]->ID, 12);
    EXPECT_EQ(bookings[3]->ID, 11);
    EXPECT_EQ(project.Buchungs_ID, 14);
}

TEST(Projekt, CountingGoesOnBesideTheHighestNumber) {
    constexpr int Highest = std::numeric_limits<int>::max();
    for (bool oneWithout : {false, true}) {
        auto root = std::make_unique<CProjekt>();
        root->OnCreated();
        auto& project = *root;
        auto& folder = *project.Ordner_Buchungen.First();
        for (int id : {Highest, Highest - 1, 7, oneWithout ? 0 : 9}) {
            auto booking = std::make_unique<CBuchung>();
            booking->ID = id;
            booking->Datum = {2024, 1, id > 9 ? 1 : 2};
            booking->SetDataNote(CDataNote::Now(id, "Buchung"));
            folder.Buchungen.Attach(folder, folder.Buchungen.GetCount(), std::move(booking));
        }
        CTreeDocument document;
        document.SetRootEntry(std::move(root));
        project.AfterReading();
        EXPECT_EQ(folder.Buchungen[0].ID, Highest);
        EXPECT_EQ(document.FindEntryById(Highest), &folder.Buchungen[0]);
        EXPECT_EQ(folder.Buchungen[3].ID, 9);
        EXPECT_LT(folder.Buchungen[0].GetSortKey(), folder.Buchungen[2].GetSortKey()) << "the day decides";

        for (int id : {10, 11}) {
            auto added = InsertNew<CBuchung>(folder);
            EXPECT_EQ(added->ID, id);
            EXPECT_GT(added->GetId(), 7);
        }
        project.nachste_Belegnummer = Highest;
        EXPECT_EQ(Ask<CttNextBuchungsnummer>(folder).Belegnummer, Highest);
    }
}

TEST(Projekt, ItsDatesAndThoseOfGroupsHaveATabInThePlainText) {
    CProjekt project;
    project.Datumsbereich = true, project.min__Datum = {2024, 1, 1}, project.max__Datum = {2024, 12, 31};
    CBuchungsgruppe group;
    group.fixiert = true, group.fixiert_am = {2025, 1, 2};
    auto text = [](CTreeEntry& entry) {
        return CString(*entry.CreateDataSource()->GetData(COleDataObject::PlainText));
    };
    EXPECT_TRUE(text(project).Contains("ja\r\nmin. Datum:\t01.01.2024\r\nmax. Datum:\t31.12.2024\r\nName kurz"));
    EXPECT_TRUE(text(group).ends_with("fixiert: ja\r\nfixiert am:\t02.01.2025\r\n"));
    project.Datumsbereich = false;
    EXPECT_TRUE(text(project).Contains("Datumsbereich: nein\r\nName kurz"));
}

TEST(Projekt, HandsOutNumbers) {
    CTreeDocument document;
    auto& project = document.GetRoot<CProjekt>();
    project.OnCreated();
    auto& group = *InsertNew<CBuchungsgruppe>(*project.Ordner_Buchungen.First());
    auto add = [&] { return InsertNew<CBuchung>(group); };

    auto first = add(), second = add(), third = add();
    EXPECT_EQ(first->ID, 1);
    EXPECT_EQ(third->ID, 3);
    auto copy = static_cast<CBuchung*>(InsertChild(group, second->CloneForPaste(), {Insertion::Copy}));
    EXPECT_EQ(copy->ID, 4);
    // The number that was given out last is used again, others aren't.
    DeleteEntry(*second);
    DeleteEntry(*copy);
    EXPECT_EQ(add()->ID, 4);

    auto imported = std::make_unique<CBuchung>();
    imported->ID = 20;
    InsertChild(group, std::move(imported));
    EXPECT_EQ(add()->ID, 21);

    // The first voucher is number 2.
    EXPECT_EQ(Ask<CttCurrentBuchungsnummer>(*first).Belegnummer, 1);
    EXPECT_EQ(Ask<CttNextBuchungsnummer>(*first).Belegnummer, 2);
    EXPECT_EQ(Ask<CttCurrentBuchungsnummer>(*first).Belegnummer, 2);
}

TEST(NeuesProjekt, TakesOverWhatTheSpecificationHolds) {
    ScriptedUser user;
    for (const CString extension : {".pek", ".xpek"}) {
        const CString file = GetProgramDirectory() + "Vorgabe für Tests" + extension;
        {
            CTreeDocument document;
            auto& project = document.GetRoot<CProjekt>();
            project.OnCreated();
            InsertNew<CKonto>(*InsertNew<COrdner_Konten>(project));
            auto group = InsertNew<CBuchungsgruppe>(*project.Ordner_Buchungen.First());
            InsertNew<CBuchung>(*group);
            InsertNew<CBuchung>(*InsertNew<CBuchungsgruppe>(*group));
            ASSERT_TRUE(document.OnSaveDocument(file));
            document.OnCloseDocument();
        }
        auto titles = CNeues_Projekt::GetVorgaben();
        EXPECT_EQ(titles[0], "Start with a empty project");
        EXPECT_TRUE(std::find(titles.begin(), titles.end(), "Vorgabe für Tests") != titles.end());

        CNeues_Projekt choice;
        EXPECT_EQ(choice.Vorgabe, "Example");
        choice.Vorgabe = "Vorgabe für Tests";
        CTreeDocument document;
        EXPECT_TRUE(choice.Create(document));
        std::filesystem::remove(ToRealPath(file));

        EXPECT_EQ(document.GetTitle(), "Vorgabe für Tests 1");
        EXPECT_TRUE(document.IsModified());
        EXPECT_TRUE(document.GetPathName().empty());
        auto& project = document.GetRoot<CProjekt>();
        EXPECT_EQ(project.Ordner_Konten.First()->Konten.GetCount(), 1u);
        EXPECT_EQ(project.Buchungs_ID, 1);
        ASSERT_EQ(project.Ordner_Buchungen.GetCount(), 1u);
        auto group = project.Ordner_Buchungen.First()->Buchungsgruppen.First();
        EXPECT_TRUE(group->Buchungen.IsEmpty() && group->Buchungsgruppen.First()->Buchungen.IsEmpty());
    }
    EXPECT_TRUE(user.Said.empty());

    CNeues_Projekt missing;
    missing.Vorgabe = "gibt es nicht";
    CTreeDocument document;
    EXPECT_FALSE(missing.Create(document));
    EXPECT_EQ(user.Said.size(), 1u);
}

TEST(NeuesProjekt, EmptyHasAFolderForBookings) {
    for (const CString choice : {"", "Start with a empty project"}) {
        CNeues_Projekt empty;
        empty.Vorgabe = choice;
        CTreeDocument document;
        EXPECT_TRUE(empty.Create(document));
        auto& project = document.GetRoot<CProjekt>();
        EXPECT_EQ(project.Ordner_Buchungen.GetCount(), 1u);
        EXPECT_TRUE(project.Ordner_Konten.IsEmpty());
    }
}
