// The rows that a booking gives to a text export.
#pragma once

#include <functional>

#include "bookings/CBuchung.h"

// Why a booking that counts has no row, although it should.
enum class Exportmangel { Keiner, Betrag, Konto };

// The first function says whether a booking meets the conditions of the export, the second writes its row.
//
// With split rows, the split parts are rows of their own, and the booking's row keeps what they leave. The option
// "Exportoption" decides how many accounts a booking needs. One without an amount (see CBuchung::TryGetBetrag) gives no
// row, and lacks it whatever the conditions say, which may hang on the amount.
//
// Behind them comes a row for each re-posting with a credit text. It meets the option and the conditions by itself,
// also where the booking does not.
Exportmangel WriteExportzeilen(const CBuchung& booking, bool splitRows,
                               const std::function<bool(const CBuchung&)>& passes,
                               const std::function<void(const CBuchung&)>& write);
