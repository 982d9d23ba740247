// What a booking does for the viewer and for the commands about its voucher.
#include "groups/CBuchungsgruppe.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "vouchers/CDokumentenverweis.h"
#include "vouchers/CMarkierung.h"

void CBuchung::AttachDokument(const CString& path) {
    RefuseWhenLocked();
    if (!HasBeleg(path)) ChangeEntry(*this, [&] { Dokument = GetBelegname(path); });
}

void CBuchung::SelectInViews() {
    if (auto document = GetDocument()) document->UpdateAllViews({.What = Hint::Mark, .Entry = this});
}

Kennzeichnungen CBuchung::CollectKennzeichnungen(const CString& shownFile) const {
    if (Markierungen.IsEmpty() || !HasBeleg(shownFile)) return {};
    return CFotoObjekt::CollectKennzeichnungen(shownFile);
}

Kennzeichnungen CBuchung::ReleaseKennzeichnungen(const CString& shownFile) const {
    Kennzeichnungen all;
    if (auto group = FindParent<CBuchungsgruppe>())
        ForEach<CBuchung>(*group, [&](const CBuchung& booking) {
            std::ranges::move(booking.CollectKennzeichnungen(shownFile), std::back_inserter(all));
        });
    return all;
}

void CBuchung::AlsDokumentenverweis(const CString& path) {
    RefuseWhenLocked();
    auto reference = std::make_unique<CDokumentenverweis>();
    // A reference has no folder of its own, so the booking's name for the file serves it too.
    reference->Dokument = GetBelegname(path);
    InsertChild(*this, std::move(reference), {.Index = -1});
}

void CBuchung::ShowDokumentInExplorer() {
    if (auto path = GetBelegpfad(); GetPathType(path) > PathMissing) UserInterface::Current().ShowInFolder(path);
}
