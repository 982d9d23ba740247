#include "accounts/Kontonummern.h"

#include "tree/CTreeDocument.h"
#include "util/Strings.h"

namespace {

// The number that the text begins with plus one, however long it is.
CString CountUp(const CString& text, int length) {
    CString number = "0" + text.substr(0, text.find_first_not_of("0123456789"));
    size_t digit = number.size() - 1;
    while (number[digit] == '9') number[digit--] = '0';
    ++number[digit];
    number.TrimLeft("0");
    return RepeatStr("0", length - number.GetLength()) + number;
}

}  // namespace

// clang-format off
const ValueType CKontonummer_bereits_vergeben::Type =
    DescribeValue<CKontonummer_bereits_vergeben>("Kontonummer_bereits_vergeben")
    .field("Anzeigetext", &CKontonummer_bereits_vergeben::Anzeigetext)
    .field("Nächste freie Nummer vergeben", &CKontonummer_bereits_vergeben::Nachste_freie_Nummer_vergeben)
    .field("Folgende Nummer verwenden", &CKontonummer_bereits_vergeben::Folgende_Nummer_verwenden)
    .field("Neue Nummer", &CKontonummer_bereits_vergeben::Neue_Nummer);
// clang-format on

// An account's number is one of its names.
bool Kontonummern::IsTaken(const CString& number) const {
    const CString upper = number.Upper();
    auto hasIt = [&](CTreeEntry* entry) {
        return entry != m_except && static_cast<CKonto*>(entry)->ID.Upper() == upper;
    };
    return m_taken.contains(upper) || std::ranges::any_of(m_document.FindNamesakes(CKonto::Type, number), hasIt);
}

CString Kontonummern::GetNextFree(const CString& number) const {
    CString next = number;
    do next = CountUp(next, number.GetLength());
    while (IsTaken(next));
    return next;
}

void Kontonummern::TakeFree(CTreeEntry& copy) {
    auto document = copy.GetDocument();
    if (!document) return;
    Kontonummern numbers(*document);
    // Those that can keep theirs come first, so that none of them is given away.
    std::vector<CKonto*> others;
    auto keep = [&](CTreeEntry& entry) {
        auto konto = entry.As<CKonto>();
        if (konto && !konto->ID.empty() && !numbers.Take(konto->ID)) others.push_back(konto);
    };
    keep(copy);
    ForEachTreeEntry(copy, keep);
    for (auto konto : others) {
        konto->ID = numbers.GetNextFree(konto->ID);
        numbers.Take(konto->ID);
    }
}
