// The root of a project: the client's master data, the counters, and the filter that decides which bookings count.
#pragma once

#include "accounts/Kontoverweis.h"
#include "project/Buchungsfilter.h"
#include "tree/ProjectRoot.h"

class COrdner_Bericht;
class COrdner_Buchungen;
class COrdner_Buchungsstapel;
class COrdner_Klassifizierung;
class COrdner_Konten;
class COrdner_Kostenstelle;
class COrdner_Muster;

class CProjekt : public ProjectRoot {
public:
    CProjekt();
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }

    CString Bezeichnung = "Pesk";
    bool Datumsbereich = false;
    COleDateTime min__Datum, max__Datum;  // whole days
    CString Name_kurz, Name_lang, erweiterter_Mandantenname, PLZ, Ort, Strase, Art_des_Unternehmens;
    CString Nummer, Finanzamtbezeichnung, Steuernummer, Umsatzsteuer_ID_Land, Umsatzsteuer_ID_Nummer;
    CString Wahrung, Programmversion, Kommentar;
    int nachste_Belegnummer = 1;  // the last one handed out
    int Buchungs_ID = 0, Buchungsstapel_ID = 0;
    CString Beleg_Unterverzeichnis;
    bool Filtern_nach_Kostenstelle = false;
    int Kostenstelle_ID = 0;
    CString Kostenstelle;
    // The opening account of the last year's end, or of the example: a booking against it carries a balance, and is no
    // sale. Records hold its identity alone, where older versions keep an unused number, and XML files its name.
    Kontoverweis Eroeffnungskonto;

    ChildList<COrdner_Buchungen> Ordner_Buchungen;
    ChildList<COrdner_Konten> Ordner_Konten;
    ChildList<COrdner_Klassifizierung> Ordner_Klassifizierung;
    ChildList<COrdner_Kostenstelle> Ordner_Kostenstelle;  // of old records
    ChildList<COrdner_Bericht> Ordner_Bericht;
    ChildList<COrdner_Muster> Ordner_Muster;
    ChildList<COrdner_Buchungsstapel> Ordner_Buchungsstapel;

    // The batch that new bookings join: the first entry of the first folder, else 0. All others are locked.
    int GetAktuelleBuchungsstapelId() const;

    bool IsInDatumsbereich(const COleDateTime& date) const;
    // Whether a booking may get this date without a question: also one day behind the range.
    bool CheckEingabedatum(const COleDateTime& date) const;

    // The filter. Bookings keep the answers as flags.
    bool IsBuchungImFilter(const CBuchung& booking) const { return Buchungsfilter(*this).IsImFilter(booking); }
    bool IsBuchungVorDatumsbereich(const CBuchung& booking) const {
        return Buchungsfilter(*this).IsVorDatumsbereich(booking);
    }
    // Applies the filter to a booking that is new or was changed, with those below it.
    void ApplyFilter(CBuchung& booking) const;
    // Applies the filter to all bookings in one walk, or to those that came or changed since; the ledger does that
    // whenever it is asked.
    void ApplyFilter();
    // The same, and shows it, also in the caption bar. This happens by itself soon after every change in the tree. Call
    // it only where that is too late, or after writing to the filter of a classification folder, which is no change of
    // the project.
    void UpdateFilter();
    // Shows in the caption bar what is filtered by.
    void UpdateFilterCaption() const;

    // Fills the placeholders of a report's headers and footers: "[Ort]", "[max. Datum]", "[Druckdatum]" …
    CString ReplaceProjektPlatzhalter(CString text) const;

    void OnChanged(const CTreeEntry& before) override;
    std::function<void()> KeepBelow() override;
    void OnSelected() override;
    void OnDeselected() override { UpdateFilter(); }
    // A new project gets the folders that it lacks.
    void OnCreated() override;
    void SetDatum(const COleDateTime& date) override;

    // The root itself can't be deleted, copied or replaced.
    bool OnCommand(int command) override;
    bool OnUpdateCommandUI(CCmdUI& command) override;

    void AfterReading() override;
    void AfterOpening() override;
    void AfterChanges() override { UpdateFilter(); }
    void BeforeSaving() override;
    // The exports that run with every save (export/Exportlauf.cpp).
    void AfterSaving() override;

private:
    void RefreshPanes();

    Buchungsfilter m_filter;       // the filter that the bookings' flags are from
    uint64_t m_filteredAt = 0;     // the document's change count then
    bool m_filterMoved = false;    // flags have changed, and are not shown yet
    bool m_wurdeGetestet = false;  // opened from a file
};
