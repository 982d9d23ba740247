#include "vouchers/CFotoObjekt.h"

#include "bookings/Anfragen.h"
#include "bookings/CBuchung.h"
#include "platform/Resources.h"
#include "resources/strings/document_references.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "vouchers/Belegumzug.h"
#include "vouchers/CMarkierung.h"

static CString InBelegverzeichnis(const CTreeEntry& entry, const CString& name) {
    return Ask<CttBelegunterverzeichnis>(entry, {{}, name}).Verzeichnis;
}

CFotoObjekt* CFotoObjekt::Find(CTreeEntry* entry) {
    for (; entry; entry = entry->GetParent())
        if (auto found = dynamic_cast<CFotoObjekt*>(entry)) return found;
    return nullptr;
}

CFilename CFotoObjekt::GetBelegpfad() const { return HasBeleg() ? InBelegverzeichnis(*this, Dokument) : CString(); }

CFilename CFotoObjekt::GetTypedBelegpfad() const {
    const auto typed = GetDocument()->GetTyped(*this);
    return typed ? dynamic_cast<const CFotoObjekt&>(*typed).GetBelegpfad() : GetBelegpfad();
}

CString CFotoObjekt::GetBelegname(const CString& path) const {
    const CString name = GetFileName(path);
    if (path.empty() || IsSameFile(InBelegverzeichnis(*this, name), path)) return name;
    return GetWay(InBelegverzeichnis(*this, {}), path);
}

bool CFotoObjekt::HasBeleg(const CString& path) const { return HasBeleg() && IsSameFile(GetBelegpfad(), path); }

void CFotoObjekt::RefuseWhenLocked() const {
    const CBuchung* booking = IsA<CBuchung>() ? As<CBuchung>() : FindParent<CBuchung>();
    if (booking && !booking->IsEditierbar()) throw CChangeRefused(LoadStr(Str::LockedBookingTakesNoVoucher));
}

CMarkierung& CFotoObjekt::AddMarkierung() {
    RefuseWhenLocked();
    auto& marking = *InsertNew<CMarkierung>(*this);
    // The marking's form does not get the focus: the user is in the middle of drawing.
    if (auto document = GetDocument()) document->UpdateAllViews({.What = Hint::Mark, .Entry = &marking});
    return marking;
}

Kennzeichnungen CFotoObjekt::CollectKennzeichnungen(const CString&) const {
    Kennzeichnungen own;
    for (auto& marking : Markierungen) own.emplace_back(&marking);
    return own;
}

std::string CFotoObjekt::GetShownFromAbove() const { return GetBelegverzeichnisUm(*this); }

void CFotoObjekt::KeepShown(const std::string& fromAbove) { BehalteBelege(*this, fromAbove); }

CString CFotoObjekt::GetScopeOf(const EntryType& child) const {
    return child.IsKindOf(CMarkierung::Type) ? CString(std::to_string(GetId())) : CString();
}
