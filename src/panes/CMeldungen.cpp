#include "panes/CMeldungen.h"

#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "tree/CTreeEntry.h"
#include "tree/Panes.h"

static const RegisterPane g_pane(Pane::Meldungen, [] { return new CMeldungen; });

CMeldungen::CMeldungen()
    : PlainListPane({{LoadStr(Str::MessageCode)}, {LoadStr(Str::ListText)}, {LoadStr(Str::MessageEntry)}}) {
    m_list->WhenEmpty = LoadStr(Str::EmptyMessages);
    m_list->OnCell = [](CTreeEntry& entry, int) { return entry.GetCaption(); };
    m_show.setSingleShot(true);
    connect(&m_show, &QTimer::timeout, this, &CMeldungen::Show);
    m_entryDeleted = g_EntryDeleted.Subscribe([this](CTreeEntry&) { ShowSoon(); });
    m_documentClosed = g_DocumentClosed.Subscribe([this](CTreeDocument&) { Clear(); });
}

void CMeldungen::AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) {
    m_messages.emplace(entry, Meldung{++m_count, code, text, entry});
    ShowSoon();
    if (code.GetLength() > 2) Panes::Current().ShowError(text);
}

void CMeldungen::RemoveMeldung(const CString& code, const CTreeEntry* entry) {
    auto [first, last] = entry ? m_messages.equal_range(entry) : std::pair(m_messages.begin(), m_messages.end());
    while (first != last) {
        if (!code.IsEmpty() && first->second.Code != code) {
            ++first;
        } else {
            first = m_messages.erase(first);
            ShowSoon();
        }
    }
}

void CMeldungen::Clear() {
    m_messages.clear();
    m_list->DeleteAllRows();
}

void CMeldungen::ShowSoon() {
    if (!m_show.isActive()) m_show.start(0);
}

void CMeldungen::Show() {
    std::erase_if(m_messages, [](const auto& message) { return message.second.Entry.IsGone(); });
    std::vector<const Meldung*> newestFirst;
    for (const auto& [entry, message] : m_messages) newestFirst.push_back(&message);
    std::ranges::sort(newestFirst, std::greater(), &Meldung::Number);
    std::vector<CTreeEntryListctrl::Row> rows;
    for (const Meldung* message : newestFirst) rows.push_back({{message->Code, message->Text}, message->Entry});
    m_list->SetRows(std::move(rows));
}
