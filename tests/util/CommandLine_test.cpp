#include "util/CommandLine.h"

namespace {

TEST(CommandLine, SwitchesAndProjectFile) {
    struct {
        std::vector<CString> Arguments;
        bool Log;
        const char* Filename;  // null: none
    } const cases[] = {
        {{}, false, nullptr},
        {{"/log"}, true, nullptr},
        {{"-LOG", "/home/x/Mein Verein.pek"}, true, "/home/x/Mein Verein.pek"},
        {{"/LOGFILE"}, false, "/LOGFILE"},
        {{"C:\\a.pek", "/Test", "b.pek"}, false, "C:\\a.pek"},
        {{"log"}, false, "log"},
    };
    for (const auto& c : cases) {
        SetCommandLine(c.Arguments);
        EXPECT_EQ(HasCommandLineSwitch("Log"), c.Log);
        CString filename = "untouched";
        EXPECT_EQ(GetCommandLineFilename(filename), c.Filename != nullptr);
        EXPECT_EQ(filename, c.Filename ? c.Filename : "untouched");
    }
    SetCommandLine({});
}

}  // namespace
