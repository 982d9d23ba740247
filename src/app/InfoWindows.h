// The information panes as a whole: shown and hidden by commands, filled anew together, and reached by the entries.
#pragma once

#include <vector>

#include "tree/Observers.h"
#include "tree/Panes.h"

class CMainFrame;

class InfoWindows : public Panes {
public:
    explicit InfoWindows(CMainFrame& frame);
    ~InfoWindows() override;

    // Every entry of the selected project checks itself; then the panes fetch their contents again.
    void CheckAndRefill();
    // Panes that follow the selection have done so once; now they do again what the option says.
    void EndFollowingOnce();

    void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) override;
    void RemoveMeldung(const CString& code, CTreeEntry* entry) override;
    bool AreMeldungenShown() const override;
    void ShowError(const CString& text) override;
    void SetFilterText(const CString& text) override;
    void SearchBookings(const CString& text) override;
    VoucherViewer* GetViewer() const override;
    bool IsViewerShown() const override;
    void FillBelegList(const CString& folder, bool readAgain) override;
    void ShowEntry(int pane, CTreeEntry& entry) override;
    void Refresh() override;

private:
    void Refill();

    CMainFrame& m_frame;
    bool m_followingOnce = false;
    std::vector<CString> m_errors;  // not shown yet
    Notice<CTreeDocument>::Subscription m_changed, m_opened;
};
