// The list of vouchers and the scanner in the real frame. The scanner is SANE's test device.
#include "panes/CBelege.h"

#include <QImageReader>
#include <QTemporaryDir>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "bookings/Books.h"
#include "controls/AnswerDialog.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/SetupDialog.h"
#include "platform/Clock.h"
#include "platform/Settings.h"
#include "resources/dialogs/Options.h"
#include "resources/dialogs/Scannen.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "vouchers/CDokumentenverweis.h"

namespace fs = std::filesystem;

namespace {

class Belege : public testing::Test, protected Books {
protected:
    Belege() {
        fs::create_directory(Folder);
        Group.Beleg_Unterverzeichnis = FromRealPath(Folder);
        WriteFileSafely(m_root / "dll.conf", "test\n");
        WriteFileSafely(m_root / "test.conf", "resolution 100\n");
        qputenv("SANE_CONFIG_DIR", m_root.c_str());
        Frame.show();
        Frame.AddProject(std::move(Owned));
        Frame.ShowPane(Pane::Dokumentenansicht), Frame.ShowPane(Pane::Belege);
    }
    ~Belege() override { g_Session.g_strLastBeleg.clear(); }

    void Wait() { LetTimePass(m_clock); }
    void Select(CTreeEntry& entry) { Frame.GetActiveProject()->GetTree().SelectEntry(entry), Wait(); }
    CString GetRows() {
        Wait();
        CString rows;
        for (auto& row : GetPaneList(Pane::Belege).GetRows()) rows += row.Cells[1].Text + "=" + row.Cells[0].Text + " ";
        return rows;
    }
    CBuchung& GetSelected() { return *g_Session.SelectedEntry->As<CBuchung>(); }
    void Scan(std::vector<std::pair<int, const char*>> choices) {
        // The dialog opens only after the search for scanners.
        QTimer poll;
        QObject::connect(&poll, &QTimer::timeout, [&] {
            auto dialog = dynamic_cast<SetupDialog*>(QApplication::activeModalWidget());
            if (!dialog) return;
            if (dialog->windowTitle() == u"Select scanner") return Press(*dialog, QStringLiteral("OK"));
            poll.stop();
            for (auto [id, text] : choices)
                Q_EMIT dialog->findChild<ControlSheet*>()->Get<QComboBox>(id)->textActivated(QString::fromUtf8(text));
            Press(*dialog, QStringLiteral("Scan")), Press(*dialog, QStringLiteral("Close"));
        });
        poll.start(10);
        Frame.SendCommand(Cmd::Scan);
    }
    QImage Read(const char* name) { return QImage(QString::fromStdString(Folder / name)); }

private:
    const QTemporaryDir m_temporary;
    const fs::path m_root = m_temporary.path().toStdString();
    OwnSettings m_settings;
    ManualClock m_clock;

protected:
    const fs::path Folder = m_root / "Belege";
    ScriptedUser User;
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CMainFrame Frame;
};

TEST_F(Belege, TheCountsFollowBookingsReferencesAndFolders) {
    for (auto name : {"a.jpg", "b.PDF", "c.txt", "Preview_c.pdf", ".directory"}) WriteFileSafely(Folder / name, "");
    const ScopedValue byName(g_Options.Belegfenster_sofort_sortiert_anzeigen, false);
    auto& other = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    auto &here = AddBuchung(Group, {2022, 1, 3}, "1", {}, {}), &there = AddBuchung(other, {2022, 1, 2}, "2", {}, {});
    auto set = [](CFotoObjekt& object, const CString& name) { ChangeEntry(object, [&] { object.Dokument = name; }); };
    set(here, "A.JPG"), set(there, "a.jpg");
    Select(Group);
    EXPECT_EQ(GetRows(), "a.jpg=1 b.PDF=0 ");
    set(*InsertNew<CDokumentenverweis>(there), FromRealPath(Folder / "x/../b.pdf"));
    EXPECT_EQ(GetRows(), "a.jpg=1 b.PDF=1 ");
    ChangeEntry(other, [&] { other.Beleg_Unterverzeichnis = FromRealPath(Folder) + "/"; });
    EXPECT_EQ(GetRows(), "a.jpg=2 b.PDF=1 ");
    set(here, "b.pdf");
    EXPECT_EQ(GetRows(), "a.jpg=1 b.PDF=2 ");
    WriteFileSafely(Folder / "d.tif", "");
    DeleteEntry(other);
    EXPECT_EQ(GetRows(), "a.jpg=0 b.PDF=1 ") << "a change does not read the folder";
    Frame.SendCommand(Cmd::Refresh);
    EXPECT_EQ(GetRows(), "a.jpg=0 b.PDF=1 d.tif=0 ");

    Frame.SendCommand(Cmd::NextVoucher), Frame.SendCommand(Cmd::NextVoucher);
    EXPECT_EQ(g_Session.SelectedEntry.get(), &here);
    Frame.SendCommand(Cmd::PreviousVoucher), Frame.SendCommand(Cmd::PreviousVoucher), Wait();
    EXPECT_EQ(GetFileName(g_Session.g_strLastBeleg), "a.jpg");
}

TEST_F(Belege, WithUsedOnesHiddenOneFileAfterTheOtherIsBooked) {
    const ScopedValue hidden(g_Options.Belege_mit_Buchung_ausblenden, true);
    const ScopedValue oldestFirst(g_Options.Absteigend_sortieren, false);
    const auto now = fs::file_time_type::clock::now();
    const char* byAge[] = {"c.jpg", "a.jpg", "d.jpg", "b.jpg"};
    for (int i = 0; i < 4; ++i)
        WriteFileSafely(Folder / byAge[i], ""), fs::last_write_time(Folder / byAge[i], now + std::chrono::hours(i));
    Select(Group);
    for (int i = 0; i < 4; ++i) {
        Frame.SendCommand(Cmd::NextVoucher);
        if (i % 2) Wait();
        Select(Group);
        Frame.SendCommand(Cmd::NewBuchung);
        EXPECT_EQ(GetSelected().Dokument, byAge[i]);
    }
    EXPECT_EQ(GetRows(), "");
    EXPECT_EQ(User.Said, std::vector<CString>());
}

TEST_F(Belege, TheListFollowsTheOptions) {
    const ScopedValue restore(g_Options, g_Options);
    const auto now = fs::file_time_type::clock::now();
    for (int age = 0; auto name : {"b.jpg", "a.png", "c.jpg"})
        WriteFileSafely(Folder / name, ""), fs::last_write_time(Folder / name, now - std::chrono::hours(++age));
    Select(Group);
    EXPECT_EQ(GetRows(), "b.jpg=0 c.jpg=0 ");
    Select(GetBuchungen());
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        sheet.SetTextNotify(Dlg::Options::Mogliche_Dateierweiterungen_der_Belege, ".jpg .png");
        sheet.Get<QAbstractButton>(Dlg::Options::Absteigend_sortieren)->click();
        Press(dialog, QStringLiteral("OK"));
    });
    Frame.SendCommand(Cmd::Options);
    EXPECT_EQ(GetRows(), "c.jpg=0 a.png=0 b.jpg=0 ");
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        sheet.Get<QAbstractButton>(Dlg::Options::Belegfenster_sofort_sortiert_anzeigen)->click();
        Press(dialog, QStringLiteral("OK"));
    });
    Frame.SendCommand(Cmd::Options);
    EXPECT_EQ(GetRows(), "a.png=0 b.jpg=0 c.jpg=0 ");
}

TEST_F(Belege, EachSheetBecomesTheNextFileOfTheGroup) {
    using namespace Dlg::Scannen;
    Select(GetBuchungen());
    Scan({});
    ASSERT_EQ(User.Said.size(), 1u) << "no group";
    Select(*InsertNew<CBuchungsgruppe>(GetBuchungen()));
    Scan({});
    ASSERT_EQ(User.Said.size(), 2u);
    EXPECT_TRUE(User.Said[1].Contains("no voucher folder")) << User.Said[1];

    Select(Group);
    Scan({});
    EXPECT_EQ(Read("B_0001.jpg").size(), QSize(314, 393));
    EXPECT_EQ(GetRows(), "B_0001.jpg=0 ");
    Frame.SendCommand(Cmd::NewBuchung);
    EXPECT_EQ(GetRows(), "B_0001.jpg=1 ");

    // The scanner of the last time has another name by now.
    Settings::User().Set("Scanner", "Device", CString("none:libusb:001:004"));
    Scan({{Modus, "Color"}, {Tiefe, "16"}, {Aufloesung, "75"}});
    EXPECT_EQ(Settings::User().GetText("Scanner", "Device"), "test:0");
    EXPECT_EQ(Read("B_0002.jpg").width(), 236);
    Scan({{Quelle, "Automatic Document Feeder"}, {Modus, "Gray"}, {Tiefe, "1"}});
    EXPECT_EQ(GetFileNames(FromRealPath(Folder)).size(), 12u);
    EXPECT_EQ(Read("B_0012.tif").depth(), 1);
    EXPECT_EQ(Read("B_0012.tif").pixelColor(5, 5), QColor(Qt::black));
    EXPECT_EQ(User.Said.size(), 2u);
}

}  // namespace
