#include "platform/Clock.h"

#include <chrono>
#include <ctime>

namespace {

struct HeldClock {
    COleDateTime Start;
    uint64_t Elapsed = 0;
};
std::optional<HeldClock> g_held;

}  // namespace

uint64_t GetTickCount64() {
    using namespace std::chrono;
    // Held clocks start late enough for a difference to any earlier moment.
    if (g_held) return 1'000'000'000 + g_held->Elapsed;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

COleDateTime GetCurrentTime() {
    if (g_held) return g_held->Start + static_cast<double>(g_held->Elapsed / 1000) / 86400;
    const std::time_t now = std::time(nullptr);
    std::tm local;
    localtime_r(&now, &local);
    // A leap second is shown as the one before it.
    return COleDateTime(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
                        std::min(local.tm_sec, 59));
}

ManualClock::ManualClock(COleDateTime now) { g_held = HeldClock{now}; }
ManualClock::~ManualClock() { g_held.reset(); }
void ManualClock::Advance(uint64_t milliseconds) { g_held->Elapsed += milliseconds; }
