// Account numbers are unique in a project, whatever the case of their letters.
#pragma once

#include <unordered_set>

#include "accounts/CKonto.h"

class Kontonummern {
public:
    // Knows the numbers that are taken, without that of the account "except".
    explicit Kontonummern(const CTreeDocument& document, const CKonto* except = nullptr)
        : m_document(document), m_except(except) {}
    bool IsTaken(const CString& number) const;
    // Takes a number for an account that is not in the project yet. False when another account has it.
    bool Take(const CString& number) { return !IsTaken(number) && m_taken.insert(number.Upper()).second; }
    // Counts up from the number until one is free, with as many digits at least.
    CString GetNextFree(const CString& number) const;

    // For a copy on its way into the project: it and the accounts below it give up numbers and names that are taken.
    static void TakeFree(CTreeEntry& copy);

private:
    const CTreeDocument& m_document;
    const CKonto* m_except;
    std::unordered_set<CString> m_taken;  // by accounts that are not in the project yet
};

// Files know an account without a number by its name alone. When the project is opened again, bookings on such an
// account could go over to another one of the same name. Headings without bookings may share their names.
class Kontonamen {
public:
    explicit Kontonamen(const CTreeDocument& document) : m_document(document) {}
    // Whether another account has this name, and bookings stand on that account or on this one (null: on that one).
    bool IsTaken(const CString& name, const CKonto* konto = nullptr) const;
    // Posts to the messages which accounts share a name, as files may bring them.
    static void Check(const CTreeDocument& document);
    // "Kasse 2", "Kasse 3" …: the first name that no account has and that was not given out here before.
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
