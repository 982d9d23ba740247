// Printing from the real frame into real PDF files, which are read back with pdftotext.
#include <gtest/gtest.h>

#include <QAbstractScrollArea>
#include <QProcess>
#include <QSpinBox>
#include <QTemporaryDir>
#include <QTest>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/DesktopPrinter.h"
#include "app/ProjectWindow.h"
#include "controls/AnswerDialog.h"
#include "controls/PainterDC.h"
#include "controls/QtText.h"
#include "output/CBericht.h"
#include "output/CIScriptvar.h"
#include "resources/dialogs/Seiteneinstellung.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/TestEntries.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Paths.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int Rows = 150;

std::shared_ptr<CBericht> MakeJournal() {
    auto bericht = std::make_shared<CBericht>();
    bericht->BorderLeft = bericht->BorderRight = 400;
    bericht->AddUeberschrift("1000: Cash");
    auto& table = bericht->AddEintrag(std::make_unique<CB_Tabelle>(2));
    table.SetColumn(0, "Text", "Text");
    table.SetColumn(1, "Soll", "Debit", CB_Tabelle::Right);
    for (int row = 0; row < Rows; ++row) table.AddRow({"Büro-Miete € {" + IntStr(row) + "}", BetragStr(-100.5 * row)});
    return bericht;
}

const auto g_report = Extend<CTesteintrag>().onToTop([](CTesteintrag& entry, CttDruckbericht& offer) {
    if (entry.Bezeichnung == "Journal") offer = {{}, "Journal 1/2", MakeJournal};
});

class PrintingFromTheFrame : public testing::Test {
protected:
    PrintingFromTheFrame() { Start(); }
    ~PrintingFromTheFrame() override { m_frame.reset(); }

    void Start() {
        m_frame.reset();
        m_frame = std::make_unique<CMainFrame>();
        m_frame->show();
        // Without a printer's name, the frame prints into a PDF file, whatever printers this machine has.
        m_frame->GetPrinter().SetName({});
        m_frame->GetPrinter().SetPaper(QPageSize::A4);
    }
    void SelectJournal() {
        ProjectWindow& project = m_frame->AddProject(std::make_unique<CTreeDocument>("Testprojekt"));
        auto& entry = *InsertNew<CTesteintrag>(project.GetDocument().GetRoot<CTestprojekt>());
        entry.Bezeichnung = "Journal";
        project.GetTree().SelectEntry(entry);
    }
    void Print(const CString& file) {
        m_user.Files = {file};
        m_frame->SendCommand(Cmd::Print);
    }
    // The lines of each page, with single blanks.
    std::vector<QStringList> ReadPdf() const {
        QProcess reader;
        reader.start(u"pdftotext"_s, {u"-layout"_s, ToQt(m_file), u"-"_s});
        EXPECT_TRUE(reader.waitForFinished() && reader.exitCode() == 0);
        std::vector<QStringList> pages;
        for (const QString& page : QString::fromUtf8(reader.readAll()).split(u'\f', Qt::SkipEmptyParts)) {
            pages.emplace_back();
            for (const QString& line : page.split(u'\n', Qt::SkipEmptyParts)) pages.back() << line.simplified();
        }
        return pages;
    }

    QTemporaryDir m_folder;
    const CString m_file = FromQt(m_folder.filePath(u"out.pdf"_s));
    OwnSettings m_settings;
    ScriptedUser m_user;
    std::unique_ptr<CMainFrame> m_frame;
};

TEST(PainterDC, MeasuresWithTheLiberationFonts) {
    QPainter painter;
    PainterDC surface(painter);
    // The fonts state the widths of their characters in 2048ths of the size.
    EXPECT_NEAR(surface.GetMetrics({2048}).GetWidth("Wi€"), 1933 + 455 + 1139, 1);
    EXPECT_NEAR(surface.GetMetrics({.Size = 2048, .Bold = true}).GetWidth("i"), 569, 1);
    EXPECT_NEAR(surface.GetMetrics({.Size = 2048, .Face = Font::CourierNew}).GetWidth("1,"), 2 * 1229, 1);
}

TEST_F(PrintingFromTheFrame, AJournalGoesIntoAPdfFileUprightAndAcross) {
    EXPECT_FALSE(m_frame->GetCommandState(Cmd::Print).IsEnabled());
    EXPECT_FALSE(m_frame->GetCommandState(Cmd::PrintPreview).IsEnabled());
    SelectJournal();
    for (const int count : {3, 5}) {
        Print(m_file);
        const std::vector<QStringList> pages = ReadPdf();
        ASSERT_EQ(pages.size(), count);
        int row = 0, number = 0;
        for (const QStringList& page : pages) {
            EXPECT_EQ(FromQt(page.last()), IntStr(++number) + "/" + IntStr(count));
            const qsizetype heads = page.indexOf(u"Text Debit"_s);
            ASSERT_EQ(heads, number == 1 ? 2 : 1);
            for (qsizetype line = heads + 1; line < page.size() - 1; ++line, ++row)
                ASSERT_EQ(FromQt(page[line]), "Büro-Miete € {" + IntStr(row) + "} " + BetragStr(-100.5 * row));
        }
        EXPECT_EQ(row, Rows);

        InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
            sheet.Get<QAbstractButton>(Dlg::Seiteneinstellung::Querformat)->click();
            Press(dialog, u"OK"_s);
        });
        m_frame->SendCommand(Cmd::PageSetup);
    }
}

TEST_F(PrintingFromTheFrame, APageScriptDrawsOnEveryPage) {
    struct : CIScriptvar {
        CString GetFolder() const override { return Folder; }
        CString GetFileName() const override { return Folder + "/page.txt"; }
        CString Folder;
    } settings;
    settings.Folder = FromQt(m_folder.path());
    QImage logo(200, 100, QImage::Format_RGB32);
    logo.fill(Qt::green);
    ASSERT_TRUE(logo.save(m_folder.filePath(u"logo.bmp"_s)));
    WriteFileSafely(ToRealPath(settings.Folder + "/broken.bmp"), "BM but no picture");
    WriteFileSafely(ToRealPath(settings.GetFileName()), R"(SCRIPT()
        BorderLeft = 20; BorderTop = 10;
        BAR (20, 0)-(50, 10) RGB(255, 0, 0);
        LINE 40 (60, 5)-(90, 5) RGB(0, 0, 255);
        BITMAP 'missing.bmp' (0, 0)-(9, 9);
        BITMAP 'broken.bmp' (0, 0)-(9, 9);
        BITMAP 'logo.bmp' (100, 0)-(0, 10);
        TEXT 10 (20, 11) "Left" RGB(0, 0, 0);
        LTEXT 10 (170, 11) "Right" RGB(128, 0, 128);
    END)");
    const auto bericht = MakeJournal();
    bericht->Scriptvar = &settings;
    m_user.Files = {m_file};
    ASSERT_TRUE(PrintReports("Journal", {[&] { return bericht; }}));

    const std::vector<QStringList> pages = ReadPdf();
    ASSERT_EQ(pages.size(), 3);
    EXPECT_EQ(bericht->BorderLeft, 473);
    EXPECT_EQ(QByteArray::fromStdString(ReadWholeFile(m_file.c_str())).count("/Subtype /Image"), 1);
    // A pixel is ten units. Pictures are compressed with a loss.
    constexpr QRgb Coarse = 0xF0F0F0;
    ASSERT_EQ(QProcess::execute(u"pdftoppm"_s, {u"-r"_s, u"60"_s, ToQt(m_file), m_folder.filePath(u"page"_s)}), 0);
    const QPoint corner = m_frame->GetPrinter().GetPageLayout().paintRectPixels(60).topLeft();
    for (int page = 1; page <= 3; ++page) {
        EXPECT_EQ(FromQt(pages[page - 1].first()), "Left Right");
        const QImage image(m_folder.filePath(u"page-%1.ppm"_s.arg(page)));
        for (const auto& [x, color] : {std::pair(22, Qt::red),
                                       {48, Qt::red},
                                       {55, Qt::white},
                                       {75, Qt::blue},
                                       {102, Qt::green},
                                       {118, Qt::green},
                                       {122, Qt::white}})
            EXPECT_EQ(image.pixel(corner + QPoint(x, 5) * 400 / 169) & Coarse, QColor(color).rgb() & Coarse)
                << page << " at " << x;
    }
}

TEST_F(PrintingFromTheFrame, ACancelOrAFailureLeavesTheFileAsItWas) {
    SelectJournal();
    WriteFileSafely(m_file.c_str(), "old");
    m_user.Patience = 3;
    Print(m_file);
    m_user.Patience.reset();
    EXPECT_EQ(m_user.Said, std::vector<CString>{"Print into a PDF file"});

    m_user.Files = {m_file};
    EXPECT_FALSE(PrintReports("", {MakeJournal, []() -> std::shared_ptr<CBericht> { throw CException("broken"); }}));
    EXPECT_TRUE(m_user.Said.back().Contains("broken"));
    Print(m_file + "/below.pdf");
    EXPECT_TRUE(m_user.Said.back().Contains("below.pdf"));
    EXPECT_EQ(ReadWholeFile(m_file.c_str()), "old");
}

TEST_F(PrintingFromTheFrame, APrinterGetsWholeJobsOnlyAndItsRefusalIsTold) {
    // This script stands in for the system's spooler.
    const std::filesystem::path spooler = m_folder.filePath(u"lp"_s).toStdString();
    WriteFileSafely(spooler, R"sh(#!/bin/sh
        [ "$2" = Office ] || { echo "No printer $2" >&2; exit 1; }
        cd "${0%/*}" && printf '%s|' "$@" >arguments && cat >out.pdf)sh");
    std::filesystem::permissions(spooler, std::filesystem::perms::owner_all);
    const QByteArray path = qgetenv("PATH");
    const auto restore = qScopeGuard([&] { qputenv("PATH", path); });
    qputenv("PATH", m_folder.path().toUtf8() + ':' + path);

    SelectJournal();
    DesktopPrinter& printer = m_frame->GetPrinter();
    printer.SetName(u"Office"_s);
    printer.Copies = 2;
    m_user.Patience = 3;
    m_frame->SendCommand(Cmd::Print);
    EXPECT_FALSE(FileExists(m_file));

    m_user.Patience.reset();
    m_frame->SendCommand(Cmd::Print);
    EXPECT_EQ(ReadPdf().size(), 3);
    EXPECT_EQ(ReadWholeFile(spooler.parent_path() / "arguments"),
              "-d|Office|-t|Journal 1/2|-n|2|-o|collate=true|-o|media=A4|");
    EXPECT_TRUE(m_user.Said.empty());

    printer.SetName(u"Gone"_s);
    m_frame->SendCommand(Cmd::Print);
    EXPECT_EQ(m_user.Said, std::vector<CString>{"Nothing was printed.\nNo printer Gone"});
}

TEST_F(PrintingFromTheFrame, OrientationAndCopiesAreKeptForTheNextStart) {
    m_frame->GetPrinter().Landscape = true;
    m_frame->GetPrinter().Copies = 3;
    m_frame->close();
    EXPECT_EQ(m_settings.GetInt("Printer", "dmOrientation"), 2);
    EXPECT_EQ(m_settings.GetInt("Printer", "dmCopies"), 3);
    Start();
    EXPECT_TRUE(m_frame->GetPrinter().Landscape);
    EXPECT_EQ(m_frame->GetPrinter().Copies, 3);
}

TEST_F(PrintingFromTheFrame, ThePreviewTurnsPagesZoomsAndPrints) {
    SelectJournal();
    m_user.Files = {m_file};
    QTimer::singleShot(0, [] {
        QWidget& preview = *QApplication::activeModalWidget();
        const auto press = [&](const QString& text) {
            for (QAction* action : preview.findChildren<QAction*>())
                if (action->text() == text) action->trigger();
            return preview.findChild<QSpinBox*>()->value();
        };
        const auto look = [&] { return preview.findChild<QAbstractScrollArea*>()->viewport()->grab().toImage(); };
        const QImage first = look();
        EXPECT_EQ(press(u"Next page"_s), 2);
        EXPECT_NE(look(), first);
        EXPECT_EQ(press(u"Last page"_s), 3);
        EXPECT_EQ(press(u"Zoom in"_s), 3);
        EXPECT_EQ(press(u"First page"_s), 1);
        EXPECT_NE(look(), first);
        press(u"Whole page"_s);
        EXPECT_EQ(look(), first);
        press(u"Print"_s);
        EXPECT_FALSE(preview.isVisible());
        preview.close();
    });
    m_frame->SendCommand(Cmd::PrintPreview);
    EXPECT_EQ(ReadPdf().size(), 3);
}

}  // namespace
