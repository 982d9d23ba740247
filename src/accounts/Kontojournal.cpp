#include "accounts/Kontojournal.h"

#include "accounts/CKonto.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "output/Berichtsrahmen.h"
#include "output/CB_Tabelle.h"
#include "output/CBericht.h"
#include "platform/Resources.h"
#include "resources/strings/journal.h"
#include "resources/strings/wording.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

using Posting = Hauptbuch::JournalPosting;

// Writes the rows of one booking.
class BookingRows {
public:
    BookingRows(CKontoReport& journal, Postings postings)
        : m_journal(journal), m_postings(postings), m_booking(*postings[0].Buchung), m_amount(postings[0].Betrag) {}

    void Write(bool splitDetails) {
        if (!m_amount) ++m_journal.Unlesbare;
        if (splitDetails && std::ranges::any_of(m_postings, [&](auto& p) { return GetSplitAgainst(p) != 0; }))
            AddSummary();
        for (auto& posting : m_postings)
            if (!posting.Umbuchung) AddOwn(posting, splitDetails);
        for (Kontorolle side : {Soll, Haben})
            for (auto& posting : m_postings)
                if (posting.Umbuchung && posting.Rolle == side) AddUmbuchung(posting);
    }

private:
    int64_t GetCents(Kontorolle role) const {
        return CBuchung::SplitCents(m_amount.value_or(0), m_booking.Split[GetSeite(role)], role);
    }
    // What the other side splits off, seen from one of the booking's main accounts.
    int64_t GetSplitAgainst(const Posting& posting) const {
        return posting.Umbuchung || IsSplit(posting.Rolle) ? 0 : GetCents(GetSplit(GetGegenseite(posting.Rolle)));
    }

    void AddSummary() {
        auto& row = AddRow(nullptr);
        row.Art = CKontoReportItem::Summary;
        const int64_t soll = GetCents(Soll), haben = GetCents(Haben);
        // Compared without their signs, so that a negative amount stands on the side of its parts.
        if (std::abs(soll) > std::abs(haben)) row.Soll = soll;
        if (std::abs(haben) > std::abs(soll)) row.Haben = haben;
    }

    void AddOwn(const Posting& posting, bool splitDetails) {
        const Kontorolle role = posting.Rolle, other = IsSollseite(role) ? Haben : Soll, otherSplit = GetSplit(other);
        const CString own = m_booking.GetKontonummer(role);
        CString against = m_booking.GetKontonummer(other);
        const int64_t split = GetSplitAgainst(posting), apart = splitDetails ? split : 0;
        if (split && !splitDetails) against += ", " + m_booking.GetKontonummer(otherSplit);
        Post(AddRow(m_booking.GetKonto(IsSplit(role) ? role : other)), role, posting.Cents - apart, own, against);
        if (!apart) return;
        auto& row = AddRow(m_booking.GetKonto(otherSplit));
        if (role == Haben) row.Art = CKontoReportItem::DebitSplitPart;
        Post(row, role, apart, own, m_booking.GetKontonummer(otherSplit));
    }

    void AddUmbuchung(const Posting& posting) {
        auto& umbuchung = *posting.Umbuchung;
        const Kontorolle other = GetGegenseite(posting.Rolle);
        Post(AddRow(umbuchung.GetKonto(other), umbuchung.Bezeichnung), posting.Rolle, posting.Cents,
             umbuchung.GetKontonummer(posting.Rolle), umbuchung.GetKontonummer(other));
    }

    // The first row tells of the booking; the others are lettered and name an account.
    CKontoReportItem& AddRow(const CKonto* named, const CString& umbuchung = {}) {
        static const CString letters = "0abcdfeghijk";
        auto& row = m_journal.Rows.emplace_back();
        row.Buchung = &m_booking;
        row.Nummer = m_booking.GetBelegnummer();
        if (const int index = m_count++; index > 0) {
            row.Text = "(" + letters.Mid(index, 1) + ") " + (named ? named->Bezeichnung : CString());
            return row;
        }
        row.Datum = DateStr(m_booking.GetDatum());
        CString text = m_booking.GetBuchungstextAufgeloest();
        if (!umbuchung.empty()) text = umbuchung + "(" + text + ")";
        row.Text = CutBuchungstext(text);
        return row;
    }

    void Post(CKontoReportItem& row, Kontorolle role, int64_t cents, const CString& own, const CString& against) {
        const bool debit = IsSollseite(role);
        (debit ? m_journal.SollSumme : m_journal.HabenSumme) += cents;
        if (m_amount) (debit ? row.Soll : row.Haben) = cents;
        row.Saldo = m_journal.GetSaldo();
        row.SollKonto = debit ? own : against;
        row.HabenKonto = debit ? against : own;
    }

    CKontoReport& m_journal;
    const Postings m_postings;
    const CBuchung& m_booking;
    const std::optional<int64_t> m_amount;
    int m_count = 0;
};

}  // namespace

CKontoReport::CKontoReport(const CKonto& konto)
    : CKontoReport(konto, g_Options.Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen) {}

CKontoReport::CKontoReport(const CKonto& konto, bool splitDetails) {
    auto document = konto.GetDocument();
    if (!document) return;
    const auto postings = Hauptbuch::Get(*document).GetJournal(konto);
    Rows.reserve(postings.size());
    ForEachBuchung(postings, [&](Postings own) { BookingRows(*this, own).Write(splitDetails); });
}

void ForEachBuchung(Postings journal, const std::function<void(Postings)>& visit) {
    for (auto first = journal.begin(), end = first; first != journal.end(); first = end) {
        end = std::find_if(first, journal.end(), [&](auto& posting) { return posting.Buchung != first->Buchung; });
        visit({first, end});
    }
}

CString CutBuchungstext(const CString& text) {
    return TruncateStr(text, g_Options.Anzahl_Zeichen_des_Buchungstextes_beim_Ausdrucken);
}

std::unique_ptr<CB_Tabelle> MakeJournalTabelle(const CKontoReport& journal, bool mitStatus) {
    auto table = std::make_unique<CB_Tabelle>(mitStatus ? 9 : 8);
    table->SetColumn(0, "Datum", LoadStr(Str::JournalDate), CB_Tabelle::Left);
    table->SetColumn(1, "Nr", LoadStr(Str::JournalNumber), CB_Tabelle::Left);
    table->SetColumn(2, "Text", LoadStr(Str::JournalText), CB_Tabelle::Left);
    table->SetColumn(3, "Soll", LoadStr(Str::JournalDebit), CB_Tabelle::Right);
    table->SetColumn(4, "Haben", LoadStr(Str::JournalCredit), CB_Tabelle::Right);
    table->SetColumn(5, "Saldo", LoadStr(Str::JournalBalance), CB_Tabelle::Right);
    table->SetColumn(6, "Sollkonto", LoadStr(Str::JournalDebitAccount), CB_Tabelle::RightApart);
    table->SetColumn(7, "Habenkonto", LoadStr(Str::JournalCreditAccount), CB_Tabelle::RightApart);
    if (mitStatus) table->SetColumn(8, "Status", LoadStr(Str::JournalState), CB_Tabelle::RightApart);
    table->SetReferences("Nr");
    for (auto& row : journal.Rows) {
        table->AddRow({row.Datum, row.Art == row.DebitSplitPart ? CString() : WithApostrophes(row.Nummer),
                       WithApostrophes(row.Text), CentsStr(row.Soll), CentsStr(row.Haben), CentsStr(row.Saldo),
                       row.SollKonto, row.HabenKonto});
        if (mitStatus && row.Art != row.Summary) table->SetCell(8, row.Buchung->GetProperty("Status"));
    }
    table->KeepWithNext();
    table->AddRow({"", "", LoadStr(Str::Total), CentsStr(journal.SollSumme), CentsStr(journal.HabenSumme),
                   CentsStr(journal.GetSaldo())});
    table->ShadeRow();
    return table;
}

CString CentsStr(std::optional<int64_t> cents) { return cents ? BetragStr(FromCents(*cents)) : CString(); }

void AddVorsaldo(CBericht& bericht, const CKonto& konto) {
    if (const int64_t cents = Hauptbuch::Get(*konto.GetDocument()).GetSalden(konto).Alt.GetSaldo())
        bericht.AddText(FormatStr(LoadStr(Str::JournalStartsAtZero), CentsStr(cents)));
}

CString UnlesbareStr(int count) {
    return count == 1 ? LoadStr(Str::JournalOneLeftOut) : FormatStr(LoadStr(Str::JournalManyLeftOut), IntStr(count));
}
