// Account numbers are unique in a project, whatever the case of their letters.
#pragma once

#include <unordered_set>

#include "accounts/CKonto.h"

class Kontonummern {
public:
    // Those that are taken, without the one of this account.
    explicit Kontonummern(const CTreeDocument& document, const CKonto* except = nullptr)
        : m_document(document), m_except(except) {}
    bool IsTaken(const CString& number) const;
    // For an account that is not in the project yet. False when it is taken.
    bool Take(const CString& number) { return !IsTaken(number) && m_taken.insert(number.Upper()).second; }
    // Counts up from the number until one is free; as many digits at least.
    CString GetNextFree(const CString& number) const;

    // For a copy on its way into the project: it and the accounts below it give up numbers that are taken.
    static void TakeFree(CTreeEntry& copy);

private:
    const CTreeDocument& m_document;
    const CKonto* m_except;
    std::unordered_set<CString> m_taken;  // by accounts that are not in the project yet
};

// Asked when an account has got the number of another one.
struct CKontonummer_bereits_vergeben {
    static const ValueType Type;
    CString Anzeigetext;
    bool Nachste_freie_Nummer_vergeben = true;
    bool Folgende_Nummer_verwenden = false;
    CString Neue_Nummer;
};
