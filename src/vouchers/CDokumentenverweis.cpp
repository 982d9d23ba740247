#include "vouchers/CDokumentenverweis.h"

#include "bookings/CBuchung.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/document_references.h"
#include "tree/Panes.h"
#include "util/Files.h"
#include "vouchers/Beleganzeige.h"

// The first versions held the whole path.
static void AfterRead(CDokumentenverweis& reference, int version) {
    const CFilename file(reference.Dokument);
    if ((version == 1 || version == 2) && GetPathType(file) > PathMissing) reference.Dokument = file.GetName();
}

// clang-format off
const EntryType CDokumentenverweis::Type = Describe<CDokumentenverweis>("Dokumentenverweis")
    .field("Bezeichnung", &CDokumentenverweis::Bezeichnung)
    .field("Dokument", &CDokumentenverweis::Dokument)
    .field("Kommentar", &CDokumentenverweis::Kommentar)
    .children("Markierung", &CDokumentenverweis::Markierungen)
    .record(1, "Bezeichnung, Dokument, Kommentar")
    .record(2).like(1)
    .record(3).like(1).add("Markierung")
    .afterRead(AfterRead)
    .menu(Menu::Dokumentenverweis);
// clang-format on

int CDokumentenverweis::GetImage() const {
    return HasBeleg() ? Img::Dokumentenverweis::WithFile : Img::Dokumentenverweis::WithoutFile;
}

bool CDokumentenverweis::IsOfLockedBooking() const {
    const auto booking = FindParent<CBuchung>();
    return booking && !booking->IsEditierbar();
}

bool CDokumentenverweis::CanAcceptChild(const EntryType& type) const {
    return CTreeEntry::CanAcceptChild(type) && !IsOfLockedBooking();
}

void CDokumentenverweis::OnSelected() {
    CTreeEntry::OnSelected();
    if (const CString path = GetTypedBelegpfad(); !path.empty()) ShowBelegDocument(path, this);
}

void CDokumentenverweis::CheckEntry() {
    auto& panes = Panes::Current();
    if (!panes.AreMeldungenShown()) return;
    panes.RemoveMeldung("9", this);
    if (!HasBeleg()) panes.AddMeldung("9", LoadStr(Str::ReferenceWithoutFile), this);
}
