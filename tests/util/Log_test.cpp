#include "util/Log.h"

#include "platform/Clock.h"
#include "util/Files.h"
#include "util/OwnLog.h"

namespace {

TEST(Log, OneFileADay) {
    const OwnLog own;
    const std::filesystem::path& folder = own.Folder;
    ManualClock clock(COleDateTime(2026, 12, 12, 23, 59, 0));
    WriteLog("not started");
    EXPECT_FALSE(std::filesystem::exists(folder));

    StartLog();
    WriteLog("Start program");
    WriteLog("a\r\nb\tc");
    clock.Advance(60'000);
    WriteLog("next day");
    EXPECT_EQ(ReadWholeFile(folder / "log2026_12_12.txt"),
              "12.12.2026 23:59:00 Start program\r\n23:59:00 a\\r\\nb\\tc\r\n");
    EXPECT_EQ(ReadWholeFile(folder / "log2026_12_13.txt"), "13.12.2026 00:00:00 next day\r\n");
}

}  // namespace
