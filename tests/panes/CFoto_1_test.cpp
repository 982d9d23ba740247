// The viewer in the real frame: what it shows when, and what the mouse does on a picture.
#include "panes/CFoto_1.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QAbstractButton>
#include <QLabel>
#include <QTemporaryDir>
#include <QTest>
#include <QToolBar>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "bookings/Books.h"
#include "controls/CTreeFormView.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Dokumentenverweis.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Paths.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/CBitmapDisplay_Window.h"
#include "vouchers/CDokumentenverweis.h"

namespace {

using enum Qt::MouseButton;

// Pages of one grey pixel each: 10, 20, 30.
std::string MakeTiff() {
    std::string bytes("II*\0\x08\0\0\0", 8);
    auto put = [&](size_t value, int size) {
        for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> 8 * i);
    };
    for (size_t page = 1; page <= 3; ++page) {
        const size_t pixel = bytes.size() + 2 + 6 * 12 + 4;
        put(6, 2);
        for (auto [tag, value] :
             {std::pair<size_t, size_t>(256, 1), {257, 1}, {258, 8}, {262, 1}, {273, pixel}, {279, 1}})
            put(tag, 2), put(4, 2), put(1, 4), put(value, 4);
        put(page < 3 ? pixel + 2 : 0, 4), put(10 * page, 2);
    }
    return bytes;
}

class Viewer : public testing::Test, protected Books {
protected:
    Viewer() {
        Group.Beleg_Unterverzeichnis = Root;
        A.Dokument = GetFileName(Paint("a.png", {400, 300})), B.Dokument = GetFileName(Paint("b.png", {300, 900}));
        Frame.show();
        Frame.AddProject(std::move(Owned));
        Frame.ShowPane(Pane::Dokumentenansicht);
        Display.setFixedSize(400, 300);
        QApplication::processEvents();
    }
    ~Viewer() override { g_Session.g_strLastBeleg.clear(); }

    // White, with its upper left quarter red.
    CString Paint(const CString& name, QSize size, const char* format = "png") {
        QImage image(size, QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter(&image).fillRect(QRect({}, size / 2), Qt::red);
        image.save(QString::fromStdString(ToRealPath(Root + name)), format);
        return Root + name;
    }
    // Advances the clock of the jobs, and the timer of the display with it.
    void Wait(int milliseconds) {
        for (QApplication::processEvents(); milliseconds > 0; milliseconds -= 10) {
            m_clock.Advance(10);
            g_Jobs.ProcessDueJobs();
            if (Timer().isActive()) QMetaObject::invokeMethod(&Timer(), "timeout");
        }
        QApplication::processEvents();
    }
    void Select(CTreeEntry& entry, int wait = 600) {
        ASSERT_TRUE(Frame.GetActiveProject()->GetTree().SelectEntry(entry));
        Wait(wait);
    }
    void Click(int control) { Frame.GetActiveProject()->GetForm().GetSheet().Get<QAbstractButton>(control)->click(); }
    void Mouse(QEvent::Type type, Qt::MouseButton button, QPointF point, Qt::KeyboardModifiers keys = {}) {
        m_buttons ^= button;
        QMouseEvent event(type, point, Display.mapToGlobal(point), button, m_buttons, keys);
        QApplication::sendEvent(&Display, &event);
    }
    void Press(Qt::MouseButton button, QPointF point, Qt::KeyboardModifiers keys = {}) {
        Mouse(QEvent::MouseButtonPress, button, point, keys);
    }
    void Move(QPointF point) { Mouse(QEvent::MouseMove, NoButton, point); }
    void Release(Qt::MouseButton button) { Mouse(QEvent::MouseButtonRelease, button, {}); }
    void Mark(QPointF from, QPointF to) {
        Press(LeftButton, from, Qt::ControlModifier), Move((from + to) / 2), Move(to), Release(LeftButton);
    }
    QTimer& Timer() { return *Display.findChild<QTimer*>(); }
    double Zoom() { return (Display.ImageToWindow({1, 0}) - Display.ImageToWindow({})).x(); }
    QColor At(int x, int y) { return Display.grab().toImage().pixelColor(x, y); }
    QAction& Button(int index) {
        auto actions = Pane.findChild<QToolBar*>()->actions();
        actions.removeIf([](QAction* action) { return action->isSeparator(); });
        return *actions[index];
    }

private:
    QTemporaryDir m_folder;
    OwnSettings m_settings;
    ManualClock m_clock;
    Qt::MouseButtons m_buttons;

protected:
    const CString Root = FromRealPath(m_folder.path().toStdString()) + "/";
    ScriptedUser User;
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung &A = AddBuchung(Group, {2022, 1, 3}, "1", {}, {}), &B = AddBuchung(Group, {2022, 1, 2}, "2", {}, {}),
             &Without = AddBuchung(Group, {2022, 1, 1}, "3", {}, {});
    CMainFrame Frame;
    CFoto_1& Pane = static_cast<CFoto_1&>(Frame.GetPane(Pane::Dokumentenansicht));
    CBitmapDisplay& Display = *Pane.findChild<CBitmapDisplay*>();
};

}  // namespace

TEST_F(Viewer, FollowsTheSelection) {
    Select(B);
    EXPECT_EQ(g_Session.g_strLastBeleg, Root + "b.png");
    EXPECT_NEAR(Zoom(), 400 / 300.0, 1e-9) << "at full width";

    // A voucher that waits to be shown is dropped with the selection. For a booking without a voucher, the last one
    // stays, and a note in the pane says that it is another booking's.
    auto& note = *Pane.findChild<QLabel*>(QString(), Qt::FindDirectChildrenOnly);
    EXPECT_FALSE(note.isVisible());
    Select(A, 100);
    Select(Without);
    EXPECT_EQ(GetShownBeleg(), Root + "b.png");
    EXPECT_TRUE(note.isVisible());
    for (const char* voucher : {"b.png", ""}) {
        Change(Without, [&] { Without.Dokument = voucher; });
        Pane.Renew();
        EXPECT_EQ(note.isVisible(), !*voucher);
    }

    Select(A, 100), Select(Group);
    EXPECT_EQ(GetShownBeleg(), Root + "b.png");

    // Nor does a waiting voucher replace the one that the user has asked for since.
    Select(A, 100);
    ShowBelegDocument(Paint("c.png", {300, 900}));
    Wait(1000);
    EXPECT_EQ(GetShownBeleg(), Root + "c.png");
    EXPECT_NEAR(Zoom(), 300 / 900.0, 1e-9) << "as a whole";

    Frame.ShowPane(Pane::Dokumentenansicht, false);
    Select(B);
    EXPECT_FALSE(Frame.IsPaneShown(Pane::Dokumentenansicht));
    EXPECT_EQ(g_Session.g_strLastBeleg, Root + "c.png");
    Frame.SendCommand(Cmd::ShowDokumentenansicht);
    Wait(600);
    EXPECT_EQ(GetShownBeleg(), Root + "b.png");
    EXPECT_EQ(At(100, 100), Qt::red);
}

TEST_F(Viewer, ComesWithWhatIsBeingTyped) {
    Select(B);
    Frame.ShowPane(Pane::Dokumentenansicht, false);
    Select(Without);
    Frame.GetActiveProject()->GetForm().GetSheet().SetTextNotify(Dlg::Buchung::Dokument, "a.png");
    Click(Dlg::Buchung::TakeVoucher);
    Wait(1000);
    EXPECT_EQ(GetShownBeleg(), Root + "a.png");
    EXPECT_EQ(Without.Dokument, "") << "looking changes nothing";
}

TEST_F(Viewer, TellsAndLosesTheVoucherOfAnotherProject) {
    Select(A);
    Books other;
    CBuchung& booking = other.AddBuchung(*InsertNew<CBuchungsgruppe>(other.GetBuchungen()), {2022, 1, 1}, "1", {}, {});
    EXPECT_EQ(booking.Dokument, "") << "the question was not answered with yes";
    other.Change(booking, [&] { booking.Dokument = "  "; });
    EXPECT_EQ(booking.GetImage(), Without.GetImage()) << "blanks are no voucher";
    Select(B);
    ProjectWindow& first = *Frame.GetActiveProject();
    ProjectWindow& second = Frame.AddProject(std::move(other.Owned));
    Select(booking);
    EXPECT_EQ(GetShownBeleg(), Root + "b.png");
    EXPECT_TRUE(Pane.findChild<QLabel*>(QString(), Qt::FindDirectChildrenOnly)->isVisible());

    for (ProjectWindow* project : {&first, &second}) {
        project->GetDocument().SetModifiedFlag(false);
        ASSERT_TRUE(Frame.CloseProject(*project));
        EXPECT_EQ(GetShownBeleg() + g_Session.g_strLastBeleg, "");
        ShowBelegDocument(Root + "b.png");
    }
}

TEST_F(Viewer, NoLeavesThePlaceholderWhichIsNobodysVoucher) {
    Select(A);
    User.Answers = {UserInterface::Answer::No};
    ASSERT_TRUE(Frame.SendCommand(Cmd::InsertNextBooking));
    Wait(1000);
    auto& made = *g_Session.SelectedEntry->As<CBuchung>();
    EXPECT_EQ(GetShownBeleg() + g_Session.g_strLastBeleg, "");
    EXPECT_GT(At(380, 200).lightness(), 230) << "the placeholder is there";
    Mark({10, 10}, {50, 50});
    Click(Dlg::Buchung::TakeVoucher);
    EXPECT_EQ(made.Dokument, "");
    EXPECT_TRUE(made.Markierungen.IsEmpty());
}

TEST_F(Viewer, FormsAndCommandsTakeAndOpenVouchers) {
    Select(Without);
    EXPECT_FALSE(Frame.SendCommand(Cmd::OpenVoucher));
    CreateDirectoryPath(Root + "anders");
    const CString namesake = Paint("anders/a.png", {10, 10});
    User.Files = {namesake};
    Click(Dlg::Buchung::ChooseVoucher);
    EXPECT_EQ(GetShownBeleg(), namesake);
    Frame.SendCommand(Cmd::OpenVoucher);
    EXPECT_EQ(User.Opened, std::vector{namesake});

    ShowBelegDocument(Root + "b.png");
    Click(Dlg::Buchung::TakeVoucher);
    EXPECT_EQ(Without.Dokument, "b.png");

    auto& below = AddBuchung(A, {2022, 1, 3}, "1", {}, {});
    EXPECT_EQ(below.Dokument, "") << "the question was not answered with yes";
    Select(below);
    Frame.SendCommand(Cmd::VoucherAsReference);
    ASSERT_EQ(below.Dokumentenverweise.GetCount(), 1u);
    EXPECT_TRUE(A.Dokumentenverweise.IsEmpty());
    auto& reference = below.Dokumentenverweise[0];
    Select(reference);
    EXPECT_TRUE(Frame.SendCommand(Cmd::OpenVoucher));
    EXPECT_EQ(User.Opened.size(), 1u) << "it stops at the reference, which has no file";

    ShowBelegDocument(Root + "fehlt %1.pdf");
    Click(Dlg::Dokumentenverweis::TakeVoucher);
    EXPECT_EQ(reference.Dokument, "fehlt %1.pdf");
    Frame.SendCommand(Cmd::OpenVoucher);
    EXPECT_EQ(User.Said.back(), "The document does not exist:\n" + Root + "fehlt %1.pdf");
    EXPECT_THROW(OpenBelegDocument(Root + "?.png"), CFileException) << "b.png is another file";

    ChangeEntry(below, [&] { below.angenommen = true; });
    Select(below), Select(reference);
    ShowBelegDocument(Root + "b.png");
    Click(Dlg::Dokumentenverweis::TakeVoucher);
    EXPECT_EQ(reference.Dokument, "fehlt %1.pdf") << "a locked booking gets no other voucher this way";
}

TEST_F(Viewer, PagesTurnsAndFormats) {
    WriteFileSafely(ToRealPath(Root + "drei.TIF"), MakeTiff());
    ShowBelegDocument(Root + "drei.TIF");
    EXPECT_FALSE(Button(1).isEnabled());
    for (int grey : {10, 20, 30, 30}) {
        EXPECT_EQ(At(100, 100).red(), grey);
        Button(0).trigger();
    }
    EXPECT_TRUE(!Button(0).isEnabled() && Button(1).isEnabled());
    ShowBelegDocument(Root + "drei.TIF");
    EXPECT_EQ(At(100, 100).red(), 10);

    // Where the red quarter is after each of the five buttons, one after the other.
    ShowBelegDocument(Paint("bitmap.jpg", {300, 300}, "bmp"));
    int button = 4;
    for (QPoint red : {QPoint(50, 250), {50, 50}, {250, 250}, {50, 250}, {50, 50}}) {
        Button(button++).trigger();
        EXPECT_EQ(At(red.x(), red.y()), Qt::red) << button;
        EXPECT_EQ(At(300 - red.x(), red.y()), Qt::white) << button;
    }

    // Another file under the same name.
    CFilename(Root + "bitmap.jpg").WriteText("no picture");
    std::filesystem::last_write_time(ToRealPath(Root + "bitmap.jpg"), {});
    ShowBelegDocument(Root + "bitmap.jpg");
    EXPECT_EQ(At(50, 50), QColor(164, 164, 164));
    ShowBelegDocument(Paint("scan.tiff", {10, 10}));
    EXPECT_FALSE(Display.isVisible());
    mkfifo(ToRealPath(Root + "pipe.png").c_str(), 0600);
    ShowBelegDocument(Root + "pipe.png");
    EXPECT_FALSE(Display.isVisible());
}

TEST_F(Viewer, FineLinesOfABlackAndWhiteScanBecomeGrey) {
    QImage scan(4960, 7016, QImage::Format_Mono);
    scan.setColorTable({qRgb(255, 255, 255), qRgb(0, 0, 0)});
    std::fill_n(scan.bits(), scan.sizeInBytes(), 0xAA);
    ASSERT_TRUE(scan.save(QString::fromStdString(Root + "a4.tif")));
    ShowBelegDocument(Root + "a4.tif");
    EXPECT_NEAR(Display.WindowToImage({0, 300}).y(), 1057, 0.01);
    Press(LeftButton, {50, 50}), Wait(2000), Release(LeftButton);
    for (int x = 0; x < 400; x += 20) EXPECT_NEAR(At(x, 100).red(), 128, 40);
}

TEST_F(Viewer, Gestures) {
    ShowBelegDocument(Root + "b.png");
    const double whole = Zoom();
    Press(LeftButton, {50, 60}), Wait(250), Release(LeftButton);
    EXPECT_EQ(Zoom(), whole);
    Press(RightButton, {}), Release(RightButton);
    EXPECT_NEAR(Zoom(), 4 * whole, 1e-9);
    QTest::keyClick(&Display, Qt::Key_Space);
    EXPECT_EQ(Zoom(), whole);

    const QPointF pressed = Display.WindowToImage({50, 60});
    for (auto [button, limit] : {std::pair(LeftButton, 32.0), std::pair(RightButton, whole / 8)}) {
        const double before = Zoom();
        Press(button, {50, 60}), Wait(600);
        EXPECT_EQ(Zoom() > before, button == LeftButton);
        Wait(6000), Release(button);
        EXPECT_NEAR(Zoom(), limit, 1e-9);
        EXPECT_LT((Display.ImageToWindow(pressed) - QPointF(50, 60)).manhattanLength(), 0.01);
    }
    Press(LeftButton, {}), Wait(600), Press(RightButton, {}), Release(RightButton), Release(LeftButton);
    EXPECT_EQ(Display.ImageToWindow({7, 9}), QPointF(7, 9));

    Press(LeftButton, {50, 60}), Move({53, 58}), Move({55, 40}), Wait(600), Release(LeftButton);
    EXPECT_EQ(Display.ImageToWindow({}), QPointF(40, -160));
    for (int top : {-40, 0}) {
        QWheelEvent wheel({}, {}, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(&Display, &wheel);
        EXPECT_EQ(Display.ImageToWindow({}).y(), top);
    }
}

TEST_F(Viewer, AMarkingOnALargePictureIsSavedAndFoundAgain) {
    Select(Without);
    ShowBelegDocument(Paint("gross.bmp", {4000, 3000}, "bmp"), &Without);
    Mark({300, 150}, {100, 75});
    ASSERT_EQ(Without.Markierungen.GetCount(), 1u);
    auto& drawn = Without.Markierungen[0];
    EXPECT_EQ(QRect(drawn.x, drawn.y, drawn.x2, drawn.y2), QRect(1310, 655, 436, 327)) << "of 1747 by 1310";
    EXPECT_EQ(Without.Dokument, "gross.bmp");
    EXPECT_EQ(g_Session.SelectedEntry, &Without);

    for (const char* name : {"p.pek", "p.xpek"}) {
        ASSERT_TRUE(Document.SaveCopy(Root + name) && Frame.OpenDocumentFile(Root + name));
        HideBelegDocument();
        ForEach<CMarkierung>(g_Session.ActiveDocument->GetRootEntry(), [&](auto& m) { Select(*m.GetParent()); });
        EXPECT_EQ(At(250, 149), Qt::white);
        Move({200, 100});
        EXPECT_EQ(At(250, 149), Qt::green) << name;
        Move({350, 100});
        Wait(3600);
        EXPECT_EQ(Display.ImageToWindow({436, 327}), QPointF());
        EXPECT_NEAR(Display.ImageToWindow({1310, 655}).x(), 400, 0.01);
    }
}

TEST_F(Viewer, AMarkingTurnsWithItsPicture) {
    Select(A);
    Display.RotateRight();
    Mark({160, 10}, {290, 100});
    ASSERT_EQ(A.Markierungen.GetCount(), 1u);
    auto& drawn = A.Markierungen[0];
    EXPECT_EQ((std::array{drawn.x, drawn.y, drawn.x2, drawn.y2}), (std::array{10, 140, 100, 10})) << "as in the file";
    auto isShownAt = [&](QPoint corner, QPoint inside) {
        Move(inside);
        EXPECT_EQ(Display.GetCurrentMarking(), &drawn);
        EXPECT_EQ(At(corner.x(), inside.y()), Qt::green);
        EXPECT_EQ(At(inside.x(), corner.y()), Qt::green);
    };
    isShownAt({160, 10}, {200, 50});
    Display.Mirror();
    isShownAt({10, 10}, {50, 50});
    Display.Mirror(), Display.RotateLeft();
    isShownAt({10, 10}, {50, 50});
    Display.RotateRight();
    Select(B), Select(A);
    isShownAt({10, 10}, {50, 50});
}

TEST_F(Viewer, NoMarkingWithoutAnEntryThatTakesIt) {
    Select(A);
    Mark({10, 10}, {50, 50});
    Move({20, 20});
    ShowBelegDocument(Root + "a.png");
    Mark({100, 100}, {200, 200});
    Change(A, [&] { A.angenommen = true; });
    ShowBelegDocument(Root + "a.png", &A);
    Mark({100, 100}, {200, 200});
    Frame.SendCommand(Cmd::VoucherAsReference);
    ASSERT_EQ(A.Markierungen.GetCount(), 1u);
    EXPECT_EQ(A.Markierungen[0].x2, 50);
    EXPECT_EQ(User.Said,
              std::vector<CString>(2, "The booking is locked: it takes no receipt, marker or document reference."));

    // The picture is still that of the booking before.
    Select(B, 100);
    Mark({100, 100}, {200, 200});
    EXPECT_EQ(B.Dokument, "b.png");

    // The user looks on to another voucher.
    Select(B);
    ShowBelegDocument(Root + "a.png", &B);
    Mark({100, 100}, {200, 200});
    EXPECT_EQ(B.Dokument, "b.png");
    EXPECT_TRUE(B.Markierungen.IsEmpty());
}

TEST_F(Viewer, TheTourWaitsForTheMouseAndOutlivesItsEntries) {
    Select(A);
    Mark({10, 10}, {50, 40}), Mark({200, 200}, {300, 250});
    Move({390, 10});
    for (auto& marking : A.Markierungen) {
        Wait(2900);
        EXPECT_EQ(Zoom(), 1);
        Wait(10000);
        EXPECT_EQ(Display.GetCurrentMarking(), &marking);
        EXPECT_NEAR(Zoom(), 400.0 / (marking.x2 - marking.x), 1e-9);
        EXPECT_FALSE(Timer().isActive());
        Move({390, 10}), Wait(250);
    }
    Wait(10000);
    EXPECT_EQ(Zoom(), 1) << "behind the last one it is over";

    Move({390, 10}), Wait(100);
    ASSERT_TRUE(Timer().isActive());
    Frame.ShowPane(Pane::Dokumentenansicht, false), Wait(100);
    EXPECT_FALSE(Timer().isActive());
    Frame.ShowPane(Pane::Dokumentenansicht), Wait(3200);
    ASSERT_GT(Zoom(), 1);
    DeleteEntry(A), Wait(1000);
    EXPECT_EQ(Zoom(), 1);

    Select(B);
    Mark({10, 10}, {50, 40}), Move({390, 10}), Wait(3200);
    ASSERT_NE(Display.GetCurrentMarking(), nullptr);
    Document.SetModifiedFlag(false);
    ASSERT_TRUE(Frame.CloseProject(*Frame.GetActiveProject()));
    Wait(5000), Mark({10, 10}, {50, 40});
    EXPECT_EQ(Display.GetCurrentMarking(), nullptr);
}
