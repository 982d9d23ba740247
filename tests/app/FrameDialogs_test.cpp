// The options, the list of open projects and the help menu, in the real frame.
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTextBlock>
#include <QTreeWidget>
#include <set>

#include "Beispielprojekt.h"
#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/FrameCommands.h"
#include "app/HelpWindow.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "controls/AnswerDialog.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "output/CBericht_Vorschau.h"
#include "platform/LanguageModule.h"
#include "resources/dialogs/Bericht_Vorschau.h"
#include "resources/dialogs/Options.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/strings/forms.h"
#include "util/Files.h"
#include "util/Options.h"

using namespace Qt::StringLiterals;

namespace {

namespace Id = Dlg::Options;

class FrameDialogs : public testing::Test, protected Beispielprojekt {
protected:
    FrameDialogs() { Frame.show(); }
    ~FrameDialogs() override { g_Options.ResetToDefaults(); }
    void Edit(std::function<void(ControlSheet&)> act, const QString& button = u"OK"_s) {
        InNextDialog([&](QDialog& dialog, ControlSheet& sheet) {
            act(sheet), Press(dialog, button);
            EXPECT_FALSE(dialog.isVisible());
            dialog.close();
        });
        Frame.SendCommand(Cmd::Options);
        QApplication::processEvents();
    }
    static void Click(ControlSheet& sheet, int id) { sheet.Get<QAbstractButton>(id)->click(); }
    ProjectWindow& AddEmptyProject() { return Frame.AddProject(std::make_unique<CTreeDocument>()); }

    const QTemporaryDir Temporary;
    const CString Folder = Temporary.path().toStdString() + "/";
    OwnSettings Stored;
    ScriptedUser User;
    CMainFrame Frame;
    ProjectWindow& Window = Frame.AddProject(std::move(Owned));
};

TEST_F(FrameDialogs, EveryOptionButTheLanguageIsEditedAndStoredOnlyByOk) {
    std::set<CString> fields;
    const auto changeAll = [&](ControlSheet& sheet) {
        for (const ControlSpec& spec : sheet.GetSpecs()) {
            if (spec.Field.empty()) continue;
            fields.insert(spec.Field);
            if (spec.Kind == "check")
                Click(sheet, spec.Id);
            else if (auto choice = sheet.Get<QComboBox>(spec.Id))
                choice->setCurrentIndex(2);
            else
                sheet.SetTextNotify(spec.Id, "7");
        }
    };
    Edit(changeAll, u"Cancel"_s);
    EXPECT_TRUE(g_Options == COptions());

    Edit(changeAll);
    EXPECT_EQ(fields.size(), 36u);
    COptions stored;
    stored.Load();
    EXPECT_TRUE(stored == g_Options);
    for (const CString& field : fields)
        std::visit([&](auto member) { EXPECT_TRUE(stored.*member != COptions().*member) << field; },
                   COptions::Find(field));
}

TEST_F(FrameDialogs, NumbersAndFoldersOfTheOptions) {
    g_Options.linker_Rand_fur_die_Bereichsangabe = 1.255;
    User.Files = {"/books"};
    InNextDialog([&](QDialog& dialog, ControlSheet& sheet) {
        EXPECT_EQ(sheet.GetText(Id::Verzogerungszeit).size(), 3u);
        sheet.SetTextNotify(Id::linker_Rand_cm, "1,25 cm");
        sheet.SetTextNotify(Id::Verzogerungszeit, "");
        Click(sheet, Id::ChooseVerzeichnis_Projekte);
        sheet.SetTextNotify(Id::Schriftgrose_Tabellenbereich, "");
        Press(dialog, u"OK"_s);
        EXPECT_TRUE(dialog.isVisible() && g_Options.linker_Rand_cm == 2);
        EXPECT_EQ(User.Said.back(), LoadStr(Str::WholeNumberWanted));
        EXPECT_EQ(dialog.focusWidget(), sheet.Get(Id::Schriftgrose_Tabellenbereich));
        EXPECT_EQ(sheet.GetPage(), 4);
        sheet.SetTextNotify(Id::Schriftgrose_Tabellenbereich, "9");
        Press(dialog, u"OK"_s);
    });
    Frame.SendCommand(Cmd::Options);
    EXPECT_EQ(g_Options.linker_Rand_cm, 1.25);
    EXPECT_EQ(g_Options.linker_Rand_fur_die_Bereichsangabe, 1.255) << "not touched, so not rounded";
    EXPECT_EQ(g_Options.Verzogerungszeit, 0);
    EXPECT_EQ(g_Options.Verzeichnis_Projekte, "/books");
}

TEST_F(FrameDialogs, TreesPreviewsAndMessagesShowNewOptionsAtOnce) {
    auto& booking = Book({2024, 5, 1}, "5", "4210", "1200");
    Change(booking, [&] { booking.Buchungstext = "Hallenmiete"; });
    ProjectWindow& other = AddEmptyProject();
    Frame.BringToFront(Window);
    Frame.SendCommand(Cmd::ShowMeldungen);
    CTreeEntry* journal = nullptr;
    for (auto& list : Konto("4210").GetType().GetLists())
        for (auto& child : list.In(Konto("4210")).GetAll())
            if (child->IsA<CBericht_Vorschau>()) journal = &*child;
    ASSERT_TRUE(journal && Window.GetTree().SelectEntry(*journal));
    const auto report = [&] { return Window.GetForm().GetSheet().GetText(Dlg::Bericht_Vorschau::Lines); };
    const auto& messages = GetPaneList(Pane::Meldungen);
    ASSERT_TRUE(report().Contains("Hallenmiete") && messages.GetRows().empty());
    Document.SetModifiedFlag(false);

    Edit([](ControlSheet& sheet) {
        sheet.SetTextNotify(Id::Anzahl_Zeichen_des_Buchungstextes_beim_Ausdrucken, "6");
        sheet.SetTextNotify(Id::Schriftgrose_Projektbaum, "14");
        sheet.SetTextNotify(Id::Wahrung, "CHF");
        Click(sheet, Id::feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum);
        Click(sheet, Id::ist_Datei_vom_Dokument_vorhanden);
    });
    EXPECT_TRUE(report().Contains("Halle…") && !report().Contains("Hallenmiete"));
    EXPECT_FALSE(messages.GetRows().empty());
    for (ProjectWindow* project : {&Window, &other}) {
        const QFontMetrics letters = project->GetTree().fontMetrics();
        EXPECT_NEAR(letters.height(), 14, 1);
        EXPECT_EQ(letters.horizontalAdvance(u'i'), letters.horizontalAdvance(u'W'));
        EXPECT_FALSE(project->GetDocument().IsModified());
    }
    EXPECT_EQ(AddEmptyProject().GetDocument().GetRoot<CProjekt>().Wahrung, "CHF");
}

TEST_F(FrameDialogs, ARefreshJustBeforeDoesNotSwitchItsOptionOn) {
    g_Options.Informationsfenster_automatisch_aktualisieren = false;
    Frame.SendCommand(Cmd::Refresh);
    Edit([](ControlSheet& sheet) { EXPECT_FALSE(sheet.IsChecked(Id::Informationsfenster_automatisch_aktualisieren)); });
    EXPECT_EQ(Stored.GetText("COptions", "Informationsfenster_automatisch_aktualisieren"), "N");
}

TEST_F(FrameDialogs, PanesTakeTheSelectionOnceTheyAreToFollowIt) {
    g_Options.Informationsfenster_automatisch_aktualisieren = false;
    Frame.ShowPane(Pane::von_Buchung_abhangige_Konten);
    ASSERT_TRUE(Window.GetTree().SelectEntry(Book({2024, 5, 1}, "5", "4210", "1200")));
    const auto& accounts = GetPaneList(Pane::von_Buchung_abhangige_Konten);
    QApplication::processEvents();
    ASSERT_TRUE(accounts.GetRows().empty());
    Edit([](ControlSheet& sheet) { Click(sheet, Id::Informationsfenster_automatisch_aktualisieren); });
    EXPECT_EQ(accounts.GetRows().size(), 2u);
}

TEST_F(FrameDialogs, MarkedProjectsAreSavedAndClosedUntilTheUserCancels) {
    ProjectWindow &second = AddEmptyProject(), &third = AddEmptyProject();
    QTimer::singleShot(0, qApp, [&] {
        auto& dialog = *qobject_cast<QDialog*>(QApplication::activeModalWidget());
        auto& list = *dialog.findChild<QTreeWidget*>();
        list.selectAll();
        User.Files = {Folder + "a.pek", std::nullopt, Folder + "c.pek"};
        Press(dialog, u"Save"_s);
        EXPECT_EQ(list.topLevelItem(0)->text(1), Temporary.filePath(u"a.pek"_s));
        EXPECT_TRUE(FileExists(Folder + "a.pek") && !FileExists(Folder + "c.pek"));
        second.GetDocument().SetModifiedFlag();
        User.Answers = {ScriptedUser::Answer::Cancel};
        Press(dialog, u"Close projects"_s);
        EXPECT_EQ(list.topLevelItemCount(), 2);
        EXPECT_EQ(Frame.GetActiveProject(), &second);
        list.setCurrentItem(list.topLevelItem(1));
        Press(dialog, u"Activate"_s);
        dialog.close();
    });
    Frame.SendCommand(Cmd::ManageWindows);
    EXPECT_EQ(Frame.GetProjects(), std::vector({&second, &third}));
    EXPECT_EQ(Frame.GetActiveProject(), &third);
}

TEST_F(FrameDialogs, AnAddressIsOpenedOrTheUserIsToldWhyNot) {
    const auto sendAll = [&] {
        for (const int command : {Cmd::Contact, Cmd::Homepage, Cmd::OnTheInternet}) Frame.SendCommand(command);
    };
    sendAll();
    EXPECT_TRUE(User.Opened.empty() && User.Said.size() == 3);

    const LanguageModule module("strings/help.txt", "11004 a.example\n32050 b@a.example");
    sendAll();
    EXPECT_EQ(User.Opened, std::vector<CString>({"mailto:b@a.example", "https://a.example", "https://a.example"}));
    struct : ScriptedUser {
        bool OpenWithDesktop(const CString&) override { return false; }
    } bareDesktop;
    Frame.SendCommand(Cmd::Contact);
    EXPECT_TRUE(bareDesktop.Said.at(0).Contains("b@a.example"));
}

TEST_F(FrameDialogs, TheHelpIsTheGuideUnlessThereIsAHelpFile) {
    Frame.SendCommand(Cmd::ContextHelp), Frame.SendCommand(Cmd::ContextHelp);
    const auto windows = Frame.findChildren<HelpWindow*>();
    ASSERT_EQ(windows.size(), 1);
    QTextBrowser& text = windows[0]->GetText();
    EXPECT_FALSE(text.toPlainText().contains(u"**"));

    QListWidget& headings = windows[0]->GetHeadings();
    const auto getTopLine = [&] { return text.cursorForPosition({40, 20}).block().text(); };
    QApplication::processEvents();
    headings.setCurrentRow(4);
    EXPECT_EQ(getTopLine(), headings.currentItem()->text().trimmed());
    text.verticalScrollBar()->setValue(0);
    EXPECT_EQ(headings.currentRow(), 0);

    // Every link to another place in the guide leads there.
    for (QTextBlock block = text.document()->begin(); block.isValid(); block = block.next())
        for (auto part = block.begin(); !part.atEnd(); ++part) {
            const QUrl link = part.fragment().charFormat().anchorHref();
            if (link.isEmpty() || !link.isRelative()) continue;
            QTextCursor cursor(text.document());
            cursor.setPosition(part.fragment().position() + 1);
            text.setTextCursor(cursor), text.ensureCursorVisible();
            const int before = headings.currentRow();
            QTest::mouseClick(text.viewport(), Qt::LeftButton, {}, text.cursorRect(cursor).center());
            EXPECT_NE(headings.currentRow(), before) << link.toString().toStdString();
        }

    // The Tab key leaves the text where it is.
    EXPECT_TRUE(text.hasFocus());
    const int place = text.verticalScrollBar()->value();
    QTest::keyClick(&text, Qt::Key_Tab);
    EXPECT_TRUE(headings.hasFocus());
    EXPECT_EQ(text.verticalScrollBar()->value(), place);
    windows[0]->resize(400, 600);
    QApplication::processEvents();
    EXPECT_FALSE(headings.isVisible());
    EXPECT_EQ(text.horizontalScrollBar()->maximum(), 0);

    const LanguageModule module("strings/help.txt", "11001 Kalu.JPG");
    Frame.SendCommand(Cmd::ContextHelp);
    EXPECT_TRUE(User.Opened.at(0).ends_with("/Kalu.JPG"));
}

TEST_F(FrameDialogs, SomebodyKnowsEachCommandOfTheMainMenu) {
    ASSERT_TRUE(Frame.OpenExample());
    std::set<int> unknown;
    const std::function<void(const std::vector<MenuItem>&)> collect = [&](auto& items) {
        for (const MenuItem& item : items) {
            collect(item.Items);
            if (item.Command && !FrameCommands::Find(item.Command)) unknown.insert(item.Command);
        }
    };
    collect(LoadMenuResource(Menu::Main).Items);
    const auto ask = [&](CTreeEntry& entry) {
        std::erase_if(unknown, [&](int command) {
            CCmdUI state(command);
            return entry.OnUpdateCommandUI(state);
        });
        return true;
    };
    CTreeEntry& root = Frame.GetActiveProject()->GetDocument().GetRootEntry();
    ask(root), ForEachTreeEntry(root, ask);
    // No entry knows this command, since only special kinds of dependent bookings can be made.
    EXPECT_EQ(unknown, std::set<int>{Cmd::NewAbhangige_Buchung});
}

}  // namespace
