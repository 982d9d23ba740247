#include "util/CAsciiDrawing.h"

#include <gtest/gtest.h>

TEST(CAsciiDrawing, GrowsAndOverwrites) {
    CAsciiDrawing drawing;
    EXPECT_EQ(drawing.PutText(3, 0, "ab"), 2);
    drawing.PutText(0, 0, "X");
    drawing.PutText(1, 2, "----");
    drawing.DrawVerticalLine(2, 2);
    EXPECT_THROW(drawing.PutText(-1, 0, "x"), std::out_of_range);
    EXPECT_THROW(drawing.PutText(0, -1, "x"), std::out_of_range);
    EXPECT_EQ(drawing.GetLines(), (std::vector<CString>{"X  ab", "", " -|--", "  |", "  |"}));
}
