// The journal of an account with all below it, as rows: for its report, and for the statements in files. It starts at
// 0, and its sums are the account's movement in the ledger.
//
//     CKontoReport journal(konto);
//     bericht.AddEintrag(MakeJournalTabelle(journal, showState));
//     if (journal.Unlesbare) ... UnlesbareStr(journal.Unlesbare) ...
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "bookings/Hauptbuch.h"

class CBericht;
class CB_Tabelle;

struct CKontoReportItem {
    enum Kind {
        Posting,
        Summary,         // the whole of a split booking, above its parts; it adds to no sum
        DebitSplitPart,  // what of a credit goes against the debit side's split account
    };

    const CBuchung* Buchung = nullptr;  // valid until the next change
    Kind Art = Posting;
    CString Datum;  // only in the first row of a booking
    CString Nummer;
    CString Text;                               // in further rows "(a) " and the name of an account
    std::optional<int64_t> Soll, Haben, Saldo;  // in cents
    CString SollKonto, HabenKonto;
};

struct CKontoReport {
    // With split details as the options say.
    explicit CKontoReport(const CKonto& konto);
    CKontoReport(const CKonto& konto, bool splitDetails);

    std::vector<CKontoReportItem> Rows;
    int64_t SollSumme = 0, HabenSumme = 0;
    int Unlesbare = 0;  // bookings whose amount can't be read: their rows have none

    int64_t GetSaldo() const { return SollSumme - HabenSumme; }
};

// Heads, rows and the sum row.
std::unique_ptr<CB_Tabelle> MakeJournalTabelle(const CKontoReport& journal, bool mitStatus);

// A journal of the ledger, cut into the postings of each booking.
using Postings = std::span<const Hauptbuch::JournalPosting>;
void ForEachBuchung(Postings journal, const std::function<void(Postings)>& visit);

// Cuts a text to the length that the options allow in a report.
CString CutBuchungstext(const CString& text);
// The amount of a row; empty where it has none.
CString CentsStr(std::optional<int64_t> cents);
// Below a journal whose balance starts at 0, says what the account had before the date range.
void AddVorsaldo(CBericht& bericht, const CKonto& konto);
// The last line of a report or file whose sums leave out so many bookings.
CString UnlesbareStr(int count);
