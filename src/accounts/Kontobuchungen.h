// The bookings on an account with all below it, as plain data: a row for every posting that counts, with the running
// balance. Texts are made when they are asked for, and a row outlives its booking.
#pragma once

#include <optional>
#include <vector>

#include "bookings/CBuchung.h"
#include "util/Cell.h"

class Kontobuchungen {
public:
    enum Column { Date, Key, Id, Text, Debit, Credit, Movement, Balance, DebitAccount, CreditAccount, State, Folder };

    Kontobuchungen() = default;
    // The bookings up to that moment. With split details, what goes against a split account has a row of its own.
    Kontobuchungen(const CKonto& account, const COleDateTime& until, bool splitDetails);

    struct Row {
        // Which accounts of the other side the posting goes against.
        enum Against { Main, SplitPart, Both };

        WeakEntry<CBuchung> Buchung;  // for a re-posting the outermost booking above it
        WeakEntry<CUmbuchung__prozentual_> Umbuchung;
        Kontorolle Rolle;
        Against Gegen;
        int64_t Cents;  // 0 where the amount can't be read
        int64_t Saldo;  // the movement up to here
    };
    std::vector<Row> Rows;  // oldest first
    int64_t Alt = 0, SollSumme = 0, HabenSumme = 0;
    int Unlesbare = 0;  // bookings that the sums and the old balance leave out

    Cell GetCell(const Row& row, Column column) const;
    // By column.
    std::vector<Cell> GetAltRow() const;
    std::vector<Cell> GetSummeRow() const;

private:
    void Add(Row row);
};

// An amount in the lists of an account: empty for 0.
Cell GetBetragCell(int64_t cents);
