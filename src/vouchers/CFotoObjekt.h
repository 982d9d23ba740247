// An entry that has a voucher, and markings on it: a booking or a document reference. The viewer knows no more of them.
#pragma once

#include <vector>

#include "tree/CTreeEntry.h"
#include "util/CFilename.h"

class CMarkierung;
using Kennzeichnungen = std::vector<WeakEntry<CMarkierung>>;

class CFotoObjekt : public CTreeEntry {
public:
    // The entry itself, or the nearest above it; null where there is none.
    static CFotoObjekt* Find(CTreeEntry* entry);

    CString Dokument;  // see GetBelegname
    ChildList<CMarkierung> Markierungen;

    // The path of the entry's voucher; empty when there is none.
    CFilename GetBelegpfad() const;
    // The path as it will be with what is being typed in the entry's form.
    CFilename GetTypedBelegpfad() const;
    // What Dokument has to hold to name this file: the name where that leads to this very file, else the way to it
    // (GetWay).
    CString GetBelegname(const CString& path) const;
    bool HasBeleg(const CString& path) const;
    // A name of blanks is no voucher.
    bool HasBeleg() const { return !Dokument.Trimmed().empty(); }

    // Throws CChangeRefused when the entry is a locked booking or lies in one. Call it before something is added to the
    // entry.
    void RefuseWhenLocked() const;

    // Called before something is drawn on this file.
    virtual void AttachDokument(const CString& /*path*/) {}
    // Adds an empty marking in front of the others, and selects it.
    CMarkierung& AddMarkierung();
    // Called after the user has drawn a marking.
    virtual void SelectInViews() {}
    // The entry's own markings, as far as they are meant for the file on display.
    virtual Kennzeichnungen CollectKennzeichnungen(const CString& shownFile) const;
    // The inactive markings: those that the bookings of the entry's group have on that file.
    virtual Kennzeichnungen ReleaseKennzeichnungen(const CString& /*shownFile*/) const { return {}; }

    // The folder that its voucher lies in.
    std::string GetShownFromAbove() const override;
    void KeepShown(const std::string& fromAbove) override;
    // A marking means nothing on another voucher.
    CString GetScopeOf(const EntryType& child) const override;
};
