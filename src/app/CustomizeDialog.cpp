#include "app/CustomizeDialog.h"

#include <QGridLayout>
#include <QListWidget>
#include <QScrollBar>
#include <QShortcut>

#include "app/CommandBar.h"
#include "app/FrameToolbars.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/strings/customize.h"
#include "util/Strings.h"

namespace {

enum Column { MenuColumn, ButtonColumn, BarColumn };
enum Row { UpperLabelRow, UpperRow, LowerLabelRow, LowerRow };

QLabel* AddList(QGridLayout& grid, int labelRow, int column, const CString& text, QListWidget& list) {
    auto* label = new QLabel(ToQt(text));
    label->setBuddy(&list);
    grid.addWidget(label, labelRow, column);
    grid.addWidget(&list, labelRow + 1, column);
    list.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    list.setMinimumWidth(list.fontMetrics().averageCharWidth() * 30);
    return label;
}

void PressOn(QKeySequence key, QWidget& list, QPushButton& button) {
    new QShortcut(key, &list, &button, &QPushButton::click, Qt::WidgetShortcut);
}

}  // namespace

// Commands with their pictures, which can be dragged.
class CustomizeDialog::ButtonList : public QListWidget {
public:
    // The bar whose buttons this list shows, and which takes what is dropped here.
    CommandBar* Bar = nullptr;

    explicit ButtonList(const FrameToolbars& toolbars) : m_toolbars(toolbars) {
        setDragEnabled(true);
        setIconSize({16, 16});
    }

    QListWidgetItem& Add(int command) {
        const QAction* action = m_toolbars.GetAction(command);
        QPixmap blank(iconSize());
        blank.fill(Qt::transparent);
        auto* item =
            new QListWidgetItem(action && !action->icon().isNull() ? action->icon() : QIcon(blank),
                                action ? action->text() : ToQt("— " + LoadStr(Str::CustomizeSeparator) + " —"));
        item->setData(Qt::UserRole, command);
        addItem(item);
        return *item;
    }
    int GetCommand() const { return currentItem()->data(Qt::UserRole).toInt(); }

protected:
    void startDrag(Qt::DropActions) override {
        CommandBar::Drag(*this, std::make_unique<DraggedButton>(GetCommand(), Bar, currentRow()),
                         m_toolbars.GetAction(GetCommand()));
    }
    QStringList mimeTypes() const override { return {DraggedButton::Format}; }
    bool dropMimeData(int row, const QMimeData* data, Qt::DropAction) override {
        const auto* dragged = dynamic_cast<const DraggedButton*>(data);
        if (dragged) Bar->Drop(*dragged, row);
        return dragged;
    }

private:
    const FrameToolbars& m_toolbars;
};

CustomizeDialog::CustomizeDialog(FrameToolbars& toolbars, QWidget* parent)
    : QDialog(parent),
      m_toolbars(toolbars),
      m_menus(new QListWidget),
      m_bars(new QListWidget),
      m_commands(new ButtonList(toolbars)),
      m_buttons(new ButtonList(toolbars)) {
    setWindowTitle(ToQt(LoadStr(Str::CustomizeTitle)));
    auto* rows = new QVBoxLayout(this);
    auto* grid = new QGridLayout;
    rows->addLayout(grid, 1);
    CreateLists(*grid);
    CreateButtons(*grid);

    auto* hint = new QLabel(ToQt(LoadStr(Str::CustomizeHint)));
    hint->setWordWrap(true);
    rows->addWidget(hint);
    auto* last = new QHBoxLayout;
    rows->addSpacing(FormSpacing);
    rows->addLayout(last);
    last->addLayout(CreateSwitches());
    last->addStretch();
    last->addWidget(CreateButton(Str::CustomizeClose, [this] { close(); }));

    m_menus->setCurrentRow(0);
    m_bars->setCurrentRow(0);
    resize(sizeHint().expandedTo({fontMetrics().height() * 48, fontMetrics().height() * 34}));
}

void CustomizeDialog::CreateLists(QGridLayout& grid) {
    AddList(grid, UpperLabelRow, MenuColumn, LoadStr(Str::CustomizeMenus), *m_menus);
    AddList(grid, LowerLabelRow, MenuColumn, LoadStr(Str::CustomizeCommands), *m_commands);
    AddList(grid, UpperLabelRow, BarColumn, LoadStr(Str::CustomizeToolbars), *m_bars);
    m_buttonsLabel = AddList(grid, LowerLabelRow, BarColumn, {}, *m_buttons);
    m_buttons->setDragDropMode(QAbstractItemView::DragDrop);
    grid.setRowStretch(LowerRow, 1);

    for (const FrameToolbars::MenuCommands& menu : m_toolbars.GetMenus()) m_menus->addItem(menu.Title);
    for (CommandBar* bar : m_toolbars.GetBars()) Follow(*bar, m_bars->count());
    const int height = m_bars->sizeHintForRow(0) * m_bars->count() + 2 * m_bars->frameWidth();
    for (QListWidget* list : {m_menus, m_bars}) list->setFixedHeight(height);

    connect(m_menus, &QListWidget::currentRowChanged, this, &CustomizeDialog::ShowCommands);
    connect(m_bars, &QListWidget::currentRowChanged, this, &CustomizeDialog::ShowButtons);
    connect(m_buttons, &QListWidget::currentRowChanged, this, &CustomizeDialog::EnableButtons);
    connect(m_bars, &QListWidget::itemChanged, this, [this](QListWidgetItem* item) {
        m_bars->setCurrentItem(item);
        GetBar().setVisible(item->checkState() == Qt::Checked);
    });
}

// The bar may also be changed from outside: by its menus, a drag, a reset.
void CustomizeDialog::Follow(CommandBar& bar, int row) {
    auto* item = new QListWidgetItem(bar.windowTitle(), m_bars);
    const auto tick = [item, &bar] { item->setCheckState(bar.isHidden() ? Qt::Unchecked : Qt::Checked); };
    tick();
    // Queued: a bar that starts to float is hidden for a moment.
    connect(bar.toggleViewAction(), &QAction::toggled, this, tick, Qt::QueuedConnection);
    connect(&bar, &CommandBar::ButtonsChanged, this, [this, &bar] {
        if (&bar == &GetBar()) ShowButtons();
    });
    connect(&bar, &CommandBar::ButtonChosen, this, [this, row](int index) {
        m_bars->setCurrentRow(row);
        m_buttons->setCurrentRow(index);
    });
}

template <class Action>
QPushButton* CustomizeDialog::CreateButton(StringId text, Action action) {
    auto* button = new QPushButton(ToQt(LoadStr(text)), this);
    button->setAutoDefault(false);
    connect(button, &QPushButton::clicked, this, action);
    return button;
}

void CustomizeDialog::CreateButtons(QGridLayout& grid) {
    const auto move = [this](int by) { GetBar().Move(m_buttons->currentRow(), m_buttons->currentRow() + by); };
    QPushButton* add = CreateButton(Str::CustomizeAdd, [this] { Add(m_commands->GetCommand()); });
    QPushButton* separator = CreateButton(Str::CustomizeAddSeparator, [this] { Add(0); });
    m_remove = CreateButton(Str::CustomizeRemove, [this] { GetBar().Remove(m_buttons->currentRow()); });
    m_up = CreateButton(Str::CustomizeUp, [move] { move(-1); });
    // Moving down means moving before the next button but one.
    m_down = CreateButton(Str::CustomizeDown, [move] { move(2); });
    QPushButton* reset = CreateButton(Str::CustomizeReset, [this] { GetBar().Reset(); });

    auto* column = new QVBoxLayout;
    for (const auto& group : {std::vector{add, separator, m_remove}, {m_up, m_down}, {reset}}) {
        for (QPushButton* button : group) column->addWidget(button);
        column->addSpacing(FormMargin);
    }
    column->addStretch();
    grid.addLayout(column, LowerRow, ButtonColumn);

    connect(m_commands, &QListWidget::doubleClicked, add, &QPushButton::click);
    PressOn(Qt::Key_Return, *m_commands, *add);
    PressOn(Qt::Key_Enter, *m_commands, *add);
    PressOn(Qt::Key_Delete, *m_buttons, *m_remove);
}

QLayout* CustomizeDialog::CreateSwitches() {
    using Switches = FrameToolbars::Switches;
    auto* row = new QHBoxLayout;
    row->setSpacing(FormMargin);
    for (const auto& [text, on] : {std::pair{Str::CustomizeTooltips, &Switches::Tooltips},
                                   {Str::CustomizeShortcutKeys, &Switches::ShortcutKeys},
                                   {Str::CustomizeLargeIcons, &Switches::LargeIcons}}) {
        auto* box = new QCheckBox(ToQt(LoadStr(text)));
        row->addWidget(box);
        const auto show = [this, box, on] {
            box->setChecked(m_toolbars.GetSwitches().*on);
            box->setEnabled(on != &Switches::ShortcutKeys || m_toolbars.GetSwitches().Tooltips);
        };
        show();
        connect(&m_toolbars, &FrameToolbars::SwitchesChanged, box, show);
        connect(box, &QCheckBox::clicked, this, [this, on](bool checked) {
            Switches switches = m_toolbars.GetSwitches();
            switches.*on = checked;
            m_toolbars.SetSwitches(switches);
        });
    }
    return row;
}

CommandBar& CustomizeDialog::GetBar() const { return *m_toolbars.GetBars().at(m_bars->currentRow()); }

void CustomizeDialog::ShowCommands() {
    m_commands->clear();
    for (const int command : m_toolbars.GetMenus().at(m_menus->currentRow()).Commands) m_commands->Add(command);
    m_commands->setCurrentRow(0);
}

void CustomizeDialog::ShowButtons() {
    CommandBar& bar = GetBar();
    // The list of the same bar stays where it is. Another bar's list starts at its end, where new buttons go.
    const bool same = std::exchange(m_buttons->Bar, &bar) == &bar;
    const int marked = same ? m_buttons->currentRow() : int(bar.GetButtons().size());
    const int top = same ? m_buttons->verticalScrollBar()->value() : 0;

    m_buttonsLabel->setText(ToQt(FormatStr(LoadStr(Str::CustomizeButtons), FromQt(bar.windowTitle()))));
    // While the list is empty, the buttons beside it would be disabled and lose the focus.
    const QSignalBlocker quiet(m_buttons);
    m_buttons->clear();
    for (const auto [command, hidden] : bar.GetButtons()) {
        QListWidgetItem& item = m_buttons->Add(command);
        if (!command || hidden) item.setForeground(GetColors().FadedInk);
    }
    m_buttons->doItemsLayout();
    m_buttons->verticalScrollBar()->setValue(top);
    m_buttons->setCurrentRow(std::min(std::max(marked, 0), m_buttons->count() - 1));
    EnableButtons();
}

void CustomizeDialog::EnableButtons() {
    const int row = m_buttons->currentRow();
    const auto enable = [this](QPushButton& button, bool on) {
        // The focus would go on to "Reset toolbar", and the next key press that.
        if (!on && button.hasFocus()) m_buttons->setFocus();
        button.setEnabled(on);
    };
    enable(*m_remove, row >= 0);
    enable(*m_up, row > 0);
    enable(*m_down, row >= 0 && row + 1 < m_buttons->count());
}

void CustomizeDialog::Add(int command) { GetBar().Insert(command, m_buttons->currentRow() + 1); }
