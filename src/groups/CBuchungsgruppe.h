// Bookings under a name, with nested groups. A group that is not evaluated keeps its bookings out of every figure; a
// fixed group takes no more bookings.
#pragma once

#include "bookings/CBuchung.h"
#include "util/CDirectory.h"
#include "vouchers/Belegumzug.h"

class CDokumentenverweis;
class CExport;
class CImport_aus_Textdatei;
class COrdner_Muster;
class COrdner_Regel_Buchungsgruppe;
struct CBuchungsuebernahme;

class CBuchungsgruppe : public CTreeEntry {
public:
    CBuchungsgruppe();
    static const EntryType Type;
    CString GetCaption() const override { return Bezeichnung; }
    // The name with those of the groups above: "2024\Kasse". References find the group by this title.
    CString GetTitle() const override;
    int GetImage() const override;
    bool IsEvaluated() const override { return auswerten; }

    CString Bezeichnung;
    bool auswerten = true;
    CString Beleg_Unterverzeichnis;
    bool Belegnummer_aus_Belegdateinamen_ubernehmen = false;
    CString Kommentar;
    CString Dokument;  // of old records
    bool fixiert = false;
    COleDateTime fixiert_am;

    ChildList<CBuchung> Buchungen;
    ChildList<CBuchungsgruppe> Buchungsgruppen;
    ChildList<CImport_aus_Textdatei> Importe;
    ChildList<CExport> Exporte;
    ChildList<COrdner_Muster> Ordner_Muster;
    ChildList<COrdner_Regel_Buchungsgruppe> Ordner_Regel_Buchungsgruppe;
    ChildList<CDokumentenverweis> Dokumentenverweise;

    // Whether this group is fixed, or one above it.
    bool IstFixiert() const;
    // Neither fixed groups nor locked bookings may go; the switch ENTSPERREN lifts both.
    bool CanDelete() override;
    bool CanAcceptChild(const EntryType& type) const override;
    void OnChanged(const CTreeEntry& before) override;
    void OnSelected() override;
    void SetDatum(const COleDateTime& date) override;
    std::function<void()> KeepBelow() override;
    std::string GetShownFromAbove() const override { return GetBelegverzeichnisUm(*this); }
    void KeepShown(const std::string& fromAbove) override { BehalteBelege(*this, fromAbove); }

    // Where the vouchers of the group's bookings lie.
    CDirectory GetBelegverzeichnis() const;
    // For a voucher that is being scanned: "B_0001.jpg" or the next that is free. Creates the folder.
    CFilename GetNextFilename() const;
    void OpenBelegverzeichnis();

    // Moves the group's own bookings to the group around it, as they are. The empty group stays.
    void Auflosen();
    // Moves bookings of the group around this one here, as they are.
    void UbernimmBuchungen();
    void UbernimmBuchungen(const CBuchungsuebernahme& conditions);
    // Has this group evaluated, with all groups below and above it.
    void Auswerten();

private:
    bool IstUntergeordnet() const { return GetParent() && GetParent()->IsA<CBuchungsgruppe>(); }
};
