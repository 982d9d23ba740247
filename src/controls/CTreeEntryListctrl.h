// The list of the information panes. Each row stands for an entry of a project, and goes when that entry is deleted.
// Closing a project empties the list.
#pragma once

#include <QTimer>
#include <QTreeView>
#include <functional>
#include <vector>

#include "platform/CString.h"
#include "tree/Observers.h"
#include "tree/WeakEntry.h"
#include "util/Cell.h"

class CTreeEntryListctrl : public QTreeView {
    Q_OBJECT

public:
    struct Column {
        CString Title;
        bool IsNumber = false;    // stands on the right
        bool HasPicture = false;  // the picture of the row's entry
        int LeastWidth = 0;       // where room lacks, the column shrinks to it; 0: it doesn't shrink
        bool IsWhole = false;     // others shrink to keep it in sight, as for a number
        bool ShowsLevel = false;  // is indented by the row's level
        bool IsMinor = false;     // opens no wider than its title
        bool IsDistinct = false;  // a text that is cut keeps the part in which it differs from the others
    };
    // Least widths at which the user can still recognise a booking's text, and an account.
    static constexpr int TextWidth = 200, AccountWidth = 120;
    struct Row {
        std::vector<Cell> Cells;
        WeakEntry<> Entry;   // empty when the row stands for no entry
        int Item = -1;       // the pane's own number for the row, the same in every order
        bool IsSum = false;  // stands out, and stays on top in every order
        // For rows that form a tree. A heading has other rows below it, and is bold.
        bool IsHeading = false;
        int Level = 0;
    };
    // The room on either side of a cell and of a title, besides what the style leaves free.
    static constexpr int Padding = 4;
    // Gives the cells that a row does not hold itself, whenever they are looked at. Long lists hold only those of their
    // sums.
    std::function<Cell(CTreeEntry& entry, int column)> OnCell;
    // Replaces OnCell where one entry has several rows.
    std::function<Cell(int item, int column)> OnItemCell;

    // Shown while there are no rows: tells the user what fills the list.
    CString WhenEmpty;

    explicit CTreeEntryListctrl(std::vector<Column> columns, QWidget* parent = nullptr);

    // Replaces all rows. The chosen order, the marked entry and the place in the list stay. If the marked entry has
    // gone, the arrow keys lead to the rows that were beside it.
    void SetRows(std::vector<Row> rows);
    // Like SetRows, for rows about something else: the list starts at the top, and no row is marked.
    void SetOtherRows(std::vector<Row> rows);
    void RemoveRows(const std::function<bool(const Row&)>& which);
    void DeleteAllRows() { SetRows({}); }
    const std::vector<Row>& GetRows() const;
    Cell GetCell(int row, int column) const { return GetCell(GetRows()[row], column); }
    CString GetText(int row, int column) const { return GetCell(row, column).Text; }
    // -1: none. Qt's current row need not be marked: it only says where the arrows go on from.
    int GetMarkedRow() const;
    // The entry of the marked row.
    virtual CTreeEntry* GetEntry() const;
    // The entry that a command is for while the pane has the keyboard focus.
    virtual CTreeEntry* GetMeant() const { return GetEntry(); }
    // Marks this row, or the nearest that there is.
    void MarkRow(int row);
    // For rows that belong to no project: they stay when one closes.
    void OutliveProjects() { m_documentClosed.reset(); }

    // While on, the columns with a LeastWidth don't grow either: they stand still during a search.
    void HoldTextColumns(bool on) { m_holdsTexts = on; }

    virtual QColor GetRowBkColor(int row) const;

    // Called on a double click or Return on a row; GoTo unless the pane wants something else.
    std::function<void(CTreeEntry&)> OnChosen;
    // Selects the entry in the project tree, and gives the tree the keyboard focus.
    static void GoTo(CTreeEntry& entry);
    // Calls `take` with the entry of the marked row, if there is one. Errors are shown to the user.
    void Choose(const std::function<void(CTreeEntry&)>& take);

Q_SIGNALS:
    void CtrlReturnPressed();
    void ItemChanged();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void drawRow(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index, const QEvent* event) const override;
    void currentChanged(const QModelIndex& current, const QModelIndex& previous) override;

private:
    class Model;
    class Delegate;
    Cell GetCell(const Row& row, int column) const;
    int FindLastThatStays(const std::vector<Row>& rows) const;
    void FitColumns(bool numbersOnly = false);
    // The width of the longest text of the column, in sight or not, among the cells that the rows have themselves.
    int MeasureLongest(int column) const;
    void ShareWidth();
    // All columns but the last, if that one takes the rest of the width.
    int CountFixedColumns() const;

    Model* m_model;
    struct Width {
        int Wanted = 0;  // only grows, so that the columns stand still while the user steps through accounts
        bool IsTheUsers = false;
    };
    std::vector<Width> m_widths;
    bool m_fitting = false, m_holdsTexts = false;
    QTimer m_removeGone;
    Notice<CTreeEntry>::Subscription m_entryDeleted;
    Notice<CTreeDocument>::Subscription m_documentChanged, m_documentClosed;
};
