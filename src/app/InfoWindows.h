// The information panes as a whole: shown and hidden by commands, filled anew together, and reached by the entries.
#pragma once

#include <cstdint>
#include <vector>

#include "tree/Observers.h"
#include "tree/Panes.h"
#include "util/Options.h"

class CMainFrame;
class CTreeDocument;
struct DockPane;

class InfoWindows : public Panes {
public:
    explicit InfoWindows(CMainFrame& frame);
    ~InfoWindows() override;

    // Shows or hides the pane: for its command, and its item in the list of bars and panes.
    void ToggleInfoWindow(const DockPane& pane);
    // Every entry of the selected project checks itself; then the panes fetch their contents again.
    void CheckAndRefill();
    // The same check for the messages alone, while their pane is shown. It changes no books.
    void RenewMessages();
    // For a pane that has just been shown: it takes the selected entry, even if panes don't follow the selection.
    void TakeSelection(int pane);
    // At each tick of the frame's clock: fills the panes anew if what they are made from has changed. A deferred job
    // would wait for its turn behind all others.
    void FollowChanges();

    void AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) override;
    void RemoveMeldung(const CString& code, CTreeEntry* entry) override;
    bool AreMeldungenShown() const override;
    void ShowError(const CString& text) override;
    void SetFilterText(const CString& text) override;
    void SearchBookings(const CString& text) override;
    VoucherViewer* GetViewer() const override;
    bool IsViewerShown() const override;
    void ShowViewer() override;
    bool IsViewerInSight() const override;
    void FillBelegList(const CString& folder, bool readAgain) override;
    bool FollowSelection() const override;
    void TakeSelection() override;
    void ShowEntry(int pane, CTreeEntry& entry) override;
    void ShowBookingsUntil(CTreeEntry& account, const COleDateTime& limit) override;
    void Refresh() override;

private:
    // What the contents of the panes are made from.
    struct Source {
        const CTreeDocument* Document = nullptr;
        uint64_t ChangeCount = 0;
        COptions Options;
        double Today = 0;
        bool operator==(const Source&) const = default;
    };
    static Source GetSource();
    void Refill();

    CMainFrame& m_frame;
    Source m_filledFrom = GetSource();
    bool m_following = false;       // the panes follow the selection for a moment, whatever the option says
    int m_onlyFollower = 0;         // the one pane that takes entries; 0: all do
    std::vector<CString> m_errors;  // not shown yet
    Notice<CTreeDocument>::Subscription m_opened, m_closed;
};
