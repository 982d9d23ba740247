// A pane with a list about one account or booking. It remembers the entry that it was given last, and is empty once
// that entry is gone or its project has left the front. Out of sight it computes nothing.
#pragma once

#include <QLabel>

#include "panes/PlainListPane.h"

class EntryPane : public PlainListPane {
public:
    void ShowEntry(CTreeEntry& entry) override;
    void Clear() override;

protected:
    explicit EntryPane(std::vector<CTreeEntryListctrl::Column> columns);

    struct Contents {
        std::vector<CTreeEntryListctrl::Row> Rows;
        CString Title;      // the line above the list; empty: there is none
        int Unlesbare = 0;  // bookings that the sums leave out
    };
    virtual Contents GetContents(CTreeEntry& entry) = 0;

    CTreeEntry* GetEntry() const { return m_entry.get(); }

private:
    void Refill() override;

    WeakEntry<> m_entry, m_listed;  // the entry to show, and the one that the rows are about
    QLabel* m_line;
    Notice<CTreeDocument>::Subscription m_documentClosed;
};

// A double click on an account in a list: selects it, and lists its bookings also where panes don't follow the
// selection.
void GoToAccount(CTreeEntry& account);
