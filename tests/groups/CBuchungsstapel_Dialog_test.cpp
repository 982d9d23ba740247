#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QTemporaryDir>

#include "Beispielprojekt.h"
#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeFormView.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Buchungsstapel.h"
#include "resources/dialogs/Ordner_Buchungsstapel.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "util/CommandLine.h"
#include "util/Guards.h"

namespace {

class BatchesInTheFrame : public testing::TestWithParam<const char*> {
protected:
    ProjectWindow& Window() { return *m_frame.GetActiveProject(); }
    CProjekt& Project() { return Window().GetDocument().GetRoot<CProjekt>(); }
    CBuchungsgruppe& Group() { return Project().Ordner_Buchungen[0].Buchungsgruppen[0]; }
    ControlSheet& Sheet() { return Window().GetForm().GetSheet(); }
    void Select(CTreeEntry& entry) { ASSERT_TRUE(Window().GetTree().SelectEntry(entry)); }
    void StartBatch() {
        Select(Project().Ordner_Buchungsstapel[0]);
        Sheet().Get<QAbstractButton>(Dlg::Ordner_Buchungsstapel::NewBatch)->click();
    }
    void ExpectLock(CBuchung& booking, bool locked) {
        Select(booking);
        Window().GetTree().setFocus();
        EXPECT_EQ(booking.GetImage() == Img::Buchung::Locked, locked);
        EXPECT_EQ(Sheet().GetEdit(Dlg::Buchung::Belegnummer)->isReadOnly(), locked);
        EXPECT_EQ(m_frame.GetCommandState(Cmd::Delete).IsEnabled(), !locked);
        EXPECT_EQ(Sheet().GetText(Dlg::Buchung::Buchungsstapel), locked ? "0" : "1");
    }

    QTemporaryDir m_folder;
    const CString m_path = m_folder.path().toStdString() + "/books." + GetParam();
    OwnSettings m_settings;
    ScriptedUser m_user;
    CMainFrame m_frame;
};

}  // namespace

TEST_P(BatchesInTheFrame, ANewOneWaitsForFaultyBookingsAndThenLocksThem) {
    {
        Beispielprojekt books;
        books.AddBuchung(*InsertNew<CBuchungsgruppe>(books.GetBuchungen()), {2024, 4, 1}, "350", "4210", "");
        ASSERT_TRUE(books.Document.SaveCopy(m_path));
    }
    ASSERT_TRUE(m_frame.OpenDocumentFile(m_path));
    ASSERT_TRUE(m_frame.SendCommand(Cmd::ProjectNewBatchFolder));
    auto& faulty = Group().Buchungen[0];
    StartBatch();
    EXPECT_EQ(m_user.Said, std::vector<CString>{"1 bookings with errors. At first these must be corrected."});
    ASSERT_EQ(Window().GetSelectedEntry(), &faulty);

    Sheet().SetTextNotify(Dlg::Buchung::Habenkonto, "1200");
    m_user.Answers = {UserInterface::Answer::Yes};
    StartBatch();
    EXPECT_TRUE(Window().GetSelectedEntry()->IsA<CBuchungsstapel>());
    EXPECT_EQ(Sheet().GetText(Dlg::Buchungsstapel::ID), "1");
    ExpectLock(faulty, true);

    Select(Group());
    ASSERT_TRUE(m_frame.SendCommand(Menu::Buchung));
    Sheet().SetTextNotify(Dlg::Buchung::Datum, "02.04.2024");
    ExpectLock(*Window().GetSelectedEntry()->As<CBuchung>(), false);

    m_frame.SendCommand(Cmd::Save);
    m_frame.SendCommand(Cmd::CloseProject);
    ASSERT_TRUE(m_frame.OpenDocumentFile(m_path));
    ASSERT_EQ(Group().Buchungen.GetCount(), 2u);
    ExpectLock(Group().Buchungen[0], false);
    ExpectLock(Group().Buchungen[1], true);
    EXPECT_EQ(m_user.Said.size(), 2u);
}
INSTANTIATE_TEST_SUITE_P(BothFormats, BatchesInTheFrame, testing::Values("pek", "xpek"));

TEST(Stapelformular, ClosedAndItsDateNeedTheSwitch) {
    using namespace Dlg::Buchungsstapel;
    ManualClock clock{COleDateTime(2024, 4, 2, 15, 30, 0)};
    CBuchungsstapel batch;
    batch.geschlossen = true, batch.geschlossen_am = {2024, 3, 1};
    auto form = CTreeFormView::Create(batch);
    EXPECT_FALSE(form->GetSheet().Get(geschlossen)->isEnabled());
    EXPECT_TRUE(form->GetSheet().GetEdit(geschlossen_am)->isReadOnly());

    SetCommandLine({"/STAPELVERWALTUNG"});
    const CScopeGuard reset([] { SetCommandLine({}); });
    form = CTreeFormView::Create(batch);
    auto& sheet = form->GetSheet();
    auto box = sheet.Get<QAbstractButton>(geschlossen);
    sheet.SetTextNotify(geschlossen_am, "05.03.2024");
    box->click();
    EXPECT_TRUE(!batch.geschlossen && batch.geschlossen_am == COleDateTime(2024, 3, 1));
    EXPECT_TRUE(sheet.GetEdit(geschlossen_am)->isReadOnly());
    EXPECT_EQ(sheet.GetText(geschlossen_am), "");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(batch.geschlossen_am, COleDateTime(2024, 3, 1));

    box->click();
    EXPECT_TRUE(batch.geschlossen && batch.geschlossen_am == COleDateTime(2024, 4, 2));
    EXPECT_EQ(sheet.GetText(geschlossen_am), "02.04.2024");
    EXPECT_FALSE(sheet.GetEdit(geschlossen_am)->isReadOnly());
    sheet.SetTextNotify(geschlossen_am, "31.03.2024");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(batch.geschlossen_am, COleDateTime(2024, 3, 31));
}
