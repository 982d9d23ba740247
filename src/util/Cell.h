// What a list shows in one column of a row, and what it puts the rows in order by.
#pragma once

#include <optional>

#include "platform/COleDateTime.h"
#include "platform/CString.h"

struct Cell {
    Cell(CString text = {}) : Text(std::move(text)) {}
    Cell(const char* text) : Text(text) {}
    Cell(CString text, double key) : Text(std::move(text)), Key(key) {}
    Cell(CString text, const COleDateTime& date) : Text(std::move(text)) {
        if (date.IsValid()) Key = date.Linear();
    }

    CString Text;
    // What numbers and dates are sorted by. Cells without a key go by their text, and stand before those with one.
    std::optional<double> Key;
};
