// A booking: one amount from a debit account to a credit account, each side optionally split by a percentage to a
// further account.
#pragma once

#include <array>

#include "accounts/Kontoverweis.h"
#include "classification/CBuchungsklassifizierung.h"
#include "tree/EntryType.h"
#include "vouchers/CFotoObjekt.h"

class CDokumentenverweis;
class CUmbuchung__prozentual_;
class Cabhangige_Buchung;

// The accounts of a booking. Each side has a main account and one that takes the split part.
enum Kontorolle { Soll, Haben, SollSplit, HabenSplit };
inline constexpr std::array Kontorollen = {Soll, Haben, SollSplit, HabenSplit};
inline bool IsSplit(Kontorolle role) { return role >= SollSplit; }
// The side (Soll or Haben) that a role belongs to, and the split account of a side.
inline Kontorolle GetSeite(Kontorolle role) { return static_cast<Kontorolle>(role & 1); }
inline Kontorolle GetSplit(Kontorolle side) { return static_cast<Kontorolle>(side + 2); }
// The same kind of account on the other side.
inline Kontorolle GetGegenseite(Kontorolle role) { return static_cast<Kontorolle>(role ^ 1); }
inline bool IsSollseite(Kontorolle role) { return role == Soll || role == SollSplit; }

class CBuchung : public CFotoObjekt {
public:
    CBuchung();
    static const EntryType Type;
    PropertyReader GetPropertyReader(const CString& name) const override;
    bool SetProperty(const CString& name, const CString& value) override;
    void ReplaceFields(CString& text) const override;

    int ID = 0;
    COleDateTime Datum;  // the booking's own; not valid when it has none
    bool ubernehmen = false;
    CString Buchungstext;
    bool Buchungstext_ubernehmen = false;
    CString Belegnummer;
    bool Belegnummer_ubernehmen = false;
    double Betrag_als_Zahl = 0;
    bool Formel = false;
    CString SBetrag;
    std::array<Kontoverweis, 4> Konten;  // by Kontorolle
    std::array<double, 2> Split = {};    // percentages, by side
    bool ist_offener_Posten = false;
    bool uberpruft = false, angenommen = false;
    COleDateTime uberpruft_am, angenommen_am, erfasst_am;
    static constexpr int OhneStapel = -1;  // the booking joins the current batch when it enters a project
    int Buchungsstapel = OhneStapel;
    CString Kommentar;
    std::vector<CBuchungsklassifizierung> Klassifizierungen;
    int KostenstelleId = 0;
    CString Kostenstelle;  // of old records
    CString Info;
    ChildList<CBuchung> Unterbuchungen;
    ChildList<CDokumentenverweis> Dokumentenverweise;
    ChildList<Cabhangige_Buchung> AbhaengigeBuchungen;

    // Set by the project's filter: whether the booking counts in the date range, or before it, and whether it may be
    // edited.
    bool IstImFilter = false, IstVorDatumsbereich = false, IstAenderbar = false;
    bool IstNeu = false;
    // The booking was made from a template: the rules for it and for all below it wait until the user has chosen its
    // accounts.
    bool KommtAusMuster = false;

    // In records, this day means that the date comes from above.
    static COleDateTime GetMarkerDate() { return {1999, 1, 1}; }
    // The values that hold for the booking: its own, or taken over from above.
    COleDateTime GetDatum() const;
    CString GetBuchungstext() const;
    CString GetBelegnummer() const;
    // The booking's own text with that of the booking above filled in, line by line as in its form.
    CString GetAusgeschriebenenText() const;
    // The names of the groups that the booking lies in, as in "2024/Kasse".
    CString GetBuchungsordnerString() const;
    // The text on one line, for lists and reports.
    CString GetBuchungstextAufgeloest(const CString& lineBreak = "/") const;

    // The first value that the booking has for the classification folder of this name; null when there is none.
    const CBuchungsklassifizierung* FindKlassenwert(const CString& klasse) const;

    // An amount, and whether all that it is computed from could be read.
    struct Summe {
        double Betrag = 0;
        bool Vollstandig = true;
    };
    static Summe Unlesbar() { return {-999999, false}; }
    // The gross amount. There is none where the number or formula can't be read, or where a formula divides by zero or
    // builds on such an amount: GetBetrag then answers the marker of Unlesbar, and TryGetBetrag nothing, so that sums
    // can leave the booking out.
    double GetBetrag() const;
    std::optional<double> TryGetBetrag() const;
    Summe BerechneBetrag() const;
    // The amount comes from the formula, not from the number.
    bool HatFormel() const { return Formel && !SBetrag.empty(); }
    // The formula reads the amount of the booking above.
    bool LiestObereBuchung() const;
    // What the formula gives now, without asking the ledger for it.
    Summe WerteFormelAus() const;
    // The sum of the bookings below; with a side, what they add to this booking's account of that side.
    Summe GetSummeUnterbuchungen(std::optional<Kontorolle> side = {}) const;
    // For a copy with what is being typed, the booking in the tree; else the booking itself.
    const CBuchung& GetOriginal() const;
    // What the account in this role gets. A main account gets the amount less the split part, so the two always add up
    // to the amount.
    int64_t GetCents(Kontorolle role) const;
    static int64_t SplitCents(int64_t amount, double percentage, Kontorolle role);

    CKonto* GetKonto(Kontorolle role) const { return Konten[role].Ref.Get(*this); }
    // The linked account's caption, else the text.
    CString GetKontoText(Kontorolle role) const { return Konten[role].Ref.GetCaption(); }
    void SetKonto(Kontorolle role, const CString& text) { Konten[role].Ref.SetText(text); }
    CString GetKontonummer(Kontorolle role) const { return Konten[role].GetKontonummer(*this); }
    // A debit or a credit account is entered, whether it exists or not.
    bool NenntKonto() const { return !Konten[Soll].Ref.GetText().empty() || !Konten[Haben].Ref.GetText().empty(); }
    // Orders bookings by day, then by number.
    double GetSortKey() const;

    // How the booking shows itself. What follows is in CBuchung_Verhalten.cpp where no other file is named.
    CString GetCaption() const override;
    int GetImage() const override;
    // Fills Info, which is stored, with the findings.
    void PrepareDisplay() override;
    bool IstUntergeordnet() const { return FindParent<CBuchung>() != nullptr; }
    // The outermost booking above this one, or this one when there is none.
    CBuchung& GetObersteBuchung() const;

    // The checks (CBuchung_Pruefung.cpp). An empty booking is not faulty yet.
    bool IsFehlerhaft() const;
    // What is wrong, for the form to show: a line each.
    CString GetFindings() const;
    void CheckEntry() override;

    // Applies the rules of the booking's groups and accounts (rules/Regeln.cpp). They fill in what the booking leaves
    // empty, unless it is locked. "before" is the booking as it was until now. With it, an account is asked only if its
    // field did not name it yet, and the groups only if the booking named neither a debit nor a credit account.
    void ApplyRegeln(const CBuchung* before = nullptr);
    // Applies the rules where the options say so, once the booking has an amount: those of each account that the user
    // has entered in its form, or that a template has put into a new booking.
    void OnFormCommitted(const CTreeEntry* before) override;
    // True when the booking breaks a rule of its split accounts or its groups; each such rule adds a line to the
    // findings.
    bool CheckRegeln(CString* findings = nullptr) const;
    // Whether the booking differs from a debit rule of its debit account, or a credit rule of its credit account.
    bool VerletztKontoregel(Kontorolle side) const;

    // The formula adds up the bookings below.
    bool SummiertUnterbuchungen() const;
    // The edit lock: accepted bookings and those of earlier batches are closed, with all that they add up. The switch
    // ENTSPERREN lifts it.
    bool IstGesperrt() const;
    bool IsEditierbar() const override;
    // What locks the booking, as a line for its form; empty while nothing does.
    CString GetSperrgrund() const;
    // Also refuses bookings outside the filter, unless they are new.
    bool CanChange() const override;
    // A closed booking further down also keeps this one from being deleted.
    bool CanDelete() override;
    // A closed booking takes no re-postings and no references, not even while it is new, and no bookings that it
    // would add up.
    bool CanAcceptChild(const EntryType& type) const override;

    void OnCopyCreated(bool moved) override;
    void OnInserted() override;
    void OnCreated() override;
    void OnImported() override { JoinProject(); }
    void OnChanged(const CTreeEntry& before) override;
    std::function<void()> KeepBelow() override;
    void OnMoved() override { UpdateFilterStatus(); }
    // A booking that leaves the booking above it keeps what it took from there as its own.
    std::string GetShownFromAbove() const override;
    void KeepShown(const std::string& fromAbove) override;
    void OnDelete() override;
    void OnSelected() override;
    void OnDeselected() override;
    void SetDatum(const COleDateTime& date) override;

    // Exchanges debit and credit, also in everything below the booking. Doing it again takes it back.
    void Stornieren();
    // Values from old files and other programs may name a class by its number alone: they get its title and identity.
    void ErkenneKlassifizierungen();
    // Makes date, text and voucher number the booking's own once no booking is above it any more.
    void BeendeUbernahme();
    // Makes this file the booking's voucher (Dokument). Where the group says so, its name gives the voucher number.
    void UbernimmBeleg(const CString& name);

    // For the viewer and the commands about its voucher (vouchers/Buchungsbelege.cpp).
    void AttachDokument(const CString& path) override;
    void SelectInViews() override;
    Kennzeichnungen CollectKennzeichnungen(const CString& shownFile) const override;
    Kennzeichnungen ReleaseKennzeichnungen(const CString& shownFile) const override;
    // Adds a reference to this file behind the others.
    void AlsDokumentenverweis(const CString& path);
    void ShowDokumentInExplorer();

private:
    void JoinProject();
    void UpdateFilterStatus();
    // Fills in missing accounts by the rules of the groups, also in the bookings below (rules/Gruppenregeln.cpp).
    void KontenUebernehmen();
    void UbernimmLetztenBeleg();
    void UpdateKlassifizierungen();

    bool m_copy = false;
    bool m_isAsked = false;  // the rules of its accounts count as asked: see OnFormCommitted
    friend class Hauptbuch;
    int m_hauptbuchSlot = -1;  // the booking's place in Hauptbuch::Data::Entries
};
