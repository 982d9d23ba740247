// A way to classify bookings, with its classes, and the filter that lets only bookings of one class count.
#pragma once

#include "classification/CKlassifizierung.h"

class CExport;
class CImport_aus_Textdatei;

class COrdner_Klassifizierung : public CTreeEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;
    // By this title, references in files find the folder.
    CString GetTitle() const override;
    void TakeFreeNumbers() override;
    // No booking carries the copy's name yet, so its filter would hide them all.
    void OnCopyCreated(bool) override { Filtern = false; }
    // Classes are copied and dragged only among folders of one name, whose bookings they can stand for.
    CString GetScopeOf(const EntryType& child) const override {
        return child.IsKindOf(CKlassifizierung::Type) ? Bezeichnung : CString();
    }
    void OnChanged(const CTreeEntry& before) override;

    CString Bezeichnung;
    bool Filtern = false;
    CString Auswahl;  // the title of the class that the filter lets pass
    // The class that Auswahl names; null when there is none.
    CKlassifizierung* GetAuswahl() { return FindKlassifizierung(Auswahl); }
    // The titles of all classes, in the order of the tree: what a picker offers.
    std::vector<CString> GetTitles();
    // The first class with this title, in the order of the tree.
    CKlassifizierung* FindKlassifizierung(const CString& title);
    // The title of the one class that has this text as its title or else as its number; any other text as it is.
    CString CompleteTitle(const CString& text);
    // Bookings, templates and the filter that named the class by its old title get the new one.
    void OnTitelGeaendert(const CKlassifizierung& changed, const CKlassifizierung& before);

    ChildList<CKlassifizierung> Klassifizierungen;
    ChildList<CExport> Exporte;
    ChildList<CImport_aus_Textdatei> Importe;

private:
    // Whether another folder of the project bears this name.
    bool IsNameVergeben(const CString& name) const;
    void MakeNameUnique();
};
