#include "vouchers/DocumentView_Window.h"

#include <sys/stat.h>

#include <QPdfWriter>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QTextBrowser>

#include "util/Files.h"
#include "util/Paths.h"

namespace fs = std::filesystem;

namespace {

class Documents : public testing::Test {
protected:
    Documents() { View.resize(400, 300), View.show(); }
    void Show(const std::string& name) { View.Show(FromRealPath(Folder / name)); }
    QColor GetColorAt(int x, int y) { return View.grab().toImage().pixelColor(x, y); }
    QString GetNote() const {
        auto note = qobject_cast<QTextBrowser*>(View.currentWidget());
        return note ? note->toPlainText() : QString();
    }

    const QTemporaryDir Temporary;
    const fs::path Folder = Temporary.path().toStdString();
    DocumentView View;
};

TEST_F(Documents, APdfFileShowsAllItsPagesAndWhatCannotBeShownSaysWhy) {
    {
        QPdfWriter pdf(QString::fromStdString(Folder / "a #5.pdf"));
        QPainter painter(&pdf);
        painter.fillRect(painter.viewport(), Qt::red);
        pdf.newPage();
        painter.fillRect(painter.viewport(), Qt::blue);
    }
    Show("a #5.pdf");
    EXPECT_EQ(GetColorAt(200, 150), QColor(Qt::red));
    auto pages = static_cast<QAbstractScrollArea*>(View.currentWidget());
    auto bar = pages->verticalScrollBar();
    bar->setValue(bar->maximum());
    EXPECT_EQ(GetColorAt(200, 150), QColor(Qt::blue));
    Show("a #5.pdf");
    EXPECT_EQ(GetColorAt(200, 150), QColor(Qt::red)) << "from its beginning";
    QWheelEvent enlarge({200, 150}, {200, 150}, {}, {0, 120}, {}, Qt::ControlModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(pages->viewport(), &enlarge);
    const int across = pages->horizontalScrollBar()->maximum();
    EXPECT_GT(across, 0);
    Show("a #5.pdf");
    EXPECT_EQ(pages->horizontalScrollBar()->maximum(), across) << "as large as the one before";

    WriteFileSafely(Folder / "cut.pdf", "%PDF-1.4");
    Show("cut.pdf#page=2");
    EXPECT_TRUE(GetNote().contains(u"nicht in der Vorschau"));
    Show("a<b> #5 100%.pdf");
    EXPECT_TRUE(GetNote().contains(u"/a<b> #5 100%.pdf") && GetNote().contains(u"existiert nicht"));
    Show("#5.pdf");
    EXPECT_TRUE(GetNote().contains(u"existiert nicht")) << "what stands before it is the folder";
    for (auto name : {"pipe.pdf", "pipe.msg", "pipe.html"}) {
        ASSERT_EQ(mkfifo((Folder / name).c_str(), 0600), 0);
        Show(name);
        EXPECT_TRUE(GetNote().contains(u"a pipe or a device")) << name;
    }
}

TEST_F(Documents, APageLoadsOnlyWhatLiesInItsFolderAndRunsNoScript) {
    fs::create_directories(Folder / "web/files"), fs::create_directory(Folder / "web2");
    WriteFileSafely(Folder / "web/files/style.css", "body { background: #00ff00; margin: 0 }");
    WriteFileSafely(Folder / "web2/style.css", "body { background: red !important }");
    WriteFileSafely(Folder / "web2/secret.html", "<body style='background: red'>");
    fs::create_symlink(Folder / "web2/style.css", Folder / "web/link.css");
    WriteFileSafely(Folder / "web/other.html", "<body style='background: red'>");
    WriteFileSafely(Folder / "web/a #1.html",
                    "<meta http-equiv=refresh content='0; url=other.html'><link rel=stylesheet href=files/style.css>"
                    "<link rel=stylesheet href=../web2/style.css><link rel=stylesheet href=link.css>"
                    "<body><iframe src=../web2/secret.html width=100 height=100></iframe>"
                    "<script>document.body.style.background = 'red'</script>");
    Show("web/a #1.html");
    ASSERT_TRUE(QTest::qWaitFor([&] { return GetColorAt(300, 200) == Qt::green; }, 60'000));
    QTest::qWait(500);
    EXPECT_EQ(GetColorAt(300, 200), QColor(Qt::green));
    EXPECT_NE(GetColorAt(50, 50), QColor(Qt::red));
}

}  // namespace
