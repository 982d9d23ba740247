// What the fields of an import make of a row, and what of that was edited since an export wrote it.
#pragma once

#include "export/CExport_Feld.h"
#include "import/CImport_aus_Textdatei.h"
#include "import/Importziel.h"

// "420" for "0420", as a spreadsheet writes it. A text that is no whole number stays as it is.
CString WithoutZeros(const CString& number);

class CBuchung;

class Zeilenwerte {
public:
    struct Wert {
        const CImport_Feld& Feld;
        CString Property;  // the table's own name for it
        Importziel::Setter Set;
        PropertyReader Read;
        std::vector<const CExport_Feld*> Spalten;  // columns of exports that may have written the cell
        CString Zelle;                             // as the file holds it, also where no rule can read it
        std::optional<CString> Text;               // none when the row ends before the column

        void WriteTo(CTreeEntry& entry) const;
        // False for a date or a number that could not be read when "filled" got it.
        bool IsReadableIn(const CBuchung& filled) const;
    };

    Zeilenwerte(const CImport_aus_Textdatei& definition, const Importziel& target);

    // The file may write its dates in another order than the user's settings. Reads on from this row until a date like
    // "31/12/2026" tells the order.
    void LearnDates(const Importzeile& first, Importdatei rest);
    // It may write its amounts otherwise, too: one like "12.5" tells how "14.875" is meant.
    void LearnAmounts(const Importzeile& first, Importdatei rest);
    void Compute(const Importzeile& row);
    void WriteTo(CTreeEntry& entry) const;
    // The values that a new booking could not take.
    std::vector<const Wert*> FindUnreadable(const CBuchung& filled) const;
    // The values that no export would have written for the entry as it is now. Values that come from rules alone are
    // left out.
    std::vector<const Wert*> FindEdited(const CTreeEntry& entry) const;
    // The accounts that sign rules enter, once for each side: the bank's on both, and perhaps others for all rows that
    // no other rule knows. On most statements, money that comes in is positive: an account that the rules enter so is
    // named once more.
    std::vector<CString> GetAccountsBySign() const;

private:
    bool IsExported(const Wert& value, const CTreeEntry& entry) const;

    std::vector<Wert> m_values;
    CExport_Feld m_plain, m_cut;  // columns of a new export, without and with its limit
    char m_separator;
    enum { UsersOrder, DayFirst, MonthFirst } m_dates = UsersOrder;
    char m_decimal = 0;  // the separator in the amounts, if one shows it
};
