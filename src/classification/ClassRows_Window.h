// The base of the forms whose entries hold classification values: bookings and templates.
#pragma once

#include "classification/CBuchungsklassifizierung.h"
#include "controls/CTreeFormView.h"

class FormWithClassRows : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    using Values = std::vector<CBuchungsklassifizierung>;
    struct ClassRows {
        int Label, Picker;  // of the first row; the numbers of the next are two higher
        int Page = -1;
    };
    // Adds a row for each classification folder of the project, below what the page holds. Values without a row stay.
    template <class T>
    void AddClassRows(Values T::*values, const ClassRows& rows) {
        AddRows(static_cast<Values CTreeEntry::*>(values), rows);
    }

private:
    void AddRows(Values CTreeEntry::*values, const ClassRows& rows);
};
