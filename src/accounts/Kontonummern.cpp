#include "accounts/Kontonummern.h"

#include "bookings/Hauptbuch.h"
#include "resources/strings/accounts.h"
#include "tree/Panes.h"
#include "util/Numbers.h"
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

// Whether any booking names the account, in the filter or not.
bool IsBooked(const CKonto* konto) {
    auto document = konto->GetDocument();
    return document && (konto->GetBuchungsanzahl() > 0 || !Hauptbuch::Get(*document).GetPostings(*konto).empty());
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
    // Accounts that can keep their numbers come first, so that none of these numbers is given away.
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
    Kontonamen names(*document);
    auto rename = [&](CTreeEntry& entry) {
        if (auto konto = entry.As<CKonto>(); konto && konto->ID.empty() && names.IsTaken(konto->Bezeichnung))
            konto->Bezeichnung = names.TakeNextFree(konto->Bezeichnung);
    };
    rename(copy);
    ForEachTreeEntry(copy, rename);
}

std::vector<const CKonto*> Kontonamen::FindNamesakes(const CString& name) const {
    std::vector<const CKonto*> found;
    for (auto entry : m_document.FindNamesakes(CKonto::Type, name))
        if (auto konto = static_cast<CKonto*>(entry); konto->ID.empty() && konto->Bezeichnung == name)
            found.push_back(konto);
    return found;
}

bool Kontonamen::IsTaken(const CString& name, const CKonto* konto) const {
    auto others = FindNamesakes(name);
    std::erase(others, konto);
    if (others.empty()) return false;
    if (konto) others.push_back(konto);
    return std::ranges::any_of(others, IsBooked);
}

void Kontonamen::Check(const CTreeDocument& document) {
    auto& panes = Panes::Current();
    if (!panes.AreMeldungenShown()) return;
    const Kontonamen names(document);
    for (auto entry : document.GetNamedEntries(CKonto::Type))
        if (auto konto = static_cast<CKonto*>(entry); konto->ID.empty() && names.IsTaken(konto->Bezeichnung, konto))
            panes.AddMeldung("16", FormatStr(LoadStr(Str::AccountNameTwice), konto->Bezeichnung), konto);
}

CString Kontonamen::TakeNextFree(const CString& name) {
    CString next;
    int number = 1;
    do next = name + " " + IntStr(++number);
    while (!FindNamesakes(next).empty() || !m_taken.insert(next).second);
    return next;
}
