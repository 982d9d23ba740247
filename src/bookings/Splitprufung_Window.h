// For the forms of templates and rules, which fill in a booking's splits.
#pragma once

#include "controls/CTreeFormView.h"
#include "resources/strings/bookings.h"

// Refuses what the booking's own form would: an account without a percentage, and -100, at which the main part would
// have to be infinite.
inline void CheckSplit(CTreeFormView& form, int account, int percentage) {
    const double value = form.GetNumber(percentage);
    if (value == -100 || (value == 0 && !form.IsBlank(account)))
        form.GetSheet().Refuse(percentage, LoadStr(Str::InvalidSplitPercentage));
}
