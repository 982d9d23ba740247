// The vouchers pane: the files of the selected entry's voucher folder, and how often each is used.
#pragma once

#include "panes/DockPanes.h"
#include "tree/Observers.h"
#include "vouchers/Belegliste.h"

class CBelege : public PaneContents {
public:
    CBelege();
    // The folder is read once the pane can be seen. A folder that is already listed is only read again if `readAgain`
    // is set.
    void ShowDirectory(const CString& folder, bool readAgain);
    // Goes to the row after (1) or before (-1) the voucher shown last, to its booking if it has one, and shows it.
    void Step(int direction);
    void Clear() override;

protected:
    void Refill() override;
    void showEvent(QShowEvent* event) override;

private:
    class List;
    // `alsoThis` is a file that is listed even if the options hide it.
    void SetRows(const CString& alsoThis = {});
    int FindRow(const CString& name) const;
    CString GetMarkedName() const;
    CString GetMarkedPath() const;
    CTreeEntry* GetMarkedBooking() const;
    void ShowMarked() const;

    List* m_list;
    Belegliste m_files;
    std::optional<CString> m_toRead;
    std::vector<int> m_counts;  // how often each file is used, as the rows show it
    bool m_hidesUsed = false;
    CString m_extensions;                  // the extensions that the folder was read with
    std::optional<Qt::SortOrder> m_order;  // the order that the options asked for last
    Notice<CTreeDocument>::Subscription m_documentClosed;
};
