// A pane with a list and a search field above it. What is typed is looked for once the typing has rested, or at once
// with Return; the list holds what was found.
//
// Where finding takes no time, the pane is one to pick from instead: the list follows each letter with its first row
// marked, and in the field the arrows move the mark and Return takes the marked row.
#pragma once

#include <QHBoxLayout>
#include <QLineEdit>
#include <QTimer>

#include "controls/CTreeEntryListctrl.h"
#include "panes/DockPanes.h"

class SearchPane : public PaneContents {
    Q_OBJECT

public:
    void Clear() override { m_list->DeleteAllRows(); }
    void StartSearch(const CString& text) override;
    // Whether the caret is in the search field, and its text finds nothing.
    bool IsSearchingInVain() const;

protected:
    // The name is that of the deferred job that searches.
    SearchPane(const CString& job, std::vector<CTreeEntryListctrl::Column> columns);
    // Makes a pane to pick from.
    explicit SearchPane(CTreeEntryListctrl::Column column);
    ~SearchPane() override;

    // The rows for the text. Without an open project this is not called, and the list is empty.
    virtual std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) = 0;
    void Refill() override;

    CTreeEntryListctrl& GetList() const { return *m_list; }
    // Where more controls go, beside the search field.
    QHBoxLayout& GetBar() const { return *m_bar; }

private:
    bool IsForPicking() const { return m_job.empty(); }
    void SearchNow();
    void FollowText();
    bool eventFilter(QObject* receiver, QEvent* event) override;

    const CString m_job;
    QHBoxLayout* m_bar;
    QLineEdit* m_search;
    CTreeEntryListctrl* m_list;
    QTimer m_rested;
};
