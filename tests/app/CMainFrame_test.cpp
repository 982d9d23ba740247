#include "app/CMainFrame.h"

#include <QDockWidget>
#include <QMenuBar>
#include <QMessageBox>
#include <QTemporaryDir>
#include <QTest>

#include "OwnSettings.h"
#include "accounts/COrdner_Konten.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/TypingGuard.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "tree/TestEntries.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/RecentFiles.h"

namespace {

class MainFrame : public testing::Test {
protected:
    MainFrame() { Restart(); }
    ~MainFrame() override {
        m_frame.reset();
        g_Options.ResetToDefaults();
    }

    void Restart() {
        m_frame.reset();
        m_frame = std::make_unique<CMainFrame>();
        m_frame->show();
        QApplication::processEvents();
    }
    ProjectWindow& AddProject(const CString& name) {
        auto document = std::make_unique<CTreeDocument>("Testprojekt");
        document->GetRoot<CTestprojekt>().Bezeichnung = name;
        return m_frame->AddProject(std::move(document));
    }
    QMenu* FindMenu(const QString& title) {
        for (QAction* action : m_frame->menuBar()->actions())
            if (action->text() == title) return action->menu();
        return nullptr;
    }

    QTemporaryDir m_folder;
    OwnSettings m_settings;
    ScriptedUser m_user;
    std::unique_ptr<CMainFrame> m_frame;
};

}  // namespace

TEST_F(MainFrame, CommandsAreGreyedUntilSomebodyKnowsThem) {
    const auto enabled = [&](int command) { return m_frame->GetCommandState(command).IsEnabled(); };
    EXPECT_FALSE(enabled(Cmd::Save));
    EXPECT_FALSE(enabled(2000));
    EXPECT_FALSE(enabled(1155));
    EXPECT_TRUE(enabled(Cmd::Exit));
    EXPECT_FALSE(m_frame->SendCommand(Cmd::Save));
    // The date of the first booking has no time of day, with which sums would pass it over.
    EXPECT_EQ(g_Session.g_Buchungsdatum, TruncatedToDay(GetNow()));

    AddProject("A");
    EXPECT_TRUE(enabled(Cmd::Save));
    EXPECT_FALSE(enabled(1155));
}

TEST_F(MainFrame, APaneIsShownAndHiddenByItsCommandAndComesBackAfterARestart) {
    ASSERT_FALSE(m_frame->GetCommandState(Cmd::ShowMeldungen).IsChecked());
    m_frame->SendCommand(Cmd::ShowMeldungen);
    EXPECT_TRUE(m_frame->GetCommandState(Cmd::ShowMeldungen).IsChecked());

    m_frame->close();
    Restart();
    EXPECT_TRUE(m_frame->GetCommandState(Cmd::ShowMeldungen).IsChecked());
    m_frame->SendCommand(6063);
    EXPECT_FALSE(m_frame->GetCommandState(Cmd::ShowMeldungen).IsChecked());

    m_frame->SendCommand(Cmd::ShowMeldungen);
    m_frame->SendCommand(Cmd::ShowMeldungen);
    EXPECT_FALSE(m_frame->GetCommandState(Cmd::ShowMeldungen).IsChecked());
}

TEST_F(MainFrame, KeysRunTheFirstCommandOfTheTable) {
    m_frame->ShowPane(Pane::Muster, false);
    QTest::keyClick(m_frame.get(), Qt::Key_F4);
    EXPECT_TRUE(m_frame->GetCommandState(Cmd::ShowMuster).IsChecked());
    QTest::keyClick(m_frame.get(), Qt::Key_F4, Qt::AltModifier);
    QTest::keyClick(m_frame.get(), Qt::Key_F6);
    EXPECT_TRUE(g_Session.g_bSubordinateBooking);
    QTest::keyClick(m_frame.get(), Qt::Key_F6);
    EXPECT_FALSE(g_Session.g_bSubordinateBooking);
}

TEST_F(MainFrame, KeysWorkWherePanesFloatButNotInOtherWindows) {
    m_frame->ShowPane(Pane::Muster, false);
    QTest::keyClick(new QWidget(m_frame.get(), Qt::Tool), Qt::Key_F4);
    EXPECT_FALSE(m_frame->GetCommandState(Cmd::ShowMuster).IsChecked());
    QWidget& contents = m_frame->GetPane(Pane::Meldungen);
    static_cast<QDockWidget*>(contents.parentWidget())->setFloating(true);
    QTest::keyClick(&contents, Qt::Key_F4);
    EXPECT_TRUE(m_frame->GetCommandState(Cmd::ShowMuster).IsChecked());
}

TEST_F(MainFrame, CtrlTabLeadsToTheNextProjectAndToNoPageOfAForm) {
    ProjectWindow &first = AddProject("A"), &second = AddProject("B");
    auto* pages = new QTabWidget;
    for (const auto& name : {QStringLiteral("1"), QStringLiteral("2")}) pages->addTab(new QLineEdit, name);
    second.addWidget(pages);
    pages->currentWidget()->setFocus();
    QTest::keyClick(pages->currentWidget(), Qt::Key_Tab, Qt::ControlModifier);
    EXPECT_EQ(m_frame->GetActiveProject(), &first);
    EXPECT_EQ(pages->currentIndex(), 0);
    // Once the first project is closed, the typing goes on in the field where it was.
    m_frame->CloseProject(first);
    EXPECT_EQ(m_frame->focusWidget(), pages->currentWidget());
}

TEST_F(MainFrame, TheTypingGoesOnBehindALookIntoAnotherProject) {
    ProjectWindow &first = AddProject("A"), &second = AddProject("B");
    AddProject("C");
    auto* edit = new QLineEdit;
    first.addWidget(edit);
    m_frame->BringToFront(first);
    edit->setFocus();
    m_frame->BringToFront(second);
    m_frame->GetPane(Pane::Muster).StartSearch({});
    m_frame->BringToFront(first);
    EXPECT_EQ(m_frame->focusWidget(), edit);
    // The second project comes to the front to ask whether it is to be saved.
    second.GetDocument().SetModifiedFlag();
    m_user.Answers = {UserInterface::Answer::No};
    EXPECT_TRUE(m_frame->CloseProject(second));
    EXPECT_EQ(m_frame->focusWidget(), edit);
}

TEST_F(MainFrame, CopyAndPasteInATextFieldBelongToIt) {
    ProjectWindow& project = AddProject("A");
    auto* edit = new QLineEdit(QStringLiteral("Miete"));
    project.addWidget(edit);
    edit->show();
    m_frame->activateWindow();
    edit->setFocus();
    ASSERT_TRUE(QTest::qWaitFor([&] { return edit->hasFocus(); }));
    EXPECT_FALSE(m_frame->GetCommandState(2001).IsEnabled());
    edit->selectAll();
    m_frame->SendCommand(2001);
    edit->end(false);
    m_frame->SendCommand(2003);
    EXPECT_EQ(edit->text(), QStringLiteral("MieteMiete"));
    edit->setSelection(0, 5);
    m_frame->SendCommand(Cmd::Delete);
    EXPECT_EQ(edit->text(), QStringLiteral("Miete"));
    // Ctrl and a letter run the letter's command also in a text field: here "Save", which asks for a name.
    QTest::keyClick(edit, Qt::Key_S, Qt::ControlModifier);
    EXPECT_EQ(m_user.Said.size(), 1u);
    EXPECT_EQ(edit->text(), QStringLiteral("Miete"));
}

TEST_F(MainFrame, TheSelectedEntryFollowsTheTab) {
    ProjectWindow& a = AddProject("A");
    ProjectWindow& b = AddProject("B");
    EXPECT_EQ(g_Session.ActiveDocument, &b.GetDocument());
    EXPECT_EQ(g_Session.SelectedEntry, &b.GetDocument().GetRootEntry());
    EXPECT_TRUE(m_frame->CloseProject(b));
    EXPECT_EQ(g_Session.ActiveDocument, &a.GetDocument());
    EXPECT_EQ(g_Session.SelectedEntry, &a.GetDocument().GetRootEntry());
    EXPECT_TRUE(m_frame->CloseProject(a));
    EXPECT_EQ(g_Session.ActiveDocument, nullptr);
    EXPECT_FALSE(g_Session.SelectedEntry);
}

TEST_F(MainFrame, ClosingAsksForUnsavedChangesAndCanBeCancelled) {
    AddProject("A").GetDocument().SetModifiedFlag();
    AddProject("B");
    m_user.Answers = {UserInterface::Answer::Cancel, UserInterface::Answer::No};
    EXPECT_FALSE(m_frame->close());
    EXPECT_TRUE(m_frame->isVisible());
    EXPECT_EQ(m_frame->GetProjects().size(), 2u);
    EXPECT_TRUE(m_frame->close());
    EXPECT_EQ(m_user.Said.size(), 2u);
}

TEST_F(MainFrame, TheNextStartOpensTheProjectInFront) {
    const CString folder = m_folder.path().toStdString() + "/";
    ProjectWindow &first = AddProject("A"), &second = AddProject("B");
    ASSERT_TRUE(first.GetDocument().OnSaveDocument(folder + "a.pek"));
    ASSERT_TRUE(second.GetDocument().OnSaveDocument(folder + "b.pek"));
    m_frame->BringToFront(first);
    EXPECT_TRUE(m_frame->close());
    EXPECT_EQ(GetRecentFiles().front(), folder + "a.pek");
}

TEST_F(MainFrame, ConvertingWritesXmlWhateverNameIsTyped) {
    using enum UserInterface::Answer;
    AddProject("A");
    const std::filesystem::path folder = m_folder.path().toStdString();
    for (auto name : {"a.pek", "a.xpek", "b.xpek"}) WriteFileSafely(folder / name, "old");
    const struct {
        const char* Typed;
        std::vector<UserInterface::Answer> Answers;
        const char *File, *Begins;
    } cases[] = {
        {"new.PEK", {}, "new.xpek", "<?xml"}, {"books 1.2024", {}, "books 1.2024.xpek", "<?xml"},
        {"b.xpek", {}, "b.xpek", "<?xml"},  // the file dialog has asked
        {"a.pek", {No}, "a.xpek", "old"},     {"a.pek", {Yes}, "a.xpek", "<?xml"},
    };
    for (const auto& [typed, answers, file, begins] : cases) {
        m_user.Files = {CString((folder / typed).native())};
        m_user.Answers = answers;
        m_frame->SendCommand(Cmd::ConvertToXml);
        EXPECT_TRUE(ReadWholeFile(folder / file).starts_with(begins)) << typed;
    }
    EXPECT_EQ(ReadWholeFile(folder / "a.pek"), "old");
}

TEST_F(MainFrame, MessagesStandNewestFirstUntilTheirEntryIsGone) {
    ProjectWindow& project = AddProject("A");
    CTreeEntry& root = project.GetDocument().GetRootEntry();
    EXPECT_FALSE(Panes::Current().AreMeldungenShown());
    m_frame->SendCommand(Cmd::ShowMeldungen);
    EXPECT_TRUE(Panes::Current().AreMeldungenShown());

    const auto shown = [&] {
        QApplication::processEvents();
        CString codes;
        for (auto& row : GetPaneList(Pane::Meldungen).GetRows()) codes += row.Cells[0].Text + " ";
        return codes;
    };
    Panes& panes = Panes::Current();
    for (const char* code : {"13", "14", "15"}) panes.AddMeldung(code, "No amount", &root);
    panes.AddMeldung("13", "No amount", nullptr);
    EXPECT_EQ(shown(), "13 15 14 13 ");
    panes.RemoveMeldung("13", &root);
    EXPECT_EQ(shown(), "13 15 14 ");
    panes.RemoveMeldung("13", nullptr);
    EXPECT_EQ(shown(), "15 14 ");
    panes.RemoveMeldung({}, &root);
    EXPECT_EQ(shown(), "");

    // A message with a longer code opens the error window too, together with what else has failed until then.
    panes.AddMeldung("Import", "No file", &root);
    panes.ShowError("No paper");
    EXPECT_TRUE(m_user.Said.empty());
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(m_user.Said, std::vector<CString>{"No file\r\nNo paper"});
    m_frame->CloseProject(project);
    EXPECT_EQ(shown(), "");
}

TEST_F(MainFrame, ARefreshLetsThePanesFollowTheSelectionOnce) {
    AddProject("A");
    bool& follow = g_Options.Informationsfenster_automatisch_aktualisieren;
    m_frame->SendCommand(6024);
    ASSERT_FALSE(follow);
    m_frame->SendCommand(6016);
    EXPECT_TRUE(Panes::Current().FollowSelection());
    EXPECT_FALSE(follow) << "its button does not light up";
    m_frame->close();
    EXPECT_EQ(m_settings.GetText("COptions", "Informationsfenster_automatisch_aktualisieren"), "N");
}

TEST_F(MainFrame, AllAccountsLeaveTheChart) {
    EXPECT_TRUE(m_frame->SendCommand(6043));
    ProjectWindow& window = m_frame->AddProject(std::make_unique<CTreeDocument>());
    COrdner_Konten* accounts = InsertNew<COrdner_Konten>(window.GetDocument().GetRootEntry());
    CKonto* bank = InsertNew<CKonto>(*accounts);
    CKonto* giro = InsertNew<CKonto>(*bank);
    bank->In_Grafik_anzeigen = giro->In_Grafik_anzeigen = true;
    m_frame->SendCommand(6043);
    EXPECT_FALSE(bank->In_Grafik_anzeigen || giro->In_Grafik_anzeigen);
}

TEST_F(MainFrame, PanesComeBackAfterAnotherProjectWasClosed) {
    ProjectWindow& window = m_frame->AddProject(std::make_unique<CTreeDocument>());
    InsertNew<CKonto>(*InsertNew<COrdner_Konten>(window.GetDocument().GetRootEntry()));
    ProjectWindow& other = AddProject("B");
    m_frame->findChild<QTabWidget*>()->setCurrentWidget(&window);
    m_frame->SendCommand(6040);
    const auto count = [&] { return GetPaneList(Pane::Ubersicht_Konten).GetRows().size(); };
    EXPECT_EQ(count(), 1u);
    EXPECT_TRUE(m_frame->CloseProject(other));
    EXPECT_EQ(count(), 0u);
    QTRY_COMPARE(count(), 1u);
}

TEST_F(MainFrame, WhatIsBeingTypedDoesNotAnswerTheQuestionOfAJob) {
    int answer = 0;
    g_Jobs.PostJob("jbAsk", 0, [&] {
        QMessageBox box(QMessageBox::Question, {}, {}, QMessageBox::Yes | QMessageBox::No);
        QTimer::singleShot(0, &box, [&] {
            for (auto key : {Qt::Key_Space, Qt::Key_Y, Qt::Key_Return}) QTest::keyClick(box.focusWidget(), key);
            QTest::keyClick(box.focusWidget(), Qt::Key_Y, Qt::AltModifier);
            QTest::qWait(TypingGuard::Rest + 200);
            ASSERT_TRUE(box.isVisible());
            QTest::keyClick(&box, Qt::Key_Escape);
        });
        answer = box.exec();
    });
    ASSERT_TRUE(QTest::qWaitFor([&] { return answer != 0; }));
    EXPECT_EQ(answer, QMessageBox::No);
}
