#include "selftest/Exercises.h"

#include "util/CDosCmd.h"
#include "util/CFilename.h"
#include "util/CThread.h"
#include "util/Guards.h"
#include "util/Strings.h"

namespace {

// A heading, and the last minute's load for each processor.
constexpr char LoadCommand[] =
    R"sh(LC_ALL=C awk -v processors="$(nproc)" )sh"
    R"sh('{ print "LoadPercentage"; print int($1 < processors ? 100 * $1 / processors : 100) }')sh"
    " /proc/loadavg";

std::recursive_timed_mutex g_selfTestMutex;

void Pause() { std::this_thread::sleep_for(std::chrono::milliseconds(50)); }

void HoldMutex() {
    const CLockMutex lock(g_selfTestMutex);
    Pause();
}

class CTestThread : public CThread {
public:
    ~CTestThread() override { Stop(); }

private:
    void Run(std::stop_token) override {
        HoldMutex();
        const CLockMutex lock(g_selfTestMutex);
        Pause();
        HoldMutex();  // the owner of the mutex may take it again
    }
};

}  // namespace

int TestGetCPU() {
    CFilename file;
    const CScopeGuard temporary([&] { file.SetTempName("txt"); }, [&] { file.Delete(); });
    CDosCmd().Execute(CString(LoadCommand) + ">" + QuoteForShell(file));
    CString text;
    file.ReadText(text);
    text.Remove('\r');
    return StrToInt(GetField(text, '\n', 1));
}

void TestThreads() {
    CTestThread thread;
    thread.Start();
    HoldMutex();
    HoldMutex();
}
