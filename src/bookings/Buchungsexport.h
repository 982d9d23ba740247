// The rows that a booking gives to a text export.
#pragma once

#include <functional>

#include "bookings/CBuchung.h"

// Why a booking that counts has no row, although it should.
enum class Exportmangel { Keiner, Betrag, Konto };

// The first function says whether a booking meets the conditions of the export, the second writes its row.
//
// With split rows, the split parts are rows of their own, and the booking's row keeps the amount that they leave. The
// option "Exportoption" decides how many accounts a booking needs. A booking without an amount (see
// CBuchung::TryGetBetrag) gives no rows, not even for its re-postings. If it has these accounts or a re-posting, the
// answer is Betrag whatever the conditions say: they may depend on the amount.
//
// The rows of the re-postings with a credit text follow. Each of them has to meet the option and the conditions by
// itself, also where the booking does not meet them.
Exportmangel WriteExportzeilen(const CBuchung& booking, bool splitRows,
                               const std::function<bool(const CBuchung&)>& passes,
                               const std::function<void(const CBuchung&)>& write);
