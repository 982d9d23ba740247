#include "app/ProjectWindow.h"

#include <QHeaderView>
#include <QVBoxLayout>

#include "app/CProjectTree.h"
#include "app/Selection.h"
#include "bookings/CBuchung.h"
#include "controls/CTreeFormView.h"
#include "controls/Keys.h"
#include "controls/Look.h"
#include "layout_defaults/ShippedLayout.h"
#include "platform/Exceptions.h"
#include "platform/Settings.h"
#include "platform/Try.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "util/Options.h"
#include "util/Paths.h"

namespace {

const CString MainFrame = "MainFrame", TreeWidth = "ProjektTreeSizeX";
// The tree does not get narrower than this.
constexpr int LeastTreeWidth = 150;
// The part of the tree that a window leaves in sight must hold some rows.
constexpr int LeastTreeHeight = 80;
// The tree's width when a project opens: before the user has changed it, and at most.
constexpr int FirstTreeWidth = 400, MostTreeWidth = 500;

int GetTreeWidth() {
    const int stored = Settings::User().GetInt(MainFrame, TreeWidth, SeededTreeWidth);
    return stored == SeededTreeWidth ? FirstTreeWidth : std::min(stored, MostTreeWidth);
}

}  // namespace

ProjectWindow::ProjectWindow(std::unique_ptr<CTreeDocument> document)
    : m_document(std::move(document)), m_tree(new CProjectTree(m_document->GetRootEntry())) {
    auto* place = new QWidget;
    auto* column = new QVBoxLayout(place);
    column->setContentsMargins({});
    column->addWidget(m_tree);
    place->setBackgroundRole(QPalette::Base);
    place->setAutoFillBackground(true);
    // The margins around the tree must not enlarge the window.
    place->setMinimumHeight(LeastTreeHeight);
    addWidget(place);
    ApplyTreeFont();
    ShowEntry(m_document->GetRootEntry());
    m_tree->ShowSelected(m_document->GetRootEntry());

    setChildrenCollapsible(false);
    setHandleWidth(1);
    m_treeWidth = GetTreeWidth();
    connect(this, &QSplitter::splitterMoved, this, [this](int position) {
        m_treeWidth = position;
        m_formRoom = std::min(FormRoom, m_form->width());
        Settings::User().Set(MainFrame, TreeWidth, position);
    });

    m_tree->CommitForm = [this] { return CommitInput(); };
    connect(m_tree, &CProjectTree::Selected, this, &ProjectWindow::ShowEntry);
    connect(m_tree, &CProjectTree::TabPressed, this, &ProjectWindow::FocusForm);
    m_document->AddView(*this);
    // The form may show sums or counts of other entries.
    m_documentChanged = g_DocumentChanged.Subscribe([this](CTreeDocument& changed) {
        if (&changed == m_document.get()) m_form->Reload();
    });
}

ProjectWindow::~ProjectWindow() {
    m_document->RemoveView(*this);
    m_documentChanged.reset();
    delete m_form;
    delete m_tree;
    if (IsActive()) {
        g_Session.ActiveDocument = nullptr;
        g_Session.SelectedEntry = {};
    }
    m_document->OnCloseDocument();
}

void ProjectWindow::resizeEvent(QResizeEvent* event) {
    QSplitter::resizeEvent(event);
    const int both = width() - handleWidth();
    // A width of nothing would fold the tree away.
    const int tree = std::max(1, std::min(m_treeWidth, std::max(both - m_formRoom, LeastTreeWidth)));
    setSizes({tree, std::max(1, both - tree)});
}

CString ProjectWindow::GetName() const {
    const CString& path = m_document->GetPathName();
    return path.empty() ? m_document->GetTitle() : GetFileName(path);
}

bool ProjectWindow::HasChanges() const { return m_document->IsModified() || m_form->IsModified(); }

bool ProjectWindow::IsActive() const { return g_Session.ActiveDocument == m_document.get(); }

void ProjectWindow::Activate() {
    CTreeDocument* before = std::exchange(g_Session.ActiveDocument, m_document.get());
    g_Session.SelectedEntry = m_selected;
    if (before != m_document.get()) {
        if (before) g_DocumentClosed.Notify(*before);
        g_DocumentOpened.Notify(*m_document);
    }
    if (auto project = m_document->GetRootEntry().As<CProjekt>()) project->UpdateFilterCaption();
    if (m_selected) m_selected->OnSelected();
}

void ProjectWindow::SelectNewestBooking() {
    CBuchung* newest = nullptr;
    ForEach<CBuchung>(m_document->GetRootEntry(), [&](CBuchung& booking) {
        if (!newest || newest->GetSortKey() < booking.GetSortKey()) newest = &booking;
    });
    if (newest) m_tree->SelectEntry(*newest);
}

void ProjectWindow::ApplyTreeFont() {
    // The hidden header gets the font first, and would have all rows laid out once more for that.
    const QSignalBlocker quiet(m_tree->header());
    const bool fixed = g_Options.feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum;
    QFont font = GetFont(g_Options.Schriftgrose_Projektbaum, fixed);
    // Letters of one width are wide: a booking's amount would lie beyond the edge.
    constexpr int NarrowLetters = 83;
    if (fixed) font.setStretch(NarrowLetters);
    const bool wasInSight = m_tree->visualRect(m_tree->currentIndex()).intersects(m_tree->viewport()->rect());
    m_tree->setFont(font);
    if (wasInSight) m_tree->scrollTo(m_tree->currentIndex());
}

void ProjectWindow::KeepTreeInSight(const std::vector<QRect>& windows) {
    // The tree must not move away under the pointer.
    if (QGuiApplication::mouseButtons()) return;
    const QWidget& place = *m_tree->parentWidget();
    QRect free = place.rect();
    for (const QRect& window : windows) {
        const QRect covered(place.mapFromGlobal(window.topLeft()), window.size());
        // Rows of which a third is in sight can be told apart by their dates.
        if ((covered & free).width() * 3 <= free.width() * 2) continue;
        QRect rest = free, beyond = free;
        rest.setBottom(covered.top() - 1), beyond.setTop(covered.bottom() + 1);
        if (rest.height() < beyond.height()) std::swap(rest, beyond);
        // Where there are rows on both sides of the window, none of them goes.
        if (rest.height() >= LeastTreeHeight && beyond.height() < LeastTreeHeight) free = rest;
    }
    const QMargins margins(0, free.top(), 0, place.height() - free.height() - free.top());
    if (margins != place.layout()->contentsMargins()) place.layout()->setContentsMargins(margins);
}

// The selected entry and its form

bool ProjectWindow::IsInputValid() { return m_form->IsInputValid(); }

bool ProjectWindow::CommitInput() {
    const Unasked unasked;
    const bool done = Try([this] {
        if (!m_form->Commit()) throw CUserException();
        m_form->OnCommitted();
        if (m_selected) m_selected->OnFormCommitted(m_form->TakeBefore().get());
        if (m_selected) m_selected->CheckEntry();
    });
    if (done) RenewPreview();
    return done;
}

void ProjectWindow::ShowEntry(CTreeEntry& entry) {
    if (CTreeEntry* before = m_selected.get(); before && before != &entry) {
        before->SetNewEntry(false);
        before->OnDeselected();
        g_EntryDeselected.Notify(*before);
    }
    m_selected = &entry;
    ShowForm(entry);
    if (!IsActive()) return;
    g_Session.SelectedEntry = m_selected;
    entry.OnSelected();
}

// The selected entry is gone, and what was typed with it. The next keys are not meant for the form of the other entry.
void ProjectWindow::ShowInstead(CTreeEntry& entry) {
    const bool hadFocus = FormHasFocus();
    m_form->DropInput();
    m_selected = {};
    ShowEntry(entry);
    if (hadFocus) m_tree->setFocus();
}

// Asks the frame, not the application: just after a question no window is active.
bool ProjectWindow::FormHasFocus() const { return m_form && m_form->isAncestorOf(window()->focusWidget()); }

void ProjectWindow::ShowForm(CTreeEntry& entry) {
    const bool hadFocus = FormHasFocus();
    CTreeFormView* before = m_form;
    m_form = CTreeFormView::Create(entry).release();
    connect(m_form, &CTreeFormView::Typed, this, [this] {
        RenewPreview();
        m_document->PostAutoSave();
    });
    // The form takes what the window grows; the tree keeps its width.
    QSizePolicy policy = m_form->sizePolicy();
    policy.setHorizontalStretch(1);
    m_form->setSizePolicy(policy);
    if (before) {
        // The form before is deleted later, since it may have asked for this.
        before->disconnect(this);
        replaceWidget(1, m_form);
        before->deleteLater();
    } else {
        addWidget(m_form);
    }
    if (hadFocus) FocusForm();
}

void ProjectWindow::FocusForm() {
    if (!m_form->GetSheet().FocusFirst()) m_tree->setFocus();
}

std::unique_ptr<CTreeEntry> ProjectWindow::GetTyped() const {
    return m_form->IsModified() ? m_form->GetPreview() : nullptr;
}

void ProjectWindow::RenewPreview() { m_tree->SetPreview(m_selected.get(), GetTyped().get()); }

// Commands

// Commands that make a new entry make it at the entry selected in the tree, not at one marked in a pane.
CTreeEntry* ProjectWindow::GetEntryFor(int command) const {
    return IsActive() && (command == Cmd::Delete || command == Cmd::Copy) ? GetMeant() : m_selected.get();
}

bool ProjectWindow::OnCommand(int command) {
    CCmdUI state(command);
    if (!OnUpdateCommandUI(state)) return false;
    if (command != Cmd::Delete && !CommitInput()) throw CUserException();
    if (CTreeEntry* entry = GetEntryFor(command); entry && entry->OnCommand(command)) return true;
    return m_form && m_form->OnCommand(command);
}

bool ProjectWindow::OnUpdateCommandUI(CCmdUI& state) {
    if (CTreeEntry* entry = GetEntryFor(state.m_nID); entry && entry->OnUpdateCommandUI(state)) return true;
    return m_form && m_form->OnUpdateCommandUI(state);
}

// Hints

void ProjectWindow::OnUpdate(const Hint& hint) {
    switch (hint.What) {
        case Hint::Modify:
            OnModified(hint);
            break;
        case Hint::AddBehind:
        case Hint::AddChild:
            m_tree->OnInserted(*hint.Entry, hint.Predecessor);
            break;
        case Hint::Delete:
            OnDelete(*hint.Entry);
            break;
        case Hint::Mark:
            OnMark(hint);
            break;
        case Hint::Rebuild:
            OnRebuild();
            break;
        case Hint::DropBegins:
            m_moving = true;
            break;
        case Hint::DropEnds:
            m_moving = false;
            if (m_selected) m_tree->ShowSelected(*m_selected);
            break;
        case Hint::NewImages:
            RenewPreview();
            break;
        case Hint::RefillChildren:
            if (CTreeEntry* entry = hint.Entry ? hint.Entry : m_selected.get()) m_tree->Refill(*entry);
            break;
    }
}

void ProjectWindow::OnModified(const Hint& hint) {
    if (m_selected == hint.Entry && hint.Sender != m_form) m_form->Reload();
    // A caption may also tell of other entries, so all rows in sight are painted again.
    RenewPreview();
}

void ProjectWindow::OnDelete(const CTreeEntry& entry) {
    if (!m_moving && m_selected && m_selected->IsBelow(entry) && entry.GetParent()) {
        m_tree->ShowSelected(*entry.GetParent());
        ShowInstead(*entry.GetParent());
    }
    m_tree->OnRemove(entry);
}

void ProjectWindow::OnRebuild() {
    CTreeEntry& selected = m_tree->Rebuild(m_document->GetRootEntry());
    if (m_selected != &selected) ShowInstead(selected);
    OnModified({.What = Hint::Modify, .Entry = &selected});
}

void ProjectWindow::OnMark(const Hint& hint) {
    if (hint.Sender && hint.Sender != this && hint.Sender != m_form) return;
    // An import at opening comes unasked: somebody typing in a form would go on in the import's file name.
    if (g_Session.g_bImport && FormHasFocus()) return;
    if (!m_tree->SelectEntry(*hint.Entry)) return;
    if (hint.Open) m_tree->SetExpanded(*hint.Entry, true);
    if (!hint.Activate && !hint.GoTo) return;
    hint.GoTo ? m_tree->setFocus() : FocusForm();
    BringKeysTo(*this);
}
