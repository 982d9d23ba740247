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

    // For a copy on its way into the project: it and the accounts below it give up numbers and names that are taken.
    static void TakeFree(CTreeEntry& copy);

private:
    const CTreeDocument& m_document;
    const CKonto* m_except;
    std::unordered_set<CString> m_taken;  // by accounts that are not in the project yet
};

// Files know an account without a number by its name alone. Bookings on one could go over to another of the same name
// when the project is opened again; headings without bookings may share theirs.
class Kontonamen {
public:
    explicit Kontonamen(const CTreeDocument& document) : m_document(document) {}
    // Whether another one has this name, and bookings stand on that or on this account (null: on that).
    bool IsTaken(const CString& name, const CKonto* konto = nullptr) const;
    // Names in the messages those that a file may have brought.
    static void Check(const CTreeDocument& document);
    // "Kasse 2", "Kasse 3" …: one that no account has, nor gets here again.
    CString TakeNextFree(const CString& name);

private:
    std::vector<const CKonto*> FindNamesakes(const CString& name) const;
    const CTreeDocument& m_document;
    std::unordered_set<CString> m_taken;
};

// Asked when an account has got the number of another one.
struct CKontonummer_bereits_vergeben {
    static const ValueType Type;
    CString Anzeigetext;
    bool Nachste_freie_Nummer_vergeben = true;
    bool Folgende_Nummer_verwenden = false;
    CString Neue_Nummer;
};
