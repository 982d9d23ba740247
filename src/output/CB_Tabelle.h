// A table in a report. Its columns are as wide as their texts; where that is too wide, the column heads take two lines,
// and then the widest column is narrowed and its texts wrap. Where that would leave it next to nothing or cut its
// words, it keeps room to be read: then the table is printed smaller if need be, and grows beyond its width as text. A
// table that is only slightly too wide is printed smaller at once.
//
//     auto& table = bericht.AddEintrag(std::make_unique<CB_Tabelle>(2));
//     table.SetColumn(0, "Text", "Text", CB_Tabelle::Left);
//     table.SetColumn(1, "Betrag", "Amount", CB_Tabelle::Right);
//     table.AddRow({buchungstext, BetragStr(betrag)});
//     table.AddRow({"Sum", BetragStr(summe)}, {.Bold = true});
//     table.ShadeRow();
#pragma once

#include <cstdint>
#include <initializer_list>

#include "output/CBerichteintrag.h"

struct CellFormat {
    bool Bold = false, Italic = false;
    uint8_t Points = 0;  // 0: the report's font size

    bool operator==(const CellFormat&) const = default;
};

// The text behind its markup: "{\b}", "{\i}", "{\fs14}", also as "{\b\i}" or "{\b}{\fs14}". Markup that is not closed
// or not known leaves no text.
std::string_view ParseCellFormat(std::string_view text, CellFormat& format);

class CB_Tabelle : public CBerichteintrag {
public:
    // Numbers stand in a font of fixed pitch, except in a Left column. RightApart keeps away from the numbers to the
    // left.
    enum Alignment { NumbersRight, Left, Right, RightApart };

    explicit CB_Tabelle(int columnCount) : m_columns(columnCount) {}

    int HeaderRows = 1;  // drawn again at the top of each new page
    int LeftOffset = 0, SpaceAfter = 15;
    int PaddingLeft = 10, PaddingTop = 10, PaddingRight = 30, PaddingBottom = 10;
    bool GridLines = false;
    int MaxTextWidth = 100;  // of the text lines, in characters

    // The first call starts the header row. Here and below, a column or key that the table lacks stores nothing.
    void SetColumn(int column, const CString& key, std::string_view caption, Alignment alignment = NumbersRight);
    // For a table without a header row.
    void SetAlignment(int column, Alignment alignment);
    int FindColumn(std::string_view key) const;
    // Where the table is too wide, this column is narrowed first: one long voucher number doesn't take the room of all
    // texts.
    void SetReferences(std::string_view key) { m_references = FindColumn(key); }

    // These take texts as they are, never as markup; a tab or a line break in them is a blank. A cell set before the
    // first row was started is an out_of_range.
    void NewRow() { ++m_currentRow; }
    void AddRow(std::initializer_list<std::string_view> texts, CellFormat format = {});
    void SetCellAt(int column, int row, std::string_view text, CellFormat format = {});
    void SetCell(int column, std::string_view text, CellFormat format = {}) {
        SetCellAt(column, m_currentRow, text, format);
    }
    void SetCellByKey(std::string_view key, std::string_view text, CellFormat format = {}) {
        SetCell(FindColumn(key), text, format);
    }
    void SetBoldCell(int column, std::string_view text) { SetCell(column, text, {.Bold = true}); }
    void SetBoldCellByKey(std::string_view key, std::string_view text) { SetBoldCell(FindColumn(key), text); }
    // Not for texts from the books: tabs part the cells, each may begin with markup, and a double quote becomes an
    // apostrophe.
    void AddTabbedRow(CString text);
    // The current row is a sum or heads others: like the header row it is bold and lies on a pale band.
    void ShadeRow() { m_shadedRows.push_back(m_currentRow); }
    // The last row with a cell heads the next one, or is summed up by it: no page ends between them.
    void KeepWithNext() { KeepWithNext(GetRowCount() - 1); }
    void KeepWithNext(int row) { m_keptRows.push_back(row); }

    int GetColumnCount() const { return static_cast<int>(m_columns.size()); }
    int GetCurrentRow() const { return m_currentRow; }
    // Up to the last row in which a cell was set.
    int GetRowCount() const { return m_columns.empty() ? 0 : static_cast<int>(m_cells.size() / m_columns.size()); }
    // Valid until the next cell is set.
    std::string_view GetCellPlain(int column, int row) const;
    CellFormat GetCellFormat(int column, int row) const { return GetCell(column, row).Format; }

    void WriteRtf(const CBericht& bericht, CString& rtf) const override;
    void WriteText(const CBericht& bericht, ReportLines& text) const override;
    void LayOut(CBericht& bericht, CDC& dc) override;
    void OnNewPage(CBericht& bericht) override;
    void Draw(const CBericht& bericht, CDC& dc, int row, int x, int y) const override;

private:
    struct Column {
        CString Key;
        Alignment Align = NumbersRight;
    };
    struct Cell {
        uint32_t Start = 0, Length = 0;  // in m_texts
        CellFormat Format;
    };

    class ColumnWidths;

    const Cell& GetCell(int column, int row) const;
    bool IsNumberCell(int column, int row) const;
    bool IsRightAligned(int column, int row) const;
    // The room before the text, besides the padding. GetGap counts it in figures of the table's font, GetInset as it is
    // laid out.
    int GetGap(int column, int row) const;
    int GetInset(int column, int row) const { return static_cast<int>(std::ceil(GetGap(column, row) * m_digit)); }
    bool IsCaption(int row) const { return m_hasHeaderRow && row == 0; }
    bool IsShaded(int row) const;
    bool IsKeptWithNext(int row) const;
    bool IsEmpty(int row) const;
    // "metricsOf(column, row)" measures a cell, "digit" is the width of a figure.
    template <class Metrics>
    ColumnWidths FitColumns(int available, int padding, float digit, Metrics metricsOf) const;
    Font GetCellFont(const CBericht& bericht, int column, int row) const;
    void CalcSize(const CBericht& bericht, CDC& dc);
    int Scaled(int length) const { return static_cast<int>(length * m_scale); }

    std::vector<Column> m_columns;
    std::vector<Cell> m_cells;                  // whole rows
    CString m_texts;                            // of all cells in one block: a journal has a million of them
    std::vector<int> m_shadedRows, m_keptRows;  // ascending
    int m_currentRow = -1, m_references = -1;
    bool m_hasHeaderRow = false;

    // As laid out, before scaling.
    std::vector<int> m_columnWidths, m_rowHeights;
    float m_digit = 0;
    double m_scale = 1;
};
