#include "output/Printing.h"

#include <gtest/gtest.h>

#include "output/CBericht.h"
#include "output/TestPrinter.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"

namespace {

ReportSource WithLines(int count) {
    return [count] {
        auto bericht = std::make_shared<CBericht>();
        for (int line = 0; line < count; ++line) bericht->AddText("line");
        return bericht;
    };
}

TEST(Printing, EachReportOfAJobCountsItsOwnPages) {
    TestPrinter printer;
    EXPECT_TRUE(PrintReports("Statements", {WithLines(100), [] { return nullptr; }, WithLines(1)}));
    std::vector<CString> footers;
    for (const auto& page : printer.Jobs.at(0).Pages) footers.push_back(page.GetRows().back());
    EXPECT_EQ(footers, (std::vector<CString>{"1/2", "2/2", "1/1"}));
}

TEST(Printing, AFailureIsToldAndGivesUpTheJob) {
    ScriptedUser user;
    TestPrinter printer;
    const auto failing = []() -> std::shared_ptr<CBericht> { throw CException("broken"); };
    EXPECT_FALSE(PrintReports("", {WithLines(1), failing}));
    EXPECT_FALSE(PrintReports("", {[] { return nullptr; }}));
    EXPECT_EQ(user.Said, (std::vector<CString>{"broken", "There is nothing to print."}));
    EXPECT_TRUE(printer.Jobs.empty());
}

}  // namespace
