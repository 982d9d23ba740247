#include "util/RecentFiles.h"

#include "OwnSettings.h"

TEST(RecentFiles, HoldTheLastEightWithTheNewestInFront) {
    OwnSettings settings;
    for (const char* path : {"1", "2", "3", "4", "5", "6", "7", "8", "9", "3"}) AddRecentFile(path);
    RemoveRecentFile("8");
    EXPECT_EQ(GetRecentFiles(), (std::vector<CString>{"3", "9", "7", "6", "5", "4", "2"}));
}
