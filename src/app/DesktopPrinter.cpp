#include "app/DesktopPrinter.h"

#include <QPainter>
#include <QPdfWriter>
#include <QPrinterInfo>
#include <QProcess>
#include <QTemporaryFile>

#include "controls/PainterDC.h"
#include "controls/QtText.h"
#include "platform/Regional.h"
#include "platform/Resources.h"
#include "platform/Settings.h"
#include "platform/UserInterface.h"
#include "resources/strings/frame.h"
#include "resources/strings/printing.h"
#include "util/Files.h"
#include "util/LargePages.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/Strings.h"

using namespace Qt::StringLiterals;

namespace {

const CString Section = "Printer";
enum Orientation { Upright = 1, Across = 2 };

// The edges that office printers can't reach, in millimetres. A report has its own borders inside.
constexpr QMarginsF Margins(5, 8, 5, 10);

// Keeps what Qt writes until Flush is called: Qt itself does not notice when a write fails.
class SinkDevice : public QIODevice {
public:
    explicit SinkDevice(const ByteSink& put) : m_put(put) { open(WriteOnly); }

    void Flush() {
        m_put(m_waiting);
        m_waiting.clear();
    }

protected:
    qint64 readData(char*, qint64) override { return -1; }
    qint64 writeData(const char* bytes, qint64 count) override {
        m_waiting.append(bytes, count);
        return count;
    }

private:
    const ByteSink& m_put;
    std::string m_waiting;
};

[[noreturn]] void Fail(const QString& reason) {
    throw CException(FormatStr(LoadStr(Str::PrintingFailed), FromQt(reason.trimmed())));
}

}  // namespace

DesktopPrinter::DesktopPrinter()
    : Landscape(Settings::User().GetInt(Section, "dmOrientation", Upright) == Across),
      Copies(std::clamp(Settings::User().GetInt(Section, "dmCopies", 1), 1, MostCopies)) {
    Install(this);
}

void DesktopPrinter::Save() const {
    Settings::User().Set(Section, "dmOrientation", Landscape ? Across : Upright);
    Settings::User().Set(Section, "dmCopies", Copies);
}

QString DesktopPrinter::GetName() {
    if (m_name) return *m_name;
    const QString preferred = QPrinterInfo::defaultPrinterName();
    return preferred.isEmpty() ? QPrinterInfo::availablePrinterNames().value(0) : preferred;
}

QPageSize DesktopPrinter::GetPaper() {
    if (m_paper) return *m_paper;
    if (const QPageSize paper = QPrinterInfo::printerInfo(GetName()).defaultPageSize(); paper.isValid()) return paper;
    const CString& region = GetRegionalSettings().LocaleName;
    return QPageSize(region.ends_with("-US") || region.ends_with("-CA") ? QPageSize::Letter : QPageSize::A4);
}

QPageLayout DesktopPrinter::GetPageLayout() {
    return {GetPaper(), Landscape ? QPageLayout::Landscape : QPageLayout::Portrait, Margins, QPageLayout::Millimeter};
}

void DesktopPrinter::RunJob(const CString& title, const std::function<void(const Paper&)>& print) {
    if (GetName().isEmpty()) {
        WriteFileSafely(ToNewPath(AskForFile(title)), [&](const ByteSink& put) { WritePdf(title, print, put); });
        return;
    }
    QTemporaryFile file;
    if (!file.open()) Fail(file.errorString());
    WritePdf(title, print, [&](std::string_view bytes) {
        if (file.write(bytes.data(), std::ssize(bytes)) != std::ssize(bytes) || !file.flush()) Fail(file.errorString());
    });
    Spool(title, file.fileName());
}

CString DesktopPrinter::AskForFile(const CString& title) {
    UserInterface::FileQuestion question;
    question.Save = true;
    question.Title = LoadStr(Str::PrintToPdf);
    question.Folder = m_folder.IsEmpty() ? CString(g_Options.Verzeichnis_Projekte) : m_folder;
    question.Extension = ".pdf";
    question.Name = title + question.Extension;
    question.Name.Remove(':');
    for (const char* separator : {"/", "\\"}) question.Name.Replace(separator, "-");
    question.Filters = {LoadStr(Str::PdfFile) + " (*.pdf)"};
    const std::optional<CString> path = UserInterface::Current().ChooseFile(question);
    if (!path) throw CUserException();
    m_folder = GetFileDirectory(*path);
    return *path;
}

void DesktopPrinter::WritePdf(const CString& title, const std::function<void(const Paper&)>& print,
                              const ByteSink& put) {
    const QPageLayout layout = GetPageLayout();
    // Qt allocates megabytes for each page and frees them again. Getting them from the system each time would take
    // longer than all the rest.
    PrepareHeap(32 << 20);
    SinkDevice device(put);
    QPdfWriter writer(&device);
    writer.setTitle(ToQt(title));
    writer.setCreator(ToQt(LoadStr(Str::ProgramName)));
    writer.setResolution(UnitsPerInch);
    QPainter painter;
    if (!writer.setPageLayout(layout) || !painter.begin(&writer)) Fail(layout.pageSize().name());

    PainterDC surface(painter);
    const QSize area = layout.paintRectPixels(UnitsPerInch).size();
    bool first = true;
    print({surface, area.width(), area.height(), [&] {
               if (!std::exchange(first, false)) writer.newPage();
               device.Flush();
           }});
    painter.end();
    device.Flush();
}

// Prints with "lp" instead of QPrinter, which sends a job off even after abort(), and does not tell when the print
// server refuses one.
void DesktopPrinter::Spool(const CString& title, const QString& file) {
    QProcess spooler;
    spooler.setStandardInputFile(file);
    spooler.start(u"lp"_s, {u"-d"_s, GetName(), u"-t"_s, ToQt(title), u"-n"_s, QString::number(Copies), u"-o"_s,
                            u"collate=true"_s, u"-o"_s, u"media="_s + GetPaper().key()});
    if (!spooler.waitForFinished()) Fail(u"lp: "_s + spooler.errorString());
    if (spooler.exitStatus() != QProcess::NormalExit || spooler.exitCode() != 0)
        Fail(QString::fromLocal8Bit(spooler.readAllStandardError()));
}
