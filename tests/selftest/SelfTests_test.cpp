#include "selftest/SelfTests.h"

#include <QTemporaryDir>

#include "platform/Exceptions.h"
#include "platform/Regional.h"
#include "platform/UserInterface.h"
#include "selftest/Exercises.h"
#include "util/CommandLine.h"
#include "util/Guards.h"

using Texts = std::vector<CString>;

TEST(SelfTests, AllPassButTheTwoThatWantGermanSettings) {
    const CScopeGuard asked([] { SetCommandLine({"/Test", "/Threadtest"}); }, [] { SetCommandLine({}); });
    const Texts foreign{"Der Test Test_Locale ergab einen Fehler\n", "Der Test Test__atof ergab einen Fehler\n"};
    // German last: the other tests count on it.
    for (const auto& [settings, said] :
         {std::pair(RegionalSettings::American(), foreign), std::pair(RegionalSettings::British(), foreign),
          std::pair(RegionalSettings::German(), Texts())}) {
        SetRegionalSettings(settings);
        ScriptedUser user;
        RunSelfTests();
        EXPECT_EQ(user.Said, said) << settings.LocaleName;
        EXPECT_EQ(CRunning::Count, 0);
    }
}

TEST(SelfTests, AnExceptionIsThatTestsFailureAndTheRunGoesOn) {
    const SelfTest tests[] = {
        {"A", [] { throw std::runtime_error("\xC3\xA4"); }}, {"B", [] {}}, {"C", [] { throw CException("ö"); }}};
    ScriptedUser user;
    RunSelfTests(tests);
    EXPECT_EQ(user.Said, (Texts{"Der Test A ergab einen Fehler\nä", "Der Test C ergab einen Fehler\nö"}));
}

TEST(SelfTests, TheLoadQueryTakesAnyTemporaryFolderAndLeavesNothing) {
    const QTemporaryDir temporary;
    const std::filesystem::path root = temporary.path().toStdString(), folder = root / "a b$x";
    std::filesystem::create_directory(folder);
    const std::string before = std::filesystem::temp_directory_path();
    const CScopeGuard moved([&] { setenv("TMPDIR", folder.c_str(), 1); }, [&] { setenv("TMPDIR", before.c_str(), 1); });

    const int load = TestGetCPU();
    EXPECT_TRUE(load >= 0 && load <= 100) << load;
    // Without quotes, the output would lie beside the folder.
    EXPECT_EQ(std::distance(std::filesystem::recursive_directory_iterator(root), {}), 1);
}
