// The report of an account journal: with debit and credit, or with one signed amount.
#include "accounts/Kontojournal.h"
#include "classification/COrdner_Klassifizierung.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "output/Berichtsrahmen.h"
#include "output/CBericht.h"
#include "project/CProjekt.h"
#include "reports/Buchungstabelle.h"
#include "reports/CKonto_Journal.h"
#include "resources/strings/journal_reports.h"
#include "resources/strings/wording.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

using Posting = Hauptbuch::JournalPosting;

// Empty where the booking's amount can't be read.
CString GetAmountCell(const Posting& posting, int sign = 1) {
    return posting.Betrag ? CentsStr(sign * posting.Cents) : CString();
}

// The cells that every row begins with.
struct RowStart {
    CString Datum, Nummer, Text;

    explicit RowStart(const Posting& posting) : Datum(DateStr(posting.Buchung->GetDatum())) {
        auto& booking = posting.Umbuchung ? posting.Buchung->GetObersteBuchung() : *posting.Buchung;
        Nummer = booking.GetBelegnummer();
        Text =
            CutBuchungstext(posting.Umbuchung ? posting.Umbuchung->Bezeichnung + "(" + booking.GetBuchungstext() + ")"
                                              : booking.GetBuchungstextAufgeloest());
    }
};

class JournalWriter {
public:
    JournalWriter(const CKonto_Journal& journal, const CProjekt& project, CBericht& bericht)
        : m_journal(journal),
          m_project(project),
          m_bericht(bericht),
          m_buch(Hauptbuch::Get(*project.GetDocument())),
          m_table(MakeTable()) {}

    void WriteProject() {
        ForEachBuchung(m_buch.GetJournal(), [this](Postings postings) { AddBookingOfProject(postings); });
    }

    void WriteAccount(const CKonto& konto) {
        const auto salden = m_buch.GetSalden(konto);
        const bool bestand = m_journal.Anfangs__Endbestand_anzeigen, carriesIn = bestand || HasOneAmount();
        int64_t saldo = carriesIn ? salden.Alt.GetSaldo() : 0;
        int unlesbare = carriesIn ? m_buch.CountUnlesbareAlt(konto) : 0;

        if (bestand) AddBestand(m_project.min__Datum, Str::AccountJournalOpening, saldo);
        if (bestand && !HasOneAmount()) m_table.AddRow({""});
        ForEachBuchung(m_buch.GetJournal(konto), [&](Postings postings) {
            unlesbare += !postings[0].Betrag;
            for (auto& posting : postings) {
                saldo += IsSollseite(posting.Rolle) ? posting.Cents : -posting.Cents;
                const CString shown = CentsStr(GetVorzeichen() * saldo);
                HasOneAmount() ? AddAmountRow(posting, shown) : AddSideRow(posting, shown);
            }
        });
        if (!HasOneAmount()) AddEnd(salden);
        if (unlesbare) m_bericht.AddText(UnlesbareStr(unlesbare));
    }

private:
    bool HasOneAmount() const { return m_journal.nur_fur_Konto && m_journal.Soll_und_Haben_nicht_anzeigen; }
    int GetVorzeichen() const { return HasOneAmount() && m_journal.Negativ ? -1 : 1; }

    Buchungstabelle MakeTable() const {
        constexpr auto Left = CB_Tabelle::Left, Apart = CB_Tabelle::RightApart;
        std::vector<Buchungstabelle::Klasse> klassen;
        if (m_journal.Kostenstelle_ausgeben)
            for (auto& folder : m_project.Ordner_Klassifizierung)
                klassen.push_back(
                    {folder.Bezeichnung, folder.Bezeichnung, m_journal.maximale_Zeichenanzahl_Kostenstelle, Left});
        auto state = [&](StringId title) { return m_journal.Status_ausgeben ? std::optional(title) : std::nullopt; };
        if (HasOneAmount())
            return {m_bericht,
                    {{"Datum", Str::BalanceJournalDate, Left},
                     {"Nr", Str::BalanceJournalNumber, Left},
                     {"Text", Str::BalanceJournalText, Left},
                     {"Betrag", Str::BalanceJournalAmount},
                     {"Saldo", Str::BalanceJournalBalance}},
                    klassen,
                    state(Str::BalanceJournalState)};
        return {m_bericht,
                {{"Datum", Str::AccountJournalDate, Left},
                 {"Nr", Str::AccountJournalNumber, Left},
                 {"Text", Str::AccountJournalText, Left},
                 {"Soll", Str::AccountJournalDebit},
                 {"Haben", Str::AccountJournalCredit},
                 {"Saldo", Str::AccountJournalBalance},
                 {"Sollkonto", Str::AccountJournalDebitAccount, Apart},
                 {"Habenkonto", Str::AccountJournalCreditAccount, Apart}},
                klassen,
                state(Str::AccountJournalState)};
    }

    // A plain booking has one row. A split one has the whole of the other side first, in the balance column, and then
    // its parts.
    void AddBookingOfProject(Postings postings) {
        std::array<bool, Kontorollen.size()> posts = {};
        for (auto& posting : postings)
            if (!posting.Umbuchung) posts[posting.Rolle] = true;
        for (Kontorolle side : {Soll, Haben})
            if (posts[GetSplit(GetGegenseite(side))]) AddSummary(postings[0], side);

        auto hasRow = posts;
        hasRow[Soll] &= !posts[HabenSplit];
        hasRow[Haben] &= !posts[SollSplit] && !hasRow[Soll];
        for (auto& posting : postings)
            if (posting.Umbuchung || hasRow[posting.Rolle]) AddSideRow(posting, {});
    }

    void AddSummary(Posting own, Kontorolle side) {
        own.Cents = CBuchung::SplitCents(own.Betrag.value_or(0), own.Buchung->Split[side], side);
        const RowStart start(own);
        m_table.AddRow({start.Datum, start.Nummer, start.Text, "", "", GetAmountCell(own)});
        CompleteRow(own);
    }

    void AddSideRow(const Posting& posting, const CString& saldo) {
        auto getNumber = [&](Kontorolle side) {
            if (posting.Umbuchung) return posting.Umbuchung->GetKontonummer(side);
            return posting.Buchung->GetKontonummer(posting.Rolle == GetSplit(side) ? posting.Rolle : side);
        };
        const RowStart start(posting);
        const CString amount = GetAmountCell(posting), none;
        const bool debit = IsSollseite(posting.Rolle);
        m_table.AddRow({start.Datum, start.Nummer, start.Text, debit ? amount : none, debit ? none : amount, saldo,
                        getNumber(Soll), getNumber(Haben)});
        CompleteRow(posting);
    }

    void AddAmountRow(const Posting& posting, const CString& saldo) {
        const RowStart start(posting);
        const int sign = IsSollseite(posting.Rolle) ? GetVorzeichen() : -GetVorzeichen();
        m_table.AddRow({start.Datum, start.Nummer, start.Text, GetAmountCell(posting, sign), saldo});
        CompleteRow(posting);
    }

    void CompleteRow(const Posting& posting) {
        m_table.AddKlassen(*posting.Buchung);
        if (!posting.Umbuchung) m_table.AddStatus(*posting.Buchung);
    }

    void AddBestand(const COleDateTime& date, StringId name, int64_t saldo) {
        const CString text = CutBuchungstext(LoadStr(name)), shown = CentsStr(GetVorzeichen() * saldo);
        if (HasOneAmount())
            m_table.AddSumRow({DateStr(date), "", text, "", shown});
        else
            m_table.AddSumRow({DateStr(date), "", text, "", "", shown});
    }

    void AddEnd(const Hauptbuch::Salden& salden) {
        if (m_journal.Anfangs__Endbestand_anzeigen) {
            m_table.AddRow({""});
            return AddBestand(m_project.max__Datum, Str::AccountJournalClosing, salden.GetNeu());
        }
        auto& sum = salden.Bewegung;
        m_table.AddSumRow(
            {"", "", LoadStr(Str::Total), CentsStr(sum.Soll), CentsStr(sum.Haben), CentsStr(sum.GetSaldo())});
    }

    const CKonto_Journal& m_journal;
    const CProjekt& m_project;
    CBericht& m_bericht;
    Hauptbuch& m_buch;
    Buchungstabelle m_table;
};

}  // namespace

void CKonto_Journal::BuildBericht(CBericht& bericht) const {
    SetBerichtsrahmen(bericht, *this);
    bericht.AddUeberschrift(GetCaption());
    AddBereichsauswahl(bericht, *this);
    auto project = FindParent<CProjekt>();
    if (!project || !GetDocument()) return;
    if (!nur_fur_Konto) return JournalWriter(*this, *project, bericht).WriteProject();

    auto konto = GetKonto();
    if (!konto) return AddMeldung(bericht, LoadStr(Str::AccountJournalNeedsAccount));
    if (Anfangs__Endbestand_anzeigen && !project->Datumsbereich)
        return AddMeldung(bericht, LoadStr(Str::AccountJournalNeedsRange));
    if (!Anfangs__Endbestand_anzeigen && !Soll_und_Haben_nicht_anzeigen) AddVorsaldo(bericht, *konto);
    JournalWriter(*this, *project, bericht).WriteAccount(*konto);
}
