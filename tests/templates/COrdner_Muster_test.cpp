#include "templates/COrdner_Muster.h"

#include "platform/CArchive.h"
#include "platform/Exceptions.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "templates/Musterprojekt.h"
#include "templates/Musterubersicht.h"
#include "tree/IsEnabled.h"
#include "tree/Paste.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"

namespace {

class Musterordner : public Musterprojekt {
protected:
    CString GetRows(const CTreeEntry* selected, const CString& search = {}) {
        CString text;
        for (auto& row : Musterubersicht::GetRows(Document, selected, search)) text += row.Text + "|";
        return text;
    }
};

}  // namespace

TEST(Mustersatz, OldFoldersAndBookmarks) {
    CArchive stored;
    stored << 2;
    stored.WriteNull();
    stored.WriteClass("CObArray", 0);
    stored.WriteCount(2);
    stored.WriteClass("CLesezeichen");
    stored << 1;
    stored.WriteNull();
    stored << CString("alt") << CString("2024\\Kasse") << 5;
    stored.WriteClass("CLesezeichen");
    stored << 2;
    stored.WriteNull();
    stored << CString("neu") << 0 << CString("Bank") << 5 << 1 << CString("1200") << 6;
    stored.WriteClass("CPropertySort");
    stored.WriteCount(0);

    COrdner_Muster folder;
    FromRecord(folder, stored.GetBytes());
    EXPECT_EQ(ToXml(folder, "Ordner_Muster"),
              "<Ordner_Muster TypeOf=\"Ordner_Muster\"><Lesezeichen TypeOf=\"Lesezeichen\">"
              "<Bezeichnung>alt</Bezeichnung><Buchungsgruppe>2024\\\\Kasse</Buchungsgruppe></Lesezeichen>"
              "<Lesezeichen TypeOf=\"Lesezeichen\" Konto_auswahlen=\"Y\"><Bezeichnung>neu</Bezeichnung>"
              "<Buchungsgruppe>Bank</Buchungsgruppe><Konto>1200</Konto></Lesezeichen></Ordner_Muster>");
}

TEST_F(Musterordner, NewAndPaste) {
    EXPECT_FALSE(IsEnabled(Projekt, Cmd::NewOrdner_Muster)) << "it has exactly one";
    for (int command : {Cmd::NewMuster, Cmd::TemplatesNewTemplate, Cmd::NewLesezeichen, Cmd::TemplatesNewBookmark})
        EXPECT_TRUE(IsEnabled(Ordner, command) && Ordner.OnCommand(command)) << command;
    ASSERT_EQ(std::pair(Ordner.Muster.GetCount(), Ordner.Lesezeichen.GetCount()), std::pair(size_t{2}, size_t{2}));

    auto& muster = Ordner.Muster[0];
    muster.OnCommand(Cmd::NewMuster);
    muster.OnCommand(Cmd::NewUmbuchung__prozentual_);
    CopyToClipboard(muster.AbhaengigeBuchungen[0]);
    muster.OnCommand(Cmd::Paste);
    CopyToClipboard(muster);
    auto copy = PasteData(muster, Clipboard::Current().Get());
    EXPECT_EQ(copy, &Ordner.Muster[1]);
    EXPECT_EQ(Ordner.Muster[1].AbhaengigeBuchungen.GetCount(), 2u);
    EXPECT_EQ(Ordner.Muster[1].Untermuster.GetCount(), 1u);

    Change(Kasse, [&] { Kasse.fixiert = true; });
    Kasse.OnCommand(Cmd::NewOrdner_Muster);
    CopyToClipboard(Ordner);
    Kasse.OnCommand(Cmd::Paste);
    EXPECT_TRUE(DropEntry(Kasse, Ordner, false));
    EXPECT_EQ(Kasse.Ordner_Muster.GetCount(), 3u);
}

TEST_F(Musterordner, ABookingsTemplateGoesIntoTheNearestFolder) {
    auto& booking = AddBuchung(AddGruppe(Kasse, "Mai"), {2024, 5, 1}, "1", "", "");
    booking.Buchungstext = "m";
    auto& own = *InsertNew<COrdner_Muster>(Kasse);
    AddMuster(own, "A"), AddMuster(own, "Z");
    booking.OnCommand(Cmd::BookingAsTemplate);
    EXPECT_EQ(own.Muster[1].Bezeichnung, "m");

    DeleteEntry(own), DeleteEntry(Ordner);
    booking.OnCommand(Cmd::BookingAsTemplate);
    EXPECT_EQ(User.Said, std::vector<CString>{"Please create a 'directory template' at first. "});
    EXPECT_TRUE(Projekt.Ordner_Muster.IsEmpty());
}

TEST_F(Musterordner, BookmarksLeadToTheirGroupAndAccount) {
    DeleteEntry(Ordner);
    auto& mai = AddGruppe(Kasse, "Mai");
    AddGruppe(GetBuchungen(), "Mai");
    InsertNew<COrdner_Muster>(mai);
    mai.OnCommand(Cmd::GroupAsBookmark);
    Konto("1210").OnCommand(Cmd::AccountAsBookmark);
    ASSERT_EQ(Projekt.Ordner_Muster.GetCount(), 1u);
    auto& bookmarks = Projekt.Ordner_Muster[0].Lesezeichen;
    ASSERT_EQ(bookmarks.GetCount(), 2u);
    auto &account = bookmarks[0], &group = bookmarks[1];
    EXPECT_EQ(GetSelected<CLesezeichen>(), &account);
    EXPECT_EQ(GetRows(nullptr), "-> 1210 Sparkonto|-> Mai|");

    Change(Kasse, [&] { Kasse.Bezeichnung = "Bar"; });
    EXPECT_EQ(group.Buchungsgruppe.GetText(), "Bar\\Mai");
    EXPECT_EQ(group.GetBuchungsgruppe(), &mai);
    auto jump = [&](CLesezeichen& bookmark) { return Selections.clear(), bookmark.Anspringen(), Selections; };
    using Captions = std::vector<CString>;
    group.Konto.Ref.SetText("1200");
    EXPECT_EQ(jump(group), Captions{"Mai"});
    group.KontoAuswaehlen = true;
    EXPECT_EQ(jump(group), Captions({"Mai", "1200 Bank"}));
    EXPECT_EQ(group.GetImage(), Img::Lesezeichen::Group);
    EXPECT_EQ(account.GetImage(), Img::Lesezeichen::Account);

    DeleteEntry(mai), DeleteEntry(Konto("1210"));
    EXPECT_EQ(jump(group), Captions{"1200 Bank"});
    EXPECT_EQ(group.GetImage(), Img::Lesezeichen::GroupMissing);
    EXPECT_EQ(account.GetImage(), Img::Lesezeichen::AccountMissing);
    EXPECT_EQ(CLesezeichen().GetImage(), Img::Lesezeichen::WithoutTarget);
    Refuses = true;
    EXPECT_EQ(jump(group), Captions());
}

TEST_F(Musterordner, RowsOfThePane) {
    auto& mai = AddGruppe(Kasse, "Mai");
    auto& booking = AddBuchung(mai, {2024, 5, 1}, "1", "", "");
    auto& own = *InsertNew<COrdner_Muster>(mai);
    AddMuster(AddMuster(Ordner, "Zinsen"), "Bürostuhl");
    AddMuster(Ordner, "büro");
    AddMuster(own, "Porto"), AddMuster(own, "Kaffee fürs BÜRO");
    AddMuster(*InsertNew<COrdner_Muster>(Projekt, {.Index = -1}), "Miete");
    InsertNew<CLesezeichen>(Ordner)->Bezeichnung = "Büro";
    InsertNew<CLesezeichen>(own)->Bezeichnung = "Bank";
    Change(Kasse, [&] { Kasse.auswerten = false; });

    EXPECT_EQ(GetRows(&Kasse), "-> Bank|-> Büro|büro|Zinsen|Kaffee fürs BÜRO|Miete|Porto|");
    EXPECT_EQ(GetRows(&booking), "-> Bank|-> Büro|Kaffee fürs BÜRO|Porto|büro|Miete|Zinsen|");
    EXPECT_EQ(GetRows(&booking, "Büro"), "Kaffee fürs BÜRO|büro|");
    EXPECT_EQ(GetRows(nullptr, "Büro"), "büro|Kaffee fürs BÜRO|");
}
