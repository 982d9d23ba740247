#include "controls/AllPictures.h"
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
