// The messages: what the checks of the entries have found, newest first.
#pragma once

#include <QTimer>
#include <unordered_map>

#include "panes/PlainListPane.h"

class CMeldungen : public PlainListPane {
    Q_OBJECT

public:
    CMeldungen();

    // A code of more than two characters also opens the error window.
    void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry);
    // An empty code or a null entry means any.
    void RemoveMeldung(const CString& code, const CTreeEntry* entry);
    void Clear() override;

private:
    // A check of a whole project adds and removes thousands of messages, entry by entry. The list shows them once the
    // check is done.
    struct Meldung {
        unsigned Number;
        CString Code, Text;
        WeakEntry<> Entry;
    };
    void ShowSoon();
    void Show();

    std::unordered_multimap<const CTreeEntry*, Meldung> m_messages;
    unsigned m_count = 0;
    QTimer m_show;
    Notice<CTreeEntry>::Subscription m_entryDeleted;
    Notice<CTreeDocument>::Subscription m_documentClosed;
};
