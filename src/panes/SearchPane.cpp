#include "panes/SearchPane.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QVBoxLayout>

#include "controls/Edits.h"
#include "controls/Keys.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Try.h"
#include "resources/strings/overviews.h"
#include "tree/Session.h"
#include "util/Jobs.h"

// Milliseconds without a key.
constexpr int TypingRest = 100;

SearchPane::SearchPane(const CString& job, std::vector<CTreeEntryListctrl::Column> columns)
    : m_job(job),
      m_bar(new QHBoxLayout(m_head = new QWidget)),
      m_search(new CNotifyChangeEdit),
      m_list(new CTreeEntryListctrl(std::move(columns))) {
    m_search->setPlaceholderText(ToQt(LoadStr(Str::SearchField)));
    m_search->setClearButtonEnabled(true);
    m_search->setMaximumWidth(320);
    m_bar->setContentsMargins({});
    m_bar->setSpacing(FormSpacing);
    m_bar->addWidget(m_search, 1);
    m_bar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_head);
    layout->addWidget(m_list);

    if (IsForPicking()) return;
    connect(m_search, &QLineEdit::textEdited, this, [this] {
        g_Jobs.PostJob(m_job, TypingRest, [this] { SearchNow(); });
        m_rested.start(TypingRest);
    });
    connect(m_search, &QLineEdit::returnPressed, this, &SearchPane::SearchNow);
    // The frame's clock would come to the job too late for somebody who types. During long work the search is left to
    // the job.
    m_rested.setSingleShot(true);
    connect(&m_rested, &QTimer::timeout, this, [this] {
        if (!g_Jobs.IsHeld()) SearchNow();
    });
}

SearchPane::SearchPane(CTreeEntryListctrl::Column column) : SearchPane({}, {std::move(column)}) {
    // The pane stands at the side, where its title is too narrow for the name with the search field beside it.
    m_head = nullptr;
    m_bar->setContentsMargins(FormSpacing, FormSpacing, FormSpacing, FormSpacing);
    // The order is the pane's own: the likeliest row stands first.
    m_list->setHeaderHidden(true);
    m_search->installEventFilter(this);
    connect(m_search, &QLineEdit::textEdited, this, &SearchPane::FollowText);
    connect(m_search, &QLineEdit::returnPressed, this, [this] { m_list->Choose(m_list->OnChosen); });
}

SearchPane::~SearchPane() {
    if (!IsForPicking()) g_Jobs.RemoveJob(m_job);
}

void SearchPane::StartSearch(const CString& text) {
    m_search->setText(ToQt(text));
    if (text.empty()) {
        m_search->setFocus();
        BringKeysTo(*this);
    }
    IsForPicking() ? FollowText() : Renew();
}

void SearchPane::Refill() {
    // A mark that the user has moved stays with its entry.
    const bool moved = m_list->GetMarkedRow() > 0;
    CTreeDocument* document = g_Session.ActiveDocument;
    m_list->HoldTextColumns(!m_search->text().isEmpty());
    m_list->SetRows(document ? Find(*document, FromQt(m_search->text())) : std::vector<CTreeEntryListctrl::Row>());
    // Marking the row again would scroll to it.
    const int marked = m_list->GetMarkedRow();
    if (IsForPicking() && marked != 0 && !(moved && marked > 0)) m_list->MarkRow(0);
}

bool SearchPane::IsSearchingInVain() const {
    return m_search->hasFocus() && !m_search->text().isEmpty() && m_list->GetRows().empty();
}

void SearchPane::SearchNow() {
    m_rested.stop();
    g_Jobs.RemoveJob(m_job);
    Try([this] { Renew(); });
}

// Fills the list at once, seen or not: Return may be the next key.
void SearchPane::FollowText() {
    Refill();
    m_list->MarkRow(0);
}

bool SearchPane::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Up && key != Qt::Key_Down && key != Qt::Key_PageUp && key != Qt::Key_PageDown) return false;
    // The key goes on without modifiers, which would part the mark from the row that Return takes.
    QKeyEvent plain(QEvent::KeyPress, key, {});
    QCoreApplication::sendEvent(m_list, &plain);
    return true;
}
