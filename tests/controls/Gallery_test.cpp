#include <QDockWidget>
#include <QFormLayout>
#include <QMenuBar>
#include <QProgressBar>
#include <QRadioButton>
#include <QStatusBar>
#include <QToolBar>
#include <QTreeWidget>
#include <QTreeWidgetItem>

#include "controls/AllPictures.h"
#include "controls/Edits.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "controls/SetupDialog.h"

// Pictures to look at, in the folder that GALLERY names.
class Gallery : public testing::Test {
protected:
    void SetUp() override {
        if (!qEnvironmentVariableIsSet("GALLERY")) GTEST_SKIP() << "GALLERY names no folder";
    }
    static void Save(QWidget& widget, const QString& name) {
        widget.show();
        QApplication::processEvents();
        const QString file = qEnvironmentVariable("GALLERY") + u'/' + name + QStringLiteral(".png");
        EXPECT_TRUE(widget.grab().save(file)) << file.toStdString();
    }
};

TEST_F(Gallery, Pictures) {
    QWidget window;
    auto* grid = new QGridLayout(&window);
    int count = 0;
    for (const auto& [name, icon] : LoadAllPictures()) {
        const int row = count / 5, column = count % 5 * 3;
        for (const int size : {16, 32}) {
            auto* label = new QLabel;
            label->setPixmap(icon.pixmap(size));
            grid->addWidget(label, row, column + size / 32);
        }
        grid->addWidget(new QLabel(ToQt(name)), row, column + 2);
        ++count;
    }
    Save(window, QStringLiteral("pictures"));
}

TEST_F(Gallery, Dialogs) {
    for (const auto& [name, number] : GetResourceNames()) {
        if (!name.starts_with("Dlg::") || !name.ends_with("::Dialog")) continue;
        SetupDialog dialog(DialogId{number});
        const auto* tabs = dialog.findChild<QTabWidget*>();
        for (int page = 0; page < (tabs ? tabs->count() : 1); ++page) {
            dialog.Sheet.SetPage(page);
            Save(dialog, QStringLiteral("dialog-%1-%2").arg(ToQt(name).section(QStringLiteral("::"), 1, 1)).arg(page));
        }
    }
}

TEST_F(Gallery, Controls) {
    for (const Look look : {Look::Light, Look::Dark}) {
        ApplyLook(look);
        QMainWindow window;
        auto* tabs = new QTabWidget;
        window.setCentralWidget(tabs);
        auto* page = new QWidget;
        auto* form = new QFormLayout(page);
        tabs->addTab(page, QStringLiteral("Data"));
        tabs->addTab(new QWidget, QStringLiteral("Checking"));

        auto* text = new CNotifyChangeEdit;
        text->SetText("Büromaterial");
        form->addRow(QStringLiteral("Text"), text);
        auto* date = new CDateEdit;
        date->SetText("15.04.2022");
        form->addRow(QStringLiteral("Date"), date);
        auto* amount = new CEditMitRechner;
        amount->SetText("1234,50");
        form->addRow(QStringLiteral("Amount"), amount);
        auto* locked = new CNumEdit;
        locked->SetText("17");
        locked->setReadOnly(true);
        form->addRow(QStringLiteral("Batch"), locked);
        auto* account = new QComboBox;
        account->setEditable(true);
        account->addItems({QStringLiteral("1200 Bank"), QStringLiteral("1000 Kasse")});
        form->addRow(QStringLiteral("Debit account"), account);
        auto* choice = new QComboBox;
        choice->addItems({QStringLiteral("all"), QStringLiteral("not reviewed")});
        form->addRow(QStringLiteral("Status"), choice);
        auto* check = new QCheckBox(QStringLiteral("checked"));
        check->setChecked(true);
        auto* off = new QCheckBox(QStringLiteral("open item"));
        auto* disabled = new QCheckBox(QStringLiteral("accepted"));
        disabled->setEnabled(false);
        auto* radio = new QRadioButton(QStringLiteral("one"));
        radio->setChecked(true);
        auto* checks = new QHBoxLayout;
        for (QWidget* each : {(QWidget*)check, (QWidget*)off, (QWidget*)disabled, (QWidget*)radio,
                              (QWidget*)new QRadioButton(QStringLiteral("two"))})
            checks->addWidget(each);
        form->addRow(checks);
        auto* memo = new CMemoEdit;
        memo->SetText("Rechnung liegt im Ordner 3\r\nzweite Zeile");
        form->addRow(QStringLiteral("Comment"), memo);
        auto* note = new QLabel(QStringLiteral("Invalide date"));
        SetBkColor(*note, GetColors().Note);
        form->addRow(note);
        auto* bar = new QProgressBar;
        bar->setValue(42);
        form->addRow(bar);
        auto* buttons = new QHBoxLayout;
        auto* ok = new QPushButton(QStringLiteral("OK"));
        auto* gone = new QPushButton(QStringLiteral("Disabled"));
        gone->setEnabled(false);
        buttons->addStretch();
        for (QPushButton* each : {ok, new QPushButton(QStringLiteral("Cancel")), gone}) buttons->addWidget(each);
        form->addRow(buttons);

        auto* dock = new QDockWidget(QStringLiteral("Overview accounts"), &window);
        auto* list = new QTreeWidget;
        list->setHeaderLabels({QStringLiteral("Id"), QStringLiteral("Text"), QStringLiteral("Debit")});
        for (int i = 0; i < 40; ++i) {
            auto* item = new QTreeWidgetItem(
                list, {QString::number(1000 + i), QStringLiteral("Konto %1").arg(i), QStringLiteral("1.234,50")});
            item->setIcon(0, GetEntryIcon("Konto", i % 3 ? 0 : 1903));
            if (i == 3) new QTreeWidgetItem(item, {QStringLiteral("1003.1")});
        }
        list->setAlternatingRowColors(true);
        list->setCurrentItem(list->topLevelItem(2));
        dock->setWidget(list);
        window.addDockWidget(Qt::RightDockWidgetArea, dock);
        auto* other = new QDockWidget(QStringLiteral("Messages"), &window);
        window.addDockWidget(Qt::RightDockWidgetArea, other);
        window.tabifyDockWidget(dock, other);
        dock->raise();

        window.menuBar()->addMenu(QStringLiteral("&File"));
        window.menuBar()->addMenu(QStringLiteral("&Edit"));
        QToolBar* tools = window.addToolBar(QStringLiteral("Standard"));
        for (const int command :
             {57603, 6042, 57607, 0,    2001, 2003, 2000, 0,    6016, 6024, 6033, 6039, 0,    6067, 0,
              6000,  6008, 6011,  6014, 6017, 6023, 6030, 6035, 6040, 6044, 6050, 6055, 6058, 0,    6002}) {
            if (!command)
                tools->addSeparator();
            else
                tools->addAction(GetCommandIcon(command), QString());
        }
        tools->actions().at(9)->setCheckable(true);
        tools->actions().at(9)->setChecked(true);
        window.statusBar()->showMessage(QStringLiteral("Ready"));
        window.resize(1000, 640);
        date->setFocus();
        Save(window, look == Look::Light ? QStringLiteral("controls") : QStringLiteral("dark"));
    }
    ApplyLook(Look::Light);
}
