#include "controls/CTreeEntryListctrl.h"

#include <gtest/gtest.h>

#include <QApplication>

namespace {

class ListColumns : public testing::Test {
protected:
    enum { Text, Amount, Account };

    ListColumns() {
        m_list.resize(900, 200);
        m_list.show();
    }
    // A thousand rows with small amounts, but for one.
    void Fill(int largeRow) {
        std::vector<CTreeEntryListctrl::Row> rows;
        for (int i = 0; i < 1000; ++i) {
            const Cell amount = i == largeRow ? Cell("-123.456.789.012,34", -1.0) : Cell("1,00", 1.0);
            rows.push_back({{CString("<b>" + CString(80, 'x')), amount, "8000 Sale of food and drinks", "Cash"}, {}});
        }
        m_list.SetOtherRows(std::move(rows));
        QApplication::processEvents();
    }
    // Only what is cut off has one.
    QString GetTip(int row, int column) {
        QApplication::processEvents();
        return m_list.model()->index(row, column).data(Qt::ToolTipRole).toString();
    }

    CTreeEntryListctrl m_list{
        {{.Title = "Text", .LeastWidth = 100}, {"Amount", true}, {.Title = "Account", .LeastWidth = 100}, {"Folder"}}};
};

TEST_F(ListColumns, ShowAnAmountInFullThatScrollingBringsIntoSight) {
    Fill(900);
    ASSERT_FALSE(GetTip(900, Amount).isEmpty());
    m_list.MarkRow(900);
    EXPECT_TRUE(GetTip(900, Amount).isEmpty());
}

TEST_F(ListColumns, ShowAnAmountInFullThatSortingBringsIntoSight) {
    Fill(900);
    m_list.sortByColumn(Amount, Qt::AscendingOrder);
    EXPECT_TRUE(GetTip(0, Amount).isEmpty());
}

TEST_F(ListColumns, KeepOnlyTheWidthThatTheUserSetAndDontShrinkBack) {
    Fill(-1);
    m_list.setColumnWidth(Text, 50);
    Fill(0);
    EXPECT_EQ(m_list.columnWidth(Text), 50);
    EXPECT_TRUE(GetTip(0, Amount).isEmpty());
    const int wide = m_list.columnWidth(Amount);
    Fill(-1);
    EXPECT_EQ(m_list.columnWidth(Amount), wide);
}

TEST_F(ListColumns, LetTextsGiveWayInANarrowList) {
    Fill(0);
    EXPECT_TRUE(GetTip(0, Account).isEmpty());
    m_list.resize(480, 200);
    EXPECT_TRUE(GetTip(0, Amount).isEmpty());
    EXPECT_LE(m_list.columnViewportPosition(Account + 1), m_list.viewport()->width());
    EXPECT_TRUE(GetTip(0, Text).contains(QStringLiteral("&lt;b&gt;xxx")));
    m_list.resize(200, 200);
    EXPECT_EQ(m_list.columnWidth(Text), 100);
}

}  // namespace
