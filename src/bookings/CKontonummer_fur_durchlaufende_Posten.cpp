#include "bookings/CKontonummer_fur_durchlaufende_Posten.h"

// clang-format off
const ValueType CKontonummer_fur_durchlaufende_Posten::Type =
    DescribeValue<CKontonummer_fur_durchlaufende_Posten>("Kontonummer_fur_durchlaufende_Posten")
    .field("Kontonummer", &CKontonummer_fur_durchlaufende_Posten::Kontonummer)
    .record(1, "Kontonummer");
// clang-format on
