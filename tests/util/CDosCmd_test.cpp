#include "util/CDosCmd.h"

#include <gtest/gtest.h>

#include <csignal>

#include "platform/Exceptions.h"
#include "util/Guards.h"
#include "util/Paths.h"
#include "util/Strings.h"

TEST(CThread, CountsFromItsStartUntilItIsStoppedOrThrows) {
    struct Worker : CThread {
        ~Worker() override { Stop(); }
        void Run(std::stop_token stop) override {
            if (Throws) throw CException();
            while (!stop.stop_requested()) std::this_thread::yield();
        }
        bool Throws = false;
    } worker, neverStarted;
    worker.Start();
    EXPECT_EQ(CRunning::Count, 1);
    worker.Stop();
    EXPECT_EQ(CRunning::Count, 0);

    worker.Throws = true;
    worker.Start();
    WaitForWorkerThreads();
    EXPECT_EQ(CRunning::Count, 0);
}

TEST(CDosCmd, OneShellAnswersCommandAfterCommand) {
    CDosCmd shell;
    EXPECT_EQ(shell.Execute("pwd") + "/", GetProgramDirectory());
    const struct {
        CString Command, Output;
        bool Errors = false;
    } cases[] = {
        {"cd /usr; name='ä b'", ""},
        {"pwd; echo \"$name\" # remark", "/usr\nä b"},
        {"printf 'a\\r\\n'; sleep 0.05; printf 'b\\n\\n'", "a\nb"},
        {"echo '>|>'; sleep 0.05; echo late", ">|>\nlate"},
        {"cat", ""},
        {"echo 'open", "", true},
        {"printf %s " + QuoteForShell("'$name' \\ &#39;`id`"), "'$name' \\ '`id`"},
        {"no-such-program", "", true},
        {"", ""},
    };
    for (const auto& [command, output, errors] : cases) {
        EXPECT_EQ(shell.Execute(command), output) << command;
        EXPECT_EQ(!shell.GetErrorText().IsEmpty(), errors) << command;
    }

    const CString numbers = shell.Execute("seq 100000");
    EXPECT_EQ(std::ranges::count(numbers, '\n') + 1, 100'000);
    EXPECT_EQ(shell.Execute("seq 100000 >&2"), "");
    EXPECT_TRUE(shell.GetErrorText() == numbers + "\n");
}

TEST(CDosCmd, AShellThatHasEndedRaisesAnException) {
    // In the second case the pipes outlive the shell.
    for (const char* command : {"exit", "sleep 2 & exit"}) {
        const auto start = std::chrono::steady_clock::now();
        CDosCmd shell;
        EXPECT_THROW(shell.Execute(command), CException);
        EXPECT_TRUE(WaitForWorkerThreads(1000));
        EXPECT_THROW(shell.Execute("pwd"), CException);
        EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
    }
}

TEST(CIOProcess, FindsAMarkInPiecesAndEndsAProgramThatStays) {
    int process = 0;
    {
        CIOProcess program;
        ASSERT_TRUE(program.Start({"sh", "-c", "printf \"$$>\"; sleep 0.05; printf '|>'; exec sleep 600"}, {}));
        process = StrToInt(program.ReadUntil(">|>").value());
        EXPECT_EQ(kill(process, 0), 0);
    }
    EXPECT_EQ(kill(process, 0), -1);
    EXPECT_EQ(CRunning::Count, 0);

    CIOProcess missing;
    EXPECT_FALSE(missing.Start({"no-such-program"}, {}));
    EXPECT_FALSE(missing.Write("x"));
    EXPECT_FALSE(missing.ReadUntil("x"));
}
