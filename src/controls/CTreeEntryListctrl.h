// The list of the information panes: each row stands for an entry of a project, and goes with it. Closing a project
// empties the list.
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
        bool HasPicture = false;  // that of the row's entry
        int LeastWidth = 0;    // if it has one, it gives way down to it while such columns or figures are out of sight
        bool IsWhole = false;  // is kept in sight like a figure
        bool ShowsLevel = false;  // is indented by the row's level
        bool IsMinor = false;     // opens no wider than its title
        bool IsDistinct = false;  // what is cut keeps the part in which it differs from the others
    };
    // Least widths at which one still tells a booking's text, and an account.
    static constexpr int TextWidth = 200, AccountWidth = 120;
    struct Row {
        std::vector<Cell> Cells;
        WeakEntry<> Entry;   // empty in rows that stand for none
        int Item = -1;       // the pane's own number for it, which stays with it in every order
        bool IsSum = false;  // stands out, and stays on top in every order
        // Of rows that form a tree. A heading has others below it, and is bold.
        bool IsHeading = false;
        int Level = 0;
    };
    // On either side of a cell and of its title, besides what the style leaves free.
    static constexpr int Padding = 4;
    // Says what stands in the columns behind a row's own cells, as they are looked at. Long lists keep no cells at all.
    std::function<Cell(CTreeEntry& entry, int column)> OnCell;
    // In its place, where one entry has several rows.
    std::function<Cell(int item, int column)> OnItemCell;

    // One line for the user while there are no rows: what fills the list.
    CString WhenEmpty;

    explicit CTreeEntryListctrl(std::vector<Column> columns, QWidget* parent = nullptr);

    // In place of all rows before. The chosen order, the marked entry and the place in the list stay. Where the marked
    // one has gone, the arrows lead to those that were beside it.
    void SetRows(std::vector<Row> rows);
    // The same for rows about something else: they are shown from the top, and none is marked.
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
    // What a command is about while the pane has the keys.
    virtual CTreeEntry* GetMeant() const { return GetEntry(); }
    // Or the nearest that there is.
    void MarkRow(int row);
    // For rows that belong to no project: they stay when one closes.
    void OutliveProjects() { m_documentClosed.reset(); }

    // While it is on, the columns that may give way don't grow either: they stand still during a search.
    void HoldTextColumns(bool on) { m_holdsTexts = on; }

    virtual QColor GetRowBkColor(int row) const;

    // A double click or Return on a row; goes to the entry in the project tree unless a pane wants something else.
    std::function<void(CTreeEntry&)> OnChosen;
    // With the keys, as a click on its row there would.
    static void GoTo(CTreeEntry& entry);
    // Hands over the entry of the marked row, if there is one. What goes wrong is shown.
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
    // Among the rows that keep their cells, in sight or not.
    int MeasureLongest(int column) const;
    void ShareWidth();
    // All but the last, where that one takes the rest of the width.
    int CountFixedColumns() const;

    Model* m_model;
    struct Width {
        int Wanted = 0;  // only grows, so that the columns stand still while one steps through accounts
        bool IsTheUsers = false;
    };
    std::vector<Width> m_widths;
    bool m_fitting = false, m_holdsTexts = false;
    QTimer m_removeGone;
    Notice<CTreeEntry>::Subscription m_entryDeleted;
    Notice<CTreeDocument>::Subscription m_documentChanged, m_documentClosed;
};
