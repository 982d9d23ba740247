#include "app/ProjectWindow.h"

#include <QMimeData>
#include <QTemporaryDir>
#include <QTest>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "controls/CTreeFormView.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "tree/TestEntries.h"
#include "util/Guards.h"
#include "util/Jobs.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int Name = 1, Picker = 2, Clear = 113;

// Refuses an entry without a name.
class CTesteintrag_Dialog : public CTreeFormView {
public:
    CTesteintrag_Dialog(CTreeEntry& entry, DialogId dialog) : CTreeFormView(entry, dialog) {
        ControlSpec name;
        name.Id = Name;
        name.Kind = "edit";
        name.Field = "Bezeichnung";
        name.Place = {{10, 10, 200, 13}};
        GetSheet().Add(name);
        ControlSpec picker;
        picker.Id = Picker;
        picker.Kind = "list";
        picker.Place = {{10, 30, 200, 13}};
        GetSheet().Add(picker);
    }
    bool OnCommand(int command) override {
        if (command == Clear) GetSheet().SetTextNotify(Name, {});
        return command == Clear;
    }
    bool OnUpdateCommandUI(CCmdUI& state) override {
        if (state.m_nID == Clear) state.Enable();
        return state.m_nID == Clear;
    }

protected:
    void CheckInput() override {
        if (GetSheet().GetText(Name).IsEmpty()) Refuse(Name, "A name, please.");
    }
};

const RegisterForm<CTesteintrag_Dialog> g_form(CTesteintrag::Type, EmptyDialog);

class Project : public testing::Test {
protected:
    Project() {
        auto document = std::make_unique<CTreeDocument>("Testprojekt");
        m_project = &document->GetRoot<CTestprojekt>();
        m_project->Bezeichnung = "Pesk";
        for (const char* name : {"C", "B", "A"}) Add(*m_project, name);
        Add(*Get("B"), "B1");
        document->SetModifiedFlag(false);
        m_frame.show();
        m_window = &m_frame.AddProject(std::move(document));
        m_frame.activateWindow();
        m_tree = &m_window->GetTree();
        m_tree->setFocus();
        QApplication::processEvents();
    }

    static CTesteintrag& Add(CTreeEntry& parent, const CString& name) {
        auto entry = std::make_unique<CTesteintrag>();
        entry->Bezeichnung = name;
        return static_cast<CTesteintrag&>(*InsertChild(parent, std::move(entry)));
    }
    CTesteintrag* Get(const CString& name) {
        CTesteintrag* found = nullptr;
        ForEach<CTesteintrag>(*m_project, [&](CTesteintrag& entry) {
            if (entry.Bezeichnung == name) found = &entry;
        });
        return found;
    }

    // The rows in sight, those below indented: "Pesk, .A, .B, ..B1".
    CString GetRows() {
        QStringList rows;
        for (QModelIndex index = m_tree->model()->index(0, 0); index.isValid(); index = m_tree->indexBelow(index)) {
            QString row = index.data().toString();
            for (QModelIndex above = index.parent(); above.isValid(); above = above.parent()) row.prepend(u'.');
            rows.append(row);
        }
        return rows.join(u' ').toStdString();
    }
    QPoint PlaceOf(const CString& name) {
        for (QModelIndex index = m_tree->model()->index(0, 0); index.isValid(); index = m_tree->indexBelow(index))
            if (index.data().toString().toStdString() == name)
                return m_tree->visualRect(index).topLeft() + QPoint(30, 5);
        ADD_FAILURE() << name << " is not in sight";
        return {};
    }
    void Click(const CString& name, Qt::KeyboardModifiers keys = {}) {
        QTest::mouseClick(m_tree->viewport(), Qt::LeftButton, keys, PlaceOf(name));
    }
    CNotifyChangeEdit* GetEdit() { return m_window->GetForm().GetSheet().GetEdit(Name); }
    void Type(const QString& text) {
        GetEdit()->selectAll();
        QTest::keyClick(GetEdit(), Qt::Key_Delete);
        QTest::keyClicks(GetEdit(), text);
    }
    // The selected entry, about which the tree, the form and the program must agree.
    CString GetSelected() {
        const CTreeEntry* entry = m_tree->GetSelectedEntry();
        EXPECT_EQ(entry, m_window->GetSelectedEntry());
        EXPECT_EQ(entry, m_window->GetForm().GetEntry());
        EXPECT_EQ(entry, g_Session.SelectedEntry.get());
        EXPECT_EQ(m_tree->selectionModel()->selectedIndexes(), QModelIndexList{m_tree->currentIndex()});
        return entry ? entry->GetCaption() : CString();
    }
    // Drags the entry "from" to the entry "to".
    bool Drag(const CString& from, const CString& to, Qt::KeyboardModifiers keys = {}) {
        Click(from);
        const auto data = CProjectTree::CreateDragData(*m_tree->GetSelectedEntry());
        return Drop(*data, to, keys);
    }
    bool Drop(const QMimeData& data, const CString& to, Qt::KeyboardModifiers keys = {}) {
        const QPoint place = PlaceOf(to);
        QDragEnterEvent enter(place, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, keys);
        QApplication::sendEvent(m_tree->viewport(), &enter);
        QDragMoveEvent move(place, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, keys);
        QApplication::sendEvent(m_tree->viewport(), &move);
        const bool taken = move.isAccepted();
        if (taken) {
            QDropEvent drop(place, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, keys);
            QApplication::sendEvent(m_tree->viewport(), &drop);
        }
        QApplication::processEvents();
        return taken;
    }

    OwnSettings m_settings;
    ScriptedUser m_user;
    CMainFrame m_frame;
    CTestprojekt* m_project;
    ProjectWindow* m_window;
    CProjectTree* m_tree;
};

}  // namespace

TEST_F(Project, WhatIsTypedReachesTheEntryWhenItIsLeft) {
    EXPECT_EQ(GetRows(), "Pesk .A .B .C");
    EXPECT_EQ(GetSelected(), "Pesk");
    const int width = m_tree->width();
    Click("A");
    EXPECT_EQ(GetSelected(), "A");
    EXPECT_EQ(m_tree->width(), width);
    Type(u"Miete"_s);
    EXPECT_EQ(GetRows(), "Pesk .Miete .B .C");
    EXPECT_TRUE(Get("A"));
    EXPECT_FALSE(m_window->GetDocument().IsModified());

    QTest::keyClick(m_tree, Qt::Key_Down);
    EXPECT_EQ(GetSelected(), "B");
    EXPECT_TRUE(Get("Miete"));
    EXPECT_TRUE(m_window->GetDocument().IsModified());
}

TEST_F(Project, LeftGoesToTheParentAndEndsAtTheRoot) {
    Click("B");
    for (int i = 0; i < 2; ++i) {
        QTest::keyClick(m_tree, Qt::Key_Left);
        EXPECT_EQ(GetSelected(), "Pesk");
        EXPECT_EQ(GetRows(), "Pesk .A .B .C");
    }
}

TEST_F(Project, ARefusalKeepsTheUserWhereHeIs) {
    Click("A");
    const auto stays = [&](const char* how) {
        SCOPED_TRACE(how);
        EXPECT_EQ(GetSelected(), "A");
        EXPECT_EQ(GetEdit()->text(), QString());
        EXPECT_EQ(m_user.Said, std::vector<CString>{"A name, please."});
        m_user.Said.clear();
    };
    Type({});
    Click("B");
    stays("click");
    QTest::keyClick(m_tree, Qt::Key_Down);
    stays("arrow key");
    m_tree->collapse(m_tree->currentIndex().parent());
    stays("closing the row above");
    EXPECT_EQ(GetRows(), "Pesk . .B .C");
    m_tree->setFocus();
    EXPECT_FALSE(m_frame.SendCommand(Cmd::Copy));
    stays("command");
    EXPECT_FALSE(m_frame.close());
    stays("leaving the program");
    m_window->GetDocument().UpdateAllViews({.What = Hint::Mark, .Entry = Get("B")});
    stays("double click in a pane");
    EXPECT_TRUE(Get("A"));
}

TEST_F(Project, TheFormHasCommandsOfItsOwn) {
    Click("A");
    Type(u"Miete"_s);
    EXPECT_TRUE(m_frame.SendCommand(Clear));
    EXPECT_TRUE(Get("Miete"));
    EXPECT_EQ(GetEdit()->text(), QString());
}

TEST_F(Project, UnsavedInputIsAskedAboutOnClosing) {
    Click("A");
    Type(u"Miete"_s);
    m_user.Answers = {UserInterface::Answer::Cancel};
    EXPECT_FALSE(m_frame.close());
    EXPECT_EQ(m_user.Said.size(), 1u);
    EXPECT_EQ(GetSelected(), "Miete");
}

TEST_F(Project, TheCopyForEmergenciesHoldsWhatIsTypedAndDisturbsNothing) {
    const QTemporaryDir folder;
    const CString path = folder.path().toStdString() + "/x";
    CTreeDocument& document = m_window->GetDocument();
    ASSERT_TRUE(document.OnSaveDocument(path + ".pek"));
    Click("A");
    GetEdit()->setFocus();
    Type(u"Miete"_s);
    EXPECT_TRUE(g_Jobs.HasJob("AutoSave", &document));
    document.SaveForEmergency();
    EXPECT_EQ(GetEdit()->text(), u"Miete"_s);
    EXPECT_TRUE(GetEdit()->hasFocus() && Get("A") && !document.IsModified());
    CTreeDocument copy("Testprojekt");
    ASSERT_TRUE(copy.ReadAsTemplate(path + ".tmp_pek"));
    EXPECT_EQ(copy.GetRoot<CTestprojekt>().Eintrage[0].Bezeichnung, "Miete");
}

TEST_F(Project, DeletingSelectsTheParentAndDropsWhatWasTyped) {
    Click("B");
    m_tree->expand(m_tree->currentIndex());
    Click("B1");
    Type({});
    m_user.Answers = {UserInterface::Answer::No, UserInterface::Answer::Yes};
    QTest::keyClick(m_tree, Qt::Key_Delete);
    EXPECT_TRUE(Get("B1"));
    QTest::keyClick(m_tree, Qt::Key_Delete);
    EXPECT_EQ(m_user.Said.size(), 2u);
    EXPECT_FALSE(Get("B1"));
    EXPECT_EQ(GetSelected(), "B");
    EXPECT_EQ(GetRows(), "Pesk .A .B .C");

    // The selection also moves up when code deletes the entry above the selected one.
    Add(*Get("C"), "C1");
    Click("C1");
    DeleteEntry(*Get("C"));
    EXPECT_EQ(GetSelected(), "Pesk");
    EXPECT_EQ(GetRows(), "Pesk .A .B");
}

TEST_F(Project, ADragMovesTheSameEntry) {
    CTesteintrag* a = Get("A");
    const int id = a->GetId();
    // Moving the pressed mouse drags, and selects nothing else.
    QTest::mousePress(m_tree->viewport(), Qt::LeftButton, {}, PlaceOf("A"));
    QTest::mouseMove(m_tree->viewport(), PlaceOf("C"));
    EXPECT_EQ(GetSelected(), "A");
    QTest::mouseRelease(m_tree->viewport(), Qt::LeftButton, {}, PlaceOf("A"));
    // The dragged entry comes behind the target if the target's list takes it.
    EXPECT_TRUE(Drag("A", "B"));
    EXPECT_EQ(GetRows(), "Pesk .B .A .C");
    EXPECT_EQ(Get("A"), a);
    EXPECT_EQ(a->GetId(), id);
    EXPECT_EQ(GetSelected(), "A");
    Type(u"A2"_s);
    Click("C");
    EXPECT_EQ(a->Bezeichnung, "A2");

    m_tree->expand(m_tree->model()->index(0, 0, m_tree->model()->index(0, 0)));
    EXPECT_FALSE(Drag("B", "B1"));
    EXPECT_TRUE(Drag("A2", "B1"));
    EXPECT_EQ(GetRows(), "Pesk .B ..B1 ..A2 .C");
    EXPECT_TRUE(Drag("A2", "C", Qt::ControlModifier));
    EXPECT_EQ(GetRows(), "Pesk .B ..B1 ..A2 .C .A2");
    EXPECT_NE(m_project->Eintrage.Last()->GetId(), id);
}

TEST_F(Project, ADragIntoAnotherProjectMovesACopy) {
    Click("B");
    const auto data = CProjectTree::CreateDragData(*m_window->GetSelectedEntry());
    auto document = std::make_unique<CTreeDocument>("Testprojekt");
    CTestprojekt& other = document->GetRoot<CTestprojekt>();
    other.Bezeichnung = "Other";
    ProjectWindow& window = m_frame.AddProject(std::move(document));
    QApplication::processEvents();
    m_tree = &window.GetTree();
    EXPECT_TRUE(Drop(*data, "Other"));
    EXPECT_EQ(GetRows(), "Other .B");
    EXPECT_EQ(other.Eintrage[0].Eintrage.GetCount(), 1u);
    EXPECT_FALSE(Get("B"));
    EXPECT_EQ(m_window->GetSelectedEntry(), m_project);
    EXPECT_EQ(g_Session.SelectedEntry, &other);
}

TEST_F(Project, CopyAndPasteByKey) {
    Click("B");
    QTest::keyClick(m_tree, Qt::Key_C, Qt::ControlModifier);
    Click("C");
    QTest::keyClick(m_tree, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(GetRows(), "Pesk .A .B .C .B");
    EXPECT_EQ(m_project->Eintrage.Last()->Eintrage.GetCount(), 1u);
    EXPECT_EQ(m_window->GetSelectedEntry(), m_project->Eintrage.Last());
}

TEST_F(Project, TypingThatGetsIntoTheTreeOverwritesNothing) {
    const auto tabLeadsIn = [this] {
        m_tree->setFocus();
        QKeyEvent tab(QEvent::KeyPress, Qt::Key_Tab, {});
        // The time since the last key does not matter: the user may have looked at a paper.
        tab.setTimestamp(60'000);
        QApplication::sendEvent(m_tree, &tab);
        return m_frame.focusWidget() == GetEdit();
    };
    Click("B");
    EXPECT_TRUE(tabLeadsIn());
    m_tree->setFocus();
    QTest::keyClick(m_tree, Qt::Key_C);
    ASSERT_EQ(m_window->GetSelectedEntry(), Get("C"));
    EXPECT_FALSE(tabLeadsIn());
    // A part of an account's name and one arrow key pick the account in a form. The user may believe to be there.
    QTest::keyClick(m_tree, Qt::Key_Up);
    EXPECT_FALSE(tabLeadsIn());
    QTest::keyClick(m_tree, Qt::Key_Up);
    EXPECT_TRUE(tabLeadsIn());
    // An entry that the program has selected, as after pasting, is not the result of stray typing.
    m_tree->setFocus();
    QTest::keyClick(m_tree, Qt::Key_C);
    m_tree->SelectEntry(*Get("A"));
    EXPECT_TRUE(tabLeadsIn());
}

TEST_F(Project, WhenTheEntryOfTheFormGoesTheTreeGetsTheKeys) {
    Add(*Get("B"), "B2");
    for (const bool inBulk : {false, true}) {
        CTesteintrag& entry = *Get(inBulk ? "B1" : "B2");
        m_window->GetDocument().UpdateAllViews({.What = Hint::Mark, .Entry = &entry, .Activate = true});
        ASSERT_EQ(m_frame.focusWidget(), GetEdit());
        // As after a question, the frame is not yet active again.
        QDialog question;
        question.open();
        question.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&question));
        {
            std::optional<BulkChange> bulk;
            if (inBulk) bulk.emplace(m_window->GetDocument());
            DeleteEntry(entry);
        }
        EXPECT_EQ(m_frame.focusWidget(), m_tree) << inBulk;
    }
}

TEST_F(Project, InAPickerCopyAndPasteAreAboutItsText) {
    Click("A");
    CNotifyChangeEdit* edit = m_window->GetForm().GetSheet().GetEdit(Picker);
    edit->setText(u"12"_s);
    edit->setFocus();
    edit->selectAll();
    EXPECT_TRUE(m_frame.SendCommand(Cmd::Copy));
    edit->deselect();
    EXPECT_TRUE(m_frame.SendCommand(Cmd::Paste));
    EXPECT_EQ(edit->text(), u"1212"_s);
}

TEST_F(Project, RowsFollowTheProject) {
    EXPECT_TRUE(m_tree->model()->hasChildren(m_tree->model()->index(1, 0, m_tree->model()->index(0, 0))));
    // The new entry comes into a row that was never opened.
    Add(*Get("B1"), "B2");
    EXPECT_EQ(GetRows(), "Pesk .A .B ..B1 ...B2 .C");
    Click("B2");
    m_tree->collapse(m_tree->model()->index(1, 0, m_tree->model()->index(0, 0)));
    EXPECT_EQ(GetSelected(), "B");
    EXPECT_EQ(GetRows(), "Pesk .A .B .C");
    m_window->GetDocument().UpdateAllViews({.What = Hint::Mark, .Entry = Get("B2"), .Activate = true});
    EXPECT_EQ(GetSelected(), "B2");
    EXPECT_TRUE(GetEdit()->hasFocus());
    {
        const BulkChange bulk(m_window->GetDocument());
        Add(*m_project, "Z");
        DeleteEntry(*Get("A"));
    }
    EXPECT_EQ(GetRows(), "Pesk .Z .B ..B1 ...B2 .C");
    EXPECT_EQ(GetSelected(), "B2");
    m_window->GetDocument().SetRootEntry(std::make_unique<CTestprojekt>());
    EXPECT_EQ(GetSelected(), "");
}

TEST_F(Project, ABulkChangeKeepsWhatTheUserSeesWhereItsEntriesSurvive) {
    auto& document = m_window->GetDocument();
    const auto& list = *CTesteintrag::Type.GetListFor(CTesteintrag::Type);
    // Paints and handles events in the middle of the bulk change, as a progress window does.
    const auto pump = [&] {
        m_frame.repaint();
        QApplication::processEvents();
    };
    Add(*Get("B1"), "B2");
    Click("B2");
    Type(u"typed"_s);
    {
        const BulkChange bulk(document);
        MoveEntry(*Get("B1"), *Get("C"), list, 0);
        DeleteEntry(*Get("B"));
        pump();
    }
    EXPECT_EQ(GetRows(), "Pesk .A .C ..B1 ...typed");
    EXPECT_EQ(GetSelected(), "B2");
    EXPECT_EQ(GetEdit()->text(), u"typed"_s);
    {
        const BulkChange bulk(document);
        DeleteEntry(*Get("B1"));
        pump();
        EXPECT_TRUE(document.CommitViews());
    }
    EXPECT_EQ(GetRows(), "Pesk .A .C");
    EXPECT_EQ(GetSelected(), "C");
    EXPECT_EQ(GetEdit()->text(), u"C"_s);

    // The tree is scrolled away from the selection, and rows above the visible ones go.
    for (int i = 0; i < 200; ++i) Add(*Get("A"), std::to_string(i));
    m_tree->scrollTo(m_tree->model()->index(50, 0, m_tree->currentIndex().siblingAtRow(0)), QTreeView::PositionAtTop);
    const auto getTop = [&] { return m_tree->indexAt({0, 0}).data().toString(); };
    ASSERT_EQ(getTop(), u"149"_s);
    DeleteEntries(std::vector<CTreeEntry*>{Get("199"), Get("198")});
    pump();
    EXPECT_EQ(getTop(), u"149"_s);

    // A selection that is in sight stays there.
    Click("148");
    {
        const BulkChange bulk(document);
        MoveEntry(*Get("148"), *Get("C"), list, 0);
    }
    EXPECT_EQ(GetSelected(), "148");
    EXPECT_TRUE(m_tree->viewport()->rect().contains(PlaceOf("148")));
}

TEST_F(Project, ClicksWithCtrlMarkSeveralEntries) {
    const auto marked = [&] {
        CString names;
        for (QModelIndex i = m_tree->model()->index(0, 0); i.isValid(); i = m_tree->indexBelow(i))
            if (i.data(ProjectTreeModel::MarkedRole).toBool()) names += i.data().toString().toStdString();
        return names;
    };
    Click("A");
    EXPECT_EQ(marked(), "A");
    Click("C", Qt::ControlModifier);
    EXPECT_EQ(marked(), "AC");
    Click("A", Qt::ControlModifier);
    EXPECT_EQ(marked(), "C");
    EXPECT_EQ(GetSelected(), "A");
    Click("B");
    EXPECT_EQ(marked(), "B");
}

TEST_F(Project, AnImportLeavesWhoIsTypingInTheirForm) {
    const ScopedValue importing(g_Session.g_bImport, true);
    const auto mark = [&](const char* name) {
        m_project->GetDocument()->UpdateAllViews({.What = Hint::Mark, .Entry = Get(name)});
        return GetSelected();
    };
    EXPECT_EQ(mark("A"), "A");
    QTest::keyClick(m_tree, Qt::Key_Tab);
    EXPECT_EQ(mark("C"), "A");
}
