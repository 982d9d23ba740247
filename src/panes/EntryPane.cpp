#include "panes/EntryPane.h"

#include "accounts/Kontojournal.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/panes.h"
#include "tree/Panes.h"
#include "tree/Session.h"

EntryPane::EntryPane(std::vector<CTreeEntryListctrl::Column> columns)
    : PlainListPane(std::move(columns)), m_line(new QLabel) {
    m_line->setTextFormat(Qt::PlainText);
    m_line->setContentsMargins(FormSpacing, FormSpacing / 2, FormSpacing, FormSpacing / 2);
    // A long line must not widen the pane.
    m_line->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_line->hide();
    m_layout->insertWidget(0, m_head = m_line);

    // The list has emptied itself, whichever project was closed or is no longer in front.
    m_documentClosed = g_DocumentClosed.Subscribe(
        [this](CTreeDocument& document) { m_entry && m_entry->GetDocument() != &document ? Renew() : Clear(); });
}

void EntryPane::ShowEntry(CTreeEntry& entry) {
    m_entry = &entry;
    Renew();
}

void EntryPane::Clear() {
    m_entry = {};
    Refill();
}

void EntryPane::Refill() {
    if (m_entry && m_entry->GetDocument() != g_Session.ActiveDocument) m_entry = {};
    auto [rows, line, unreadable] = m_entry ? GetContents(*m_entry) : Contents();
    if (unreadable) line += "  –  " + UnlesbareStr(unreadable);
    m_line->setText(ToQt(line));
    m_line->setVisible(!line.empty());
    if (std::exchange(m_listed, m_entry) == m_entry)
        m_list->SetRows(std::move(rows));
    else
        m_list->SetOtherRows(std::move(rows));
}

void GoToAccount(CTreeEntry& account) {
    const WeakEntry<> chosen(&account);
    CTreeEntryListctrl::GoTo(account);
    if (chosen) Panes::Current().ShowEntry(Pane::Buchungen_auf_Konto, *chosen);
}
