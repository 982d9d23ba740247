#include "app/InfoWindows.h"

#include "accounts/Kontonummern.h"
#include "app/CMainFrame.h"
#include "app/FramePanes.h"
#include "app/Selection.h"
#include "panes/CBelege.h"
#include "panes/CBuchungen_auf_Konto.h"
#include "panes/CFoto_1.h"
#include "panes/CMeldungen.h"
#include "platform/Clock.h"
#include "platform/Try.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/panes.h"
#include "resources/strings/frame.h"
#include "resources/strings/wording.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Guards.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

const CString RefillJob = "jbAktualisieren", FollowJob = "ResetOptionsAutomatischAktualisieren", ErrorJob = "ShowError",
              MessagesJob = "RenewMessages";
// In milliseconds.
constexpr int RefillDelay = 400, FollowingTime = 1500;

void Check(CTreeDocument& document) {
    document.CheckEntries();
    Kontonamen::Check(document);
}

}  // namespace

InfoWindows::InfoWindows(CMainFrame& frame) : m_frame(frame) {
    Install(this);
    // Messages are removed when their project closes or leaves the front. An empty list would say that nothing is
    // wrong.
    const auto renew = [this](CTreeDocument&) {
        g_Jobs.PostJob(MessagesJob, RefillDelay, [this] { RenewMessages(); });
    };
    m_opened = g_DocumentOpened.Subscribe(renew);
    m_closed = g_DocumentClosed.Subscribe(renew);
}

InfoWindows::~InfoWindows() {
    for (const CString& job : {RefillJob, FollowJob, ErrorJob, MessagesJob}) g_Jobs.RemoveJob(job);
    Install(nullptr);
}

void InfoWindows::ToggleInfoWindow(const DockPane& pane) {
    if (!m_frame.GetPanes().Toggle(pane.Id)) return;
    if (pane.Then == AfterShowing::Refresh || pane.Then == AfterShowing::RefreshAndSelectEntry) CheckAndRefill();
    if (pane.Then == AfterShowing::SelectEntry || pane.Then == AfterShowing::RefreshAndSelectEntry)
        TakeSelection(pane.Id);
}

void InfoWindows::CheckAndRefill() {
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::Refreshing));
    progress->SetRange(2);
    progress->SetText(LoadStr(Str::CheckingProject));
    m_frame.GetPane(Pane::Meldungen).Clear();
    if (g_Session.ActiveDocument) Check(*g_Session.ActiveDocument);
    progress->StepIt();
    Refill();

    if (!g_Session.SelectedEntry || Panes::FollowSelection()) return;
    m_following = true;
    SelectAgain();
    g_Jobs.PostJob(FollowJob, FollowingTime, [this] { m_following = false; });
}

void InfoWindows::RenewMessages() {
    if (!g_Session.ActiveDocument || !AreMeldungenShown()) return;
    m_frame.GetPane(Pane::Meldungen).Clear();
    Check(*g_Session.ActiveDocument);
}

bool InfoWindows::FollowSelection() const { return m_following || Panes::FollowSelection(); }

void InfoWindows::TakeSelection() {
    const ScopedValue once(m_following, true);
    SelectAgain();
}

void InfoWindows::TakeSelection(int pane) {
    const ScopedValue only(m_onlyFollower, FollowSelection() ? 0 : pane);
    TakeSelection();
}

InfoWindows::Source InfoWindows::GetSource() {
    const CTreeDocument* document = g_Session.ActiveDocument;
    return {document, document ? document->GetChangeCount() : 0, g_Options.ForContents(),
            TruncatedToDay(GetCurrentTime()).GetValue()};
}

void InfoWindows::FollowChanges() {
    Try([this] {
        if (CTreeDocument* document = g_Session.ActiveDocument) {
            if (document->IsInBulkChange()) return;
            // The filter of a classification folder is set without a change of the project.
            if (auto project = document->GetRootEntry().As<CProjekt>()) project->ApplyFilter();
        }
        if (GetSource() == m_filledFrom) return;
        g_Jobs.RemoveJob(RefillJob);
        Refill();
    });
}

void InfoWindows::Refill() {
    m_filledFrom = GetSource();
    for (const DockPane& pane : GetDockPanes()) m_frame.GetPane(pane.Id).Renew();
}

void InfoWindows::Refresh() {
    g_Jobs.PostJob(RefillJob, RefillDelay, [this] { Refill(); });
}

// Messages

static CMeldungen& GetMeldungen(CMainFrame& frame) { return static_cast<CMeldungen&>(frame.GetPane(Pane::Meldungen)); }

void InfoWindows::AddMeldung(const CString& code, const CString& text, CTreeEntry* entry) {
    GetMeldungen(m_frame).AddMeldung(code, text, entry);
}

void InfoWindows::RemoveMeldung(const CString& code, CTreeEntry* entry) {
    GetMeldungen(m_frame).RemoveMeldung(code, entry);
}

bool InfoWindows::AreMeldungenShown() const { return m_frame.IsPaneShown(Pane::Meldungen); }

void InfoWindows::ShowError(const CString& text) {
    // A walk through the project may fail at many entries, and goes on. One window shows all errors at its end.
    m_errors.push_back(text);
    g_Jobs.PostJob(ErrorJob, 0, [this] {
        constexpr size_t Most = 20;
        CString all;
        for (size_t i = 0; i < std::min(m_errors.size(), Most); ++i) all += m_errors[i] + "\r\n";
        if (m_errors.size() > Most)
            all += FormatStr(LoadStr(Str::MoreErrors), {CString(std::to_string(m_errors.size() - Most))});
        m_errors.clear();
        ShowErrorWindow(all.TrimRight(), {}, false);
    });
}

VoucherViewer* InfoWindows::GetViewer() const {
    return &static_cast<CFoto_1&>(m_frame.GetPane(Pane::Dokumentenansicht));
}

bool InfoWindows::IsViewerShown() const { return m_frame.IsPaneShown(Pane::Dokumentenansicht); }

void InfoWindows::ShowViewer() {
    m_frame.ShowPane(Pane::Dokumentenansicht);
    TakeSelection(Pane::Dokumentenansicht);
}

bool InfoWindows::IsViewerInSight() const { return m_frame.GetPane(Pane::Dokumentenansicht).IsSeen(); }

void InfoWindows::FillBelegList(const CString& folder, bool readAgain) {
    static_cast<CBelege&>(m_frame.GetPane(Pane::Belege)).ShowDirectory(folder, readAgain);
}

void InfoWindows::ShowEntry(int pane, CTreeEntry& entry) {
    if (!m_onlyFollower || pane == m_onlyFollower) m_frame.GetPane(pane).ShowEntry(entry);
}

void InfoWindows::ShowBookingsUntil(CTreeEntry& account, const COleDateTime& limit) {
    static_cast<CBuchungen_auf_Konto&>(m_frame.GetPane(Pane::Buchungen_auf_Konto)).ShowKontoBuchungen(account, limit);
    m_frame.ShowPane(Pane::Buchungen_auf_Konto);
}

void InfoWindows::SetFilterText(const CString& text) { m_frame.SetFilterText(text); }

void InfoWindows::SearchBookings(const CString& text) {
    m_frame.ShowPane(Pane::Ubersicht_Buchungen);
    m_frame.GetPane(Pane::Ubersicht_Buchungen).StartSearch(text);
}
