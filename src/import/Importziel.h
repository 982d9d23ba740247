// What an import asks of the entry above it: a booking group, or the folder of accounts, classifications or cost
// centres.
#pragma once

#include <map>
#include <memory>

#include "import/Importdatei.h"
#include "tree/EntryType.h"

class Zeilenwerte;

// What the user is told about the rows, each with its line.
struct Importbericht {
    CString Datei;
    std::multimap<int, CString> Ausgelassen;  // rows that were left out, and why
    std::multimap<int, CString> Geblieben;    // bookings that were not changed, each for a row that was left out
    std::multimap<int, CString> Wirkungslos;  // values that a booking could not take over
    int Unverandert = 0;                      // rows of re-postings and parts, left out as nothing was edited
    int Ausserhalb = 0;                       // new bookings outside the date range
};

// Takes the rows of one run. New entries wait outside the tree until the end, and enter it in one step.
class Importziel {
public:
    Importziel(CTreeEntry& owner, const EntryType& kind) : Kind(kind), m_owner(owner) {}
    virtual ~Importziel() = default;

    const EntryType& Kind;
    // Why no rows can be taken; empty when they can.
    virtual CString GetRefusal() const { return {}; }
    // The function that sets the property of this name. Empty when only the entry itself may know the name.
    using Setter = decltype(PropertyRule::Set);
    virtual Setter FindSetter(const CString& name) const { return Kind.FindSetter(name); }
    // Takes the entry that a row has filled with these values. For a row that is not taken, a CException says why.
    virtual void Take(std::unique_ptr<CTreeEntry> entry, const Zeilenwerte& values, const Importzeile& row, int line,
                      Importbericht& report);
    // Inserts the new entries. At the top, the last row comes first.
    virtual void Finish(bool atTop, Zeilenwerte& values, Importbericht& report);
    // What the user is told afterwards; mostly nothing. An import also starts by itself when its project is opened.
    virtual CString GetMeldung(bool /*isStartedByUser*/) const { return {}; }

protected:
    std::vector<CTreeEntry*> InsertInto(CTreeEntry& parent, bool atTop);

    CTreeEntry& m_owner;
    std::vector<std::unique_ptr<CTreeEntry>> m_new;
};

// Asks where the rows go. The question changes nothing yet.
struct CImport_Begin : CToTop {
    std::unique_ptr<Importziel> Ziel;
};

// The properties for which a new import has a field.
struct CImport_AddImportfield : CToTop {
    std::vector<CString> Importnamen;
};
