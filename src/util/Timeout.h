// Tells whether a number of whole seconds has passed.
#pragma once

#include "platform/Clock.h"

class CTimeout {
public:
    explicit CTimeout(int seconds = 2000) : Limit(seconds) {}
    int Limit;
    void Start() { m_start = GetTickCount64(), m_active = true; }
    // Rounded to whole seconds: a limit of 2 has elapsed after 2.5.
    bool IsElapsed() const { return m_active && static_cast<int64_t>(GetTickCount64() - m_start + 500) / 1000 > Limit; }

private:
    uint64_t m_start = 0;
    bool m_active = false;
};
