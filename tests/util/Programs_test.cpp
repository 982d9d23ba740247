#include "util/Programs.h"

#include <sys/stat.h>

#include <QTemporaryDir>
#include <thread>

#include "platform/UserInterface.h"
#include "util/CFilename.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Paths.h"

TEST(Programs, ACommandIsSplitAtBlanksOutsideQuotes) {
    const std::pair<CString, std::vector<CString>> cases[] = {
        {"", {}},
        {"  convert  a.txt ", {"convert", "a.txt"}},
        {"\"C:\\Program Files\\x.exe\" /a=\"b c\" \"\"", {"C:\\Program Files\\x.exe", "/a=b c", ""}},
        {"a \"open end", {"a", "open end"}},
    };
    for (const auto& [command, arguments] : cases) EXPECT_EQ(SplitCommandLine(command), arguments);
}

TEST(Programs, AProgramGetsItsArgumentsAndFolder) {
    const QTemporaryDir temporary;
    const CString folder = FromRealPath(temporary.path().toStdString()), script = BuildFilename(folder, "Ausgabe.sh");
    WriteFileSafely(ToRealPath(script), "#!/bin/sh\npwd > out.txt\nprintf '%s|' \"$@\" >> out.txt\nexit 3\n");
    chmod(script.c_str(), 0755);

    const ProgramStart start = RunProgram({script, "$(id) ; ä", "b c"}, {}, true);
    EXPECT_TRUE(start.Started);
    EXPECT_EQ(start.ExitCode, 3);
    EXPECT_EQ(ReadWholeFile(ToRealPath(BuildFilename(folder, "out.txt"))), ToRealText(folder + "\n$(id) ; ä|b c|"));
    EXPECT_EQ(RunProgram({"sh", "-c", "exit 4"}, folder, true).ExitCode, 4);
    EXPECT_TRUE(RunProgram({"true"}).Started);
    EXPECT_FALSE(RunProgram({"no-such-program"}, {}, true).Started);
    EXPECT_FALSE(RunProgram({}).Started);

    CFilename found;
    EXPECT_TRUE(found.FindInPath("sh") && found.Exists());
    EXPECT_FALSE(found.FindInPath("no-such-program"));
}

TEST(Programs, CancelAndTheTimeLimitEndAProgramWithAllItStarted) {
    using namespace std::chrono_literals;
    const QTemporaryDir temporary;
    const CString folder = FromRealPath(temporary.path().toStdString());
    ScriptedUser user;
    EXPECT_EQ(RunProgramWithProgress({"sh", "-c", "exit 4"}, folder, "Wait", 60s).ExitCode, 4);

    EXPECT_TRUE(RunProgramWithProgress({"sh", "-c", "(sleep 0.5; touch late) & wait"}, folder, "Wait", 50ms).TimedOut);
    std::this_thread::sleep_for(700ms);
    EXPECT_FALSE(FileExists(BuildFilename(folder, "late")));

    user.Patience = 0;
    EXPECT_TRUE(RunProgramWithProgress({"sleep", "60"}, folder, "Wait").Cancelled);
}

TEST(Guards, WaitingForWorkersEndsWithThemOrWithTheTime) {
    EXPECT_TRUE(WaitForWorkerThreads(0));
    {
        const CRunning running;
        EXPECT_FALSE(WaitForWorkerThreads(20));
        EXPECT_TRUE(IsMainThread());
    }
    std::atomic<bool> started = false;
    std::jthread worker([&] {
        const CRunning running;
        started = true;
        started.notify_one();
        EXPECT_FALSE(IsMainThread());
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
    });
    started.wait(false);
    EXPECT_TRUE(WaitForWorkerThreads(10'000));
}

TEST(Guards, ALockThatDidNotComeInTimeIsNotReleased) {
    std::recursive_timed_mutex mutex;
    const CLockMutex mine(mutex, 0);
    EXPECT_TRUE(mine.IsLocked());
    std::jthread([&] { EXPECT_FALSE(CLockMutex(mutex, 10).IsLocked()); }).join();
    std::jthread([&] { EXPECT_FALSE(CLockMutex(mutex, 10).IsLocked()); }).join();
}
