#include "vouchers/Beleganzeige.h"

#include "bookings/Anfragen.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "platform/UserInterface.h"
#include "resources/strings/document_references.h"
#include "tree/Panes.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

const CString ShowJob = "jbShowDocument", SelectedJob = "jbBuchungSelected";

// Whether "jbBuchungSelected" is still to show its booking's voucher: not once another one was asked for.
bool g_bookingIsDue = false;
// The project that the viewer got its voucher from. Only compared, since it may be gone.
const CTreeDocument* g_shownFor = nullptr;

void DropWhatWaits() {
    g_Jobs.RemoveJob(ShowJob);
    g_bookingIsDue = false;
}

void Show(const CString& path, CFotoObjekt* object, VoucherViewer::Showing how) {
    auto& panes = Panes::Current();
    if (!panes.IsViewerShown()) return;
    g_Session.g_strLastBeleg = path;
    g_shownFor = object ? object->GetDocument() : g_Session.ActiveDocument;
    panes.GetViewer()->ShowDocument(path, object, how);
}

void OnBuchungSelected(CBuchung& booking) {
    auto& panes = Panes::Current();
    if (!panes.FollowSelection()) return;
    panes.FillBelegList(Ask<CttBelegunterverzeichnis>(booking).Verzeichnis, false);
    if (!std::exchange(g_bookingIsDue, false) || !panes.IsViewerShown()) return;
    const CString path = booking.GetTypedBelegpfad();
    if (path.empty()) return panes.GetViewer()->SetDocumentObject(&booking);
    g_Jobs.RemoveJob(ShowJob);
    Show(path, &booking, VoucherViewer::Following);
}

void ShowNothing() {
    g_shownFor = nullptr;
    g_Session.g_strLastBeleg.clear();
    if (auto viewer = Panes::Current().GetViewer()) viewer->ShowPlaceholder();
}

// clang-format off
const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop([](CBuchungsgruppe& g, CttZeigeBelegverzeichnis&) {
        Panes::Current().FillBelegList(g.GetBelegverzeichnis(), true);
        return true;
    });
// clang-format on

}  // namespace

void ShowBelegDocument(const CString& path, CFotoObjekt* object) {
    DropWhatWaits();
    Show(path, object, VoucherViewer::Asked);
}

void PostShowDocument(const CString& path, CFotoObjekt* object) {
    DropWhatWaits();
    g_Jobs.PostJob(ShowJob, 300, [path, object = WeakEntry(object)] {
        if (!object.IsGone()) Show(path, object.get(), VoucherViewer::Following);
    });
}

void HideBelegDocument() {
    DropWhatWaits();
    ShowNothing();
}

void HideBelegOf(const CTreeDocument& project) {
    if (g_shownFor == &project) ShowNothing();
}

CString GetShownBeleg() {
    auto& panes = Panes::Current();
    return panes.IsViewerShown() ? panes.GetViewer()->GetShownFile() : CString();
}

CString TakeShownBeleg() {
    if (Panes::Current().IsViewerShown()) return GetShownBeleg();
    Panes::Current().ShowViewer();
    return {};
}

void OpenBelegDocument(const CString& path) {
    // Only this very file: a name with "*" or "?" does not stand for others here.
    if (GetPathType(path) <= PathMissing) throw CFileException(FormatStr(LoadStr(Str::VoucherFileMissing), path));
    if (!UserInterface::Current().OpenWithDesktop(path))
        throw CFileException(FormatStr(LoadStr(Str::CannotOpenVoucher), path));
}

void FollowBuchung(CBuchung& booking) {
    DropWhatWaits();
    if (auto& panes = Panes::Current(); panes.IsViewerShown()) {
        auto& viewer = *panes.GetViewer();
        const CFilename path = booking.GetTypedBelegpfad();
        // Until the booking's own voucher comes, drawing would give it that of the booking before.
        viewer.SetDocumentObject(path.empty() || path == viewer.GetShownFile() ? &booking : nullptr);
        if (!path.empty()) PostShowDocument(path, &booking);
    }
    PostBuchungSelected(booking);
}

void PostBuchungSelected(CBuchung& booking) {
    g_bookingIsDue = true;
    g_Jobs.PostJob(SelectedJob, 500, [booking = WeakEntry(&booking)] {
        if (booking) OnBuchungSelected(*booking);
    });
}

void RemoveBuchungSelected() {
    DropWhatWaits();
    g_Jobs.RemoveJob(SelectedJob);
}

void PostBelegfensterAktualisieren() {
    g_Jobs.PostJob("Belegfenster_aktualisieren", 100, [] {
        if (g_Session.SelectedEntry) Ask<CttZeigeBelegverzeichnis>(*g_Session.SelectedEntry);
    });
}
