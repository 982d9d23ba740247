#include "util/Jobs.h"

#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "util/Files.h"

struct JobsTest : testing::Test {
    ManualClock Clock;
    CJobList Jobs;
    std::vector<CString> Ran;
    const CTreeDocument* First = reinterpret_cast<const CTreeDocument*>(1);
    const CTreeDocument* Second = reinterpret_cast<const CTreeDocument*>(2);

    std::function<void()> Note(const CString& text) {
        return [this, text] { Ran.push_back(text); };
    }
    std::vector<CString> RunAfter(uint64_t milliseconds) {
        Clock.Advance(milliseconds);
        Jobs.ProcessDueJobs();
        return std::exchange(Ran, {});
    }
    using Texts = std::vector<CString>;
};

TEST_F(JobsTest, AJobPostedTwiceRunsOnceAtTheLaterTimeWithTheNewTarget) {
    Jobs.PostJob("Update", 100, Note("old"));
    EXPECT_EQ(RunAfter(60), Texts{});
    Jobs.PostJob("Update", 100, Note("new"));
    EXPECT_EQ(RunAfter(60), Texts{});
    EXPECT_EQ(RunAfter(40), Texts{"new"});
    EXPECT_EQ(RunAfter(1000), Texts{});
}

TEST_F(JobsTest, EachDocumentKeepsItsOwnJobs) {
    Jobs.PostJob("AutoSave", 100, Note("first"), First);
    Jobs.PostJob("AutoSave", 100, Note("second"), Second);
    Jobs.PostJob("AutoSave", 100, Note("none"));
    Jobs.RemoveJobsOf(First);
    EXPECT_FALSE(Jobs.HasJob("AutoSave", First));
    EXPECT_EQ(RunAfter(100), (Texts{"second", "none"}));
}

TEST_F(JobsTest, ATickLooksAtOneJobInTurn) {
    Jobs.PostJob("a", 300, Note("a"));
    Jobs.PostJob("b", 0, Note("b"));
    Jobs.PostJob("c", 0, Note("c"));
    EXPECT_FALSE(Jobs.ProcessNextJob());
    EXPECT_TRUE(Jobs.ProcessNextJob());
    EXPECT_TRUE(Jobs.ProcessNextJob());
    EXPECT_FALSE(Jobs.ProcessNextJob());
    EXPECT_EQ(Ran, (Texts{"b", "c"}));
}

TEST_F(JobsTest, ARepeatingJobComesBackUntilItIsDoneOrItsDocumentCloses) {
    int left = 3;
    Jobs.PostJob({"Retry", 100, [&] { return Ran.push_back("retry"), --left > 0; }});
    Jobs.PostJob({"Close", 100, [&] { return Jobs.RemoveJobsOf(First), true; }, First});
    EXPECT_EQ(RunAfter(100), Texts{"retry"});
    EXPECT_EQ(Jobs.GetCount(), 1);
    EXPECT_EQ(RunAfter(99), Texts{});
    EXPECT_EQ(RunAfter(1), Texts{"retry"});
    EXPECT_EQ(RunAfter(100), Texts{"retry"});
    EXPECT_EQ(Jobs.GetCount(), 0);
}

TEST_F(JobsTest, JobsNeverRunNestedAndAFailureIsReportedOnce) {
    Texts errors;
    Jobs.OnError = [&](const std::exception& error) { errors.emplace_back(error.what()); };
    Jobs.PostJob("outer", 0, [&] {
        Jobs.PostJob("inner", 0, Note("inner"));
        EXPECT_FALSE(Jobs.ProcessNextJob());
        throw CException("failed");
    });
    Jobs.PostJob("told", 0, [] { throw CUserException("told"); });
    EXPECT_EQ(RunAfter(0), Texts{"inner"});
    EXPECT_EQ(errors, Texts{"failed"});
}

TEST_F(JobsTest, AFunctionRunsAtOnceOrReplacesTheQueuedOneOfItsName) {
    PostFunctionJob(100, "", Note("now"));
    EXPECT_EQ(Ran, Texts{"now"});
    PostFunctionJob(101, "Search", Note("a"));
    PostFunctionJob(101, "Search", Note("b"));
    Clock.Advance(101);
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(Ran, (Texts{"now", "b"}));
}

TEST_F(JobsTest, AFileIsRemovedWhenItsTimeHasCome) {
    const CString file = GetTempFilename("txt");
    PostRemoveFile(file, 5000);
    for (const bool there : {true, false}) {
        Clock.Advance(4000);
        g_Jobs.ProcessDueJobs();
        EXPECT_EQ(FileExists(file), there);
    }
    EXPECT_EQ(g_Jobs.GetCount(), 0);
}
