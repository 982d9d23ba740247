#include "import/Dubletten.h"

#include <map>
#include <set>

#include "tree/CTreeDocument.h"
#include "util/Numbers.h"

namespace {

using Buchungen = std::vector<const CBuchung*>;
using Konten = std::unordered_map<const CKonto*, size_t>;

// A new booking is in no project yet, so its accounts are looked up from the group that it will lie in.
const CKonto* GetKonto(const CTreeEntry& group, const CBuchung& booking, Kontorolle role) {
    return booking.Konten[role].Ref.Get(booking.GetDocument() ? booking : group);
}

void KeepHighest(Konten& konten) {
    size_t most = 0;
    for (auto& [konto, number] : konten) most = std::max(most, number);
    std::erase_if(konten, [&](auto& konto) { return konto.second < most; });
}

// All rows of a statement name the bank's account, and some statements also one for fees or for rows that no rule
// knows. The bank's account is the one that stands most often in "byRule" (Zeilenwerte::GetAccountsBySign), or that is
// booked against more other accounts.
Konten FindBanks(CTreeEntry& group, const Buchungen& rows, const std::vector<CString>& byRule) {
    Konten named, banks;
    for (auto row : rows)
        for (auto role : {Soll, Haben})
            if (auto konto = GetKonto(group, *row, role)) ++named[konto];
    KeepHighest(named);
    for (auto& text : byRule)
        if (auto konto = group.GetDocument()->FindByName<CKonto>(group, text); named.contains(konto)) ++banks[konto];
    KeepHighest(banks);
    if (banks.empty()) banks = named;
    std::unordered_map<const CKonto*, std::set<const CKonto*>> others;
    ForEach<CBuchung>(group.GetRoot(), [&](const CBuchung& booking) {
        for (auto role : {Soll, Haben}) others[booking.GetKonto(role)].insert(booking.GetKonto(GetGegenseite(role)));
    });
    for (auto& [konto, number] : banks) number = others[konto].size();
    KeepHighest(banks);
    return banks;
}

// What makes two bookings look alike, apart from their texts. Of their accounts only the bank's counts, since the user
// may have corrected the other one.
struct Aussehen {
    const CKonto *SollBank, *HabenBank;
    double Datum;
    int64_t Cents;
    auto operator<=>(const Aussehen&) const = default;
};

Aussehen GetAussehen(const CTreeEntry& group, const Konten& banks, const CBuchung& booking) {
    const auto getBank = [&](Kontorolle role) {
        const CKonto* konto = GetKonto(group, booking, role);
        return banks.contains(konto) ? konto : nullptr;
    };
    return {getBank(Soll), getBank(Haben), booking.GetDatum().GetValue(), ToCents(booking.GetBetrag())};
}

// Blanks and line ends don't count: an XML file changes some of them.
CString GetTextWithoutBlanks(const CBuchung& booking) {
    CString text = booking.Buchungstext;
    std::erase_if(text, [](unsigned char character) { return character <= ' '; });
    return text;
}

// Most banks write the newest row first.
Buchungen GetOldestFirst(Buchungen rows) {
    if (rows.front()->Datum >= rows.back()->Datum) std::ranges::reverse(rows);
    return rows;
}

}  // namespace

std::vector<const CBuchung*> FindDubletten(CTreeEntry& group, std::vector<const CBuchung*> rows,
                                           const std::vector<CString>& byRule) {
    if (rows.empty()) return rows;
    const Konten banks = FindBanks(group, rows, byRule);
    std::map<Aussehen, std::multiset<CString>> there;  // the texts of the bookings that look so
    ForEach<CBuchung>(group.GetRoot(), [&](const CBuchung& booking) {
        const CString text = GetTextWithoutBlanks(booking);
        auto looks = GetAussehen(group, banks, booking);
        there[looks].insert(text);
        // The user may have shared out a payment into bookings below it, such as rent and heating. A heading without an
        // amount above a single booking is no payment.
        const int64_t shares = ToCents(booking.GetSummeUnterbuchungen(looks.SollBank ? Soll : Haben).Betrag);
        if (shares == 0 || (looks.Cents == 0 && booking.Unterbuchungen.GetCount() == 1)) return;
        looks.Cents += shares;
        there[looks].insert(text);
    });
    // Of rows that are alike, the oldest is the one that is in the project. The second round finds rows whose text the
    // user has corrected there.
    std::set<const CBuchung*> again;
    for (bool sameText : {true, false})
        for (auto row : GetOldestFirst(rows)) {
            const auto looks = GetAussehen(group, banks, *row);
            // Without text or bank, day and amount say too little.
            const bool canTell = sameText || looks.SollBank || looks.HabenBank;
            if (again.contains(row) || !canTell) continue;
            auto& texts = there[looks];
            const auto found = sameText ? texts.find(GetTextWithoutBlanks(*row)) : texts.begin();
            if (found == texts.end()) continue;
            texts.erase(found);
            again.insert(row);
        }
    std::erase_if(rows, [&](auto row) { return !again.contains(row); });
    return rows;
}
