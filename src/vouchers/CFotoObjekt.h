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

    // Where its voucher lies; empty when it has none.
    CFilename GetBelegpfad() const;
    // As it will be with what is being typed in its form.
    CFilename GetTypedBelegpfad() const;
    // What Dokument has to hold to name this file: the name where that leads to this very file, else the full path.
    CString GetBelegname(const CString& path) const;
    bool HasBeleg(const CString& path) const;
    // Blanks are none.
    bool HasBeleg() const { return !Dokument.Trimmed().empty(); }

    // Throws CChangeRefused when the booking that it is, or lies in, is locked. What adds to it asks this first.
    void RefuseWhenLocked() const;

    // Before something is drawn on this file.
    virtual void AttachDokument(const CString& /*path*/) {}
    // An empty one, in front of the others and selected.
    CMarkierung& AddMarkierung();
    // After the user has drawn it.
    virtual void SelectInViews() {}
    // Its own markings, as far as they are meant for the file on display.
    virtual Kennzeichnungen CollectKennzeichnungen(const CString& shownFile) const;
    // The inactive ones: those that the bookings of its group have on that file.
    virtual Kennzeichnungen ReleaseKennzeichnungen(const CString& /*shownFile*/) const { return {}; }

    // The folder that its voucher lies in.
    std::string GetShownFromAbove() const override;
    void KeepShown(const std::string& fromAbove) override;
    // A marking means nothing on another voucher.
    CString GetScopeOf(const EntryType& child) const override;
};
