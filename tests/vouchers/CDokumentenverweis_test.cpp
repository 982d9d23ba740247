#include "vouchers/CDokumentenverweis.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "bookings/Books.h"
#include "bookings/Messages.h"
#include "platform/CArchive.h"
#include "platform/UserInterface.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Paths.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/CMarkierung.h"

namespace {

class Belege : public testing::Test, protected Books {
protected:
    Belege() {
        Group.Beleg_Unterverzeichnis = Root + "2024";
        for (const char* folder : {"2024/", "anders/"}) {
            CreateDirectoryPath(Root + folder);
            CFilename(Root + folder + "B_0001.jpg").WriteText(folder);
        }
    }

    QTemporaryDir Folder;
    const CString Root = FromRealPath(Folder.path().toStdString()) + "/";
    const CString Own = Root + "2024/B_0001.jpg", Namesake = Root + "anders/B_0001.jpg";
    ScriptedUser User;
    Messages Pane;
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung& Booking = AddBuchung(Group, {2024, 1, 31}, "100", {}, {});
};

}  // namespace

TEST_F(Belege, RecordsAndElements) {
    CDokumentenverweis reference;
    reference.Dokument = "a.pdf";
    reference.AddMarkierung().SetRect(50, 0, 10, -20);
    const std::string xml = ToXml(reference, "Dokumentenverweis");
    EXPECT_NE(xml.find(R"(<Markierung TypeOf="Markierung" x="50" x2="10" y2="-20"/>)"), xml.npos) << xml;

    CArchive record;
    reference.Markierungen[0].Bezeichnung = "Ust";
    reference.Markierungen[0].Serialize(record);
    const std::string bytes = record.TakeBytes();
    EXPECT_TRUE(bytes.starts_with(std::string("\1\0\0\0", 4)));
    EXPECT_TRUE(bytes.ends_with(std::string("\3Ust\x32\0\0\0\0\0\0\0\x0a\0\0\0\xec\xff\xff\xff", 20)));

    // Old records have no markings, and lose the folder of a file that exists.
    reference.Dokument = Own;
    for (int version : {1, 2, 3}) {
        reference.SetStoreVersion(version);
        CDokumentenverweis read;
        FromRecord(read, ToRecord(reference));
        EXPECT_EQ(read.Dokument, version < 3 ? CString("B_0001.jpg") : Own);
        EXPECT_EQ(read.Markierungen.GetCount(), version < 3 ? 0u : 1u);
    }
}

TEST_F(Belege, ANameWithAWildcardMeansNoOtherFile) {
    const CString missing = Root + "2024/B_000?.jpg";
    const ScopedValue<CString> shown(g_Session.g_strLastBeleg, missing);
    EXPECT_EQ(InsertNew<CBuchung>(Group)->Dokument, "");

    EXPECT_THROW(OpenBelegDocument(missing), CFileException);
    Booking.Dokument = missing;
    Booking.ShowDokumentInExplorer();
    EXPECT_TRUE(User.Opened.empty());

    // An old record keeps the folder of a file that does not exist.
    CDokumentenverweis old, read;
    old.Dokument = missing;
    old.SetStoreVersion(2);
    FromRecord(read, ToRecord(old));
    EXPECT_EQ(read.Dokument, missing);
}

TEST_F(Belege, TheNameIsStoredOnlyWhereItLeadsToThisVeryFile) {
    std::filesystem::create_directory_symlink(ToRealPath(Root + "2024"), ToRealPath(Root + "link"));
    const CString relative = FromRealPath(std::filesystem::relative(ToRealPath(Namesake)));
    for (auto& [path, stored] : std::vector<std::pair<CString, CString>>{{Own, "B_0001.jpg"},
                                                                         {Root + "link/B_0001.jpg", "B_0001.jpg"},
                                                                         {Namesake, Namesake},
                                                                         {relative, Namesake}}) {
        Change(Booking, [&] { Booking.Dokument.clear(); });
        Booking.AttachDokument(path);
        EXPECT_EQ(Booking.Dokument, stored);
        Booking.AlsDokumentenverweis(path);
        EXPECT_EQ(Booking.Dokumentenverweise.Last()->Dokument, stored);
        DeleteEntry(*Booking.Dokumentenverweise.Last());
    }

    // The namesake is in use, the group's own file is not. The number comes from the name, not from "2024".
    Group.Belegnummer_aus_Belegdateinamen_ubernehmen = true;
    User.Answers = {UserInterface::Answer::Yes};
    for (auto& [path, questions] : {std::pair(Own, 0u), std::pair(Namesake, 1u)}) {
        const ScopedValue<CString> shown(g_Session.g_strLastBeleg, path);
        auto made = std::make_unique<CBuchung>();
        made->Belegnummer = "77";
        auto& booking = *InsertChild(Group, std::move(made))->As<CBuchung>();
        EXPECT_EQ(booking.GetBelegpfad(), path);
        EXPECT_EQ(booking.Belegnummer, "1");
        EXPECT_EQ(User.Said.size(), questions);
    }
    Booking.UbernimmBeleg(FromRealPath("Mu\xCC\x88ller 42.pdf"));
    EXPECT_EQ(Booking.Belegnummer, "42") << "nor from the code of a letter";
}

TEST_F(Belege, ABookingHasItsOwnMarkingsOnItsOwnVoucher) {
    auto& below = AddBuchung(Booking, {2024, 1, 31}, "1", {}, {});
    for (CBuchung* booking : {&Booking, &below}) booking->AttachDokument(Own), booking->AddMarkierung();
    auto& newest = Booking.AddMarkierung();
    Booking.AlsDokumentenverweis(Own);
    auto& reference = Booking.Dokumentenverweise[0];
    reference.AddMarkierung();

    ASSERT_EQ(Booking.CollectKennzeichnungen(Own).size(), 2u);
    EXPECT_EQ(Booking.CollectKennzeichnungen(Own)[0], &newest);
    EXPECT_TRUE(Booking.CollectKennzeichnungen(Namesake).empty());
    EXPECT_EQ(reference.CollectKennzeichnungen(Namesake).size(), 1u);
    EXPECT_EQ(Booking.ReleaseKennzeichnungen(Own).size(), 3u);

    EXPECT_TRUE(CanDropEntry(Booking.Markierungen[1], newest));
    EXPECT_FALSE(CanDropEntry(below, newest));
    EXPECT_TRUE(DropEntry(Group, reference, true));
    EXPECT_EQ(Group.Dokumentenverweise[0].GetBelegpfad(), Own);
    EXPECT_EQ(Group.Dokumentenverweise[0].Markierungen.GetCount(), 1u);
}

TEST_F(Belege, ALockedBookingTakesNothing) {
    Booking.AlsDokumentenverweis(Own);
    auto& reference = Booking.Dokumentenverweise[0];
    auto& marking = reference.AddMarkierung();
    Change(Booking, [&] { Booking.angenommen = true; });
    EXPECT_FALSE(DropEntry(reference, marking, true));
    EXPECT_THROW(Booking.AttachDokument(Own), CChangeRefused);
    EXPECT_THROW(Booking.AddMarkierung(), CChangeRefused);
    EXPECT_THROW(reference.AddMarkierung(), CChangeRefused);
    EXPECT_THROW(Booking.AlsDokumentenverweis(Own), CChangeRefused);
    EXPECT_FALSE(DropEntry(Booking, reference, true));

    const ScopedValue<CString> shown(g_Session.g_strLastBeleg, Own);
    ASSERT_TRUE(DropEntry(Group, Booking, true));
    for (auto& booking : Group.Buchungen) EXPECT_EQ(booking.Dokument, "");
}

TEST_F(Belege, AReferenceWithoutFileIsReported) {
    auto& reference = *InsertNew<CDokumentenverweis>(Booking);
    reference.CheckEntry(), reference.CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "9");
    reference.Dokument = "a.pdf";
    reference.CheckEntry();
    EXPECT_EQ(Pane.GetCodes(), "");
    EXPECT_EQ(reference.GetCaption(), "a.pdf");
}
