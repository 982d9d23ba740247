#include "bookings/Buchungszeile.h"

#include <unordered_map>

#include "bookings/CBuchung.h"
#include "tree/CTreeDocument.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

// The longest voucher number among the bookings right below an entry. Looked for once it is needed.
class Belegnummernbreiten {
public:
    explicit Belegnummernbreiten(CTreeDocument&) {}

    int Get(CTreeEntry& parent) {
        const auto [found, isNew] = m_widths.try_emplace(&parent);
        auto list = isNew ? parent.GetType().GetListFor(CBuchung::Type) : nullptr;
        if (list)
            for (auto& entry : list->In(parent).GetEntries())
                found->second = std::max(found->second, static_cast<const CBuchung&>(*entry).Belegnummer.GetLength());
        return found->second;
    }

private:
    std::unordered_map<const CTreeEntry*, int> m_widths;
};

}  // namespace

CString MakeBuchungszeile(const CBuchung& b, const Spaltenbreiten& widths) {
    const auto betrag = b.TryGetBetrag();
    CString date = DateStr(b.GetDatum()), amount = betrag ? BetragStr(*betrag) : CString(), number = b.GetBelegnummer();
    CString text = b.GetBuchungstextAufgeloest(" / ");
    text.Remove('\r');
    text.Replace("\n", " / ");
    if (g_Options.feste_Buchstabenbreite_bei_Buchungen_im_Projektbaum) {
        constexpr int WidestAmount = 100;
        // An amount that is cut reads as another one.
        const int width =
            std::max(std::min(g_Options.Zeichenanzahl_Betrag_im_Projektbaum, WidestAmount), amount.GetLength());
        return PadRight(date, widths.Datum) + PadLeft(amount, width) + " " + PadLeft(number, widths.Belegnummer) +
               "  " + text;
    }
    return AppendSpaceIfNotEmpty(date) + AppendSpaceIfNotEmpty(amount) + AppendSpaceIfNotEmpty(number) + text;
}

CString GetTreeCaption(const CTreeEntry& entry) {
    constexpr int LongestDate = 10;
    auto booking = entry.As<CBuchung>();
    auto document = entry.GetDocument();
    auto parent = entry.GetParent();
    if (!booking || !document || !parent) return entry.GetCaption();
    // The booking may be a copy with what is being typed: its number can be longer than any in the tree.
    const int longest =
        std::max(document->Computed<Belegnummernbreiten>().Get(*parent), booking->GetBelegnummer().GetLength());
    return MakeBuchungszeile(*booking, {LongestDate + 1, std::min(longest + 1, Spaltenbreiten().Belegnummer)});
}
