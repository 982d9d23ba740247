// The counter-accounts and the months of an account with all below it, as plain data.
#pragma once

#include <vector>

#include "accounts/CKonto.h"
#include "util/Cell.h"

struct Kontoliste {
    struct Row {
        std::vector<Cell> Cells;  // by column
        CKonto* Konto = nullptr;
        bool IsSum = false;
    };
    std::vector<Row> Rows;
    int Unlesbare = 0;  // bookings that the sums leave out
};

// Account, count, debit, credit, first and last date; in the order of the numbers.
Kontoliste GetGegenkonten(const CKonto& account);
// Month, debit, credit, their difference, balance; below the old balance and the sum.
Kontoliste GetMonatsubersicht(const CKonto& account);
