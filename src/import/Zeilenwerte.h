// What the fields of an import make of a row, and what of that was edited since an export wrote it.
#pragma once

#include "export/CExport_Feld.h"
#include "import/CImport_aus_Textdatei.h"
#include "import/Importziel.h"

// What a spreadsheet makes of an account "0420". All that is no number stays as it is.
CString WithoutZeros(const CString& number);

class CBuchung;

class Zeilenwerte {
public:
    struct Wert {
        const CImport_Feld& Feld;
        CString Property;  // as the table calls it
        Importziel::Setter Set;
        PropertyReader Read;
        std::vector<const CExport_Feld*> Spalten;  // of a new export, and of the project's where they change the text
        CString Zelle;                             // as the file holds it, also where no rule can read it
        std::optional<CString> Text;               // none: the row ends before its column

        void WriteTo(CTreeEntry& entry) const;
        // False for a date or a number that the booking, which was filled with it, could not take.
        bool IsReadableIn(const CBuchung& filled) const;
    };

    Zeilenwerte(const CImport_aus_Textdatei& definition, const Importziel& target);

    // The file may come from a place where dates are written in another order: one like "31/12/2026" tells how its
    // column is meant. Looks from this row on, until it knows.
    void LearnDates(const Importzeile& first, Importdatei rest);
    void Compute(const Importzeile& row);
    void WriteTo(CTreeEntry& entry) const;
    // What a new booking has to do without.
    std::vector<const Wert*> FindUnreadable(const CBuchung& filled) const;
    // The values that no export would have written for the entry as it is now. What only rules fill in is no edit.
    std::vector<const Wert*> FindEdited(const CTreeEntry& entry) const;
    // What sign rules enter as the debit account when money comes in: the bank's.
    std::vector<CString> GetDebitsBySign() const;

private:
    bool IsExported(const Wert& value, const CTreeEntry& entry) const;

    std::vector<Wert> m_values;
    CExport_Feld m_plain, m_cut;  // of a new export
    char m_separator;
    enum { UsersOrder, DayFirst, MonthFirst } m_dates = UsersOrder;
};
