// What time it is. Tests set it by hand.
#pragma once

#include <cstdint>
#include <optional>

#include "platform/COleDateTime.h"

// Milliseconds that only run forward.
uint64_t GetTickCount64();

// The local time in whole seconds.
COleDateTime GetCurrentTime();

// Holds both clocks still while it lives; Advance moves them together.
class ManualClock {
public:
    explicit ManualClock(COleDateTime now = COleDateTime(2022, 3, 10, 12, 0, 0));
    ~ManualClock();
    ManualClock(const ManualClock&) = delete;
    void Advance(uint64_t milliseconds);
};
