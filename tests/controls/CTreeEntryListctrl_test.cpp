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
    // A thousand rows with small amounts, but for one. Like those of all long lists, they keep no cells.
    void Fill(int largeRow, int textLength = 80) {
        m_list.OnItemCell = [=](int item, int column) {
            const Cell amount = item == largeRow ? Cell("-123.456.789.012,34", -1.0) : Cell("1,00", 1.0);
            const Cell cells[] = {CString("<b>" + CString(textLength, 'x')), amount, "8000 Sale of food and drinks",
                                  "Cash"};
            return cells[column];
        };
        std::vector<CTreeEntryListctrl::Row> rows(1000);
        for (int i = 0; i < 1000; ++i) rows[i].Item = i;
        m_list.SetOtherRows(std::move(rows));
        QApplication::processEvents();
    }
    // Only a cell whose text is cut off has a tip.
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

TEST_F(ListColumns, StandStillDuringASearchButCutNoAmount) {
    Fill(-1, 20);
    const int text = m_list.columnWidth(Text);
    m_list.HoldTextColumns(true);
    Fill(0, 40);
    EXPECT_EQ(m_list.columnWidth(Text), text);
    EXPECT_TRUE(GetTip(0, Amount).isEmpty());
}

TEST(ListWithCells, HasRoomForItsLongestRowFromTheStartAndKeepsAWholeColumnInSight) {
    CTreeEntryListctrl list({{.Title = "File", .LeastWidth = 50}, {.Title = "Changed", .IsWhole = true}});
    std::vector<CTreeEntryListctrl::Row> rows(1000, {{"a.pdf", "1/1/2026"}, {}});
    rows[900].Cells = {CString(80, 'x'), "12/31/2026 10:00:00 PM"};
    list.resize(300, 200);
    list.show();
    list.SetRows(std::move(rows));
    EXPECT_GE(list.columnWidth(1), list.sizeHintForIndex(list.model()->index(900, 1)).width());
    EXPECT_LE(list.columnWidth(0) + list.columnWidth(1), list.viewport()->width());
}

TEST(ListWithCells, TellsNamesApartThatItCuts) {
    struct PlainList : CTreeEntryListctrl {
        using CTreeEntryListctrl::CTreeEntryListctrl;
        QColor GetRowBkColor(int) const override { return Qt::white; }
    };
    const CString power = "2026-01-15 City power station, ", goods = "Invoice of the sports shop, balls and jerseys, ";
    const std::vector<CString> names = {
        power + "sports hall, January.pdf",        power + "sports hall, February.pdf",
        power + "clubhouse, January.pdf",          goods + "first part of the delivery.pdf",
        goods + "second part of the delivery.pdf", goods + "second part of the delivery, copy.pdf",
        "Scan_20260315_101502_0001.pdf",           "Scan_20260315_101502_0002.pdf"};
    PlainList list({{.Title = "File", .LeastWidth = 80, .IsDistinct = true}, {.Title = "Changed", .IsWhole = true}});
    list.resize(220, 400);
    std::vector<CTreeEntryListctrl::Row> rows;
    for (auto& name : names) rows.push_back({{name, CString("15.03.2026")}, {}});
    list.SetRows(std::move(rows));
    list.show();
    const QImage image = list.viewport()->grab().toImage();
    std::vector<QImage> shown;
    for (int row = 0; row < std::ssize(names); ++row) {
        shown.push_back(image.copy(list.visualRect(list.model()->index(row, 0))));
        for (int other = 0; other < row; ++other)
            EXPECT_TRUE(shown[row] != shown[other]) << names[row] << " looks like " << names[other];
    }
}

}  // namespace
