// Bookings under a name, with nested groups. A group that is not evaluated keeps its bookings out of every figure; a
// fixed one takes no more of them.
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
    // With the groups above it: "2024\Kasse". References find it by that.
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

    // Itself, or a group above it.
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

    // Where the vouchers of its bookings lie.
    CDirectory GetBelegverzeichnis() const;
    // For a voucher that is being scanned: "B_0001.jpg" or the next that is free. Creates the folder.
    CFilename GetNextFilename() const;
    void OpenBelegverzeichnis();

    // Its own bookings move to the group around it, as they are. The empty group stays.
    void Auflosen();
    // Bookings of the group around it move here, as they are.
    void UbernimmBuchungen();
    void UbernimmBuchungen(const CBuchungsuebernahme& conditions);
    // Evaluates it with all groups below and above it.
    void Auswerten();

private:
    bool IstUntergeordnet() const { return GetParent() && GetParent()->IsA<CBuchungsgruppe>(); }
};
