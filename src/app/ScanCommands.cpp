// The frame's commands for the scanner. Each sheet becomes the next voucher file of the selected entry's group.
#include <QBuffer>
#include <QImageWriter>

#include "app/FrameCommands.h"
#include "bookings/Anfragen.h"
#include "controls/SetupDialog.h"
#include "platform/Settings.h"
#include "platform/Try.h"
#include "resources/dialogs/Scannen.h"
#include "resources/dialogs/Scannerauswahl.h"
#include "resources/menus.h"
#include "resources/strings/scanner.h"
#include "tree/CTreeDocument.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/CTwain.h"

namespace {

const CString Section = "Scanner", Device = "Device";
constexpr int JpegQuality = 85;
constexpr double InchesPerMetre = 39.37;

[[noreturn]] void Refuse(const CString& reason) {
    UserInterface::Current().ShowMessage(reason);
    throw CUserException();
}

std::vector<CTwain::Source> FindSources() {
    auto sources = CTwain::FindSources();
    if (sources.empty()) Refuse(LoadStr(Str::NoScanner));
    return sources;
}

// Asks for the scanner and remembers it. Throws CUserException when the user takes none.
CString ChooseSource(const std::vector<CTwain::Source>& sources) {
    SetupDialog dialog(Dlg::Scannerauswahl::Dialog);
    QComboBox& list = *dialog.Sheet.Get<QComboBox>(Dlg::Scannerauswahl::Scanner);
    for (auto& source : sources) {
        list.addItem(ToQt(source.Title));
        if (source.Name == Settings::User().GetText(Section, Device)) list.setCurrentIndex(list.count() - 1);
    }
    if (dialog.DoModal() != CDialogEx::Ok) throw CUserException();
    const CString name = sources[list.currentIndex()].Name;
    Settings::User().Set(Section, Device, name);
    return name;
}

void SelectSource() { ChooseSource(FindSources()); }

CTwain OpenSource() {
    const CString chosen = Settings::User().GetText(Section, Device);
    if (chosen.empty()) return CTwain(FindSources()[0].Name);
    try {
        return CTwain(chosen);
    } catch (const CException&) {
        // The name of a USB scanner holds its address, which changes whenever the scanner is switched on.
        const auto sources = FindSources();
        if (std::ranges::count(sources, chosen, &CTwain::Source::Name)) throw;
        return CTwain(ChooseSource(sources));
    }
}

// The next voucher file of the group, in a folder that exists.
CFilename GetNextFilename(const WeakEntry<>& place) {
    const CFilename file = place ? Ask<CGetNextFilename>(*place).Dateiname : CFilename();
    if (file.empty()) throw CFileException(LoadStr(Str::ScanNeedsGroup));
    const CString folder = file.GetDirectory();
    if (folder.empty()) throw CFileException(LoadStr(Str::ScanNeedsFolder));
    if (GetPathType(folder) != PathFolder)
        throw CFileException(FormatStr(LoadStr(Str::ScanFolderInvalid), folder, FormatStyle::Printf));
    return file;
}

// Encodes in memory: if the writer wrote to a file, a full disk would pass for success.
std::string Encode(const ScannedSheet& sheet, const char* format) {
    QImage image(sheet.Samples.data(), sheet.Width, sheet.Height, sheet.Width * sheet.Channels,
                 sheet.Channels == 1 ? QImage::Format_Grayscale8 : QImage::Format_RGB888);
    if (sheet.BlackAndWhite) image.convertTo(QImage::Format_Mono, Qt::ThresholdDither);
    image.setDotsPerMeterX(qRound(sheet.Resolution * InchesPerMetre));
    image.setDotsPerMeterY(qRound(sheet.Resolution * InchesPerMetre));
    QBuffer bytes;
    QImageWriter writer(&bytes, format);
    writer.setCompression(1);
    writer.setQuality(JpegQuality);
    if (!writer.write(image)) throw CException(FromQt(writer.errorString()));
    return bytes.data().toStdString();
}

// False when the user gives the sheet up.
bool CopyImage(const ScannedSheet& sheet, const WeakEntry<>& place) {
    const char* format = sheet.BlackAndWhite ? "tif" : "jpg";
    const std::string bytes = Encode(sheet, format);
    for (CString path;;) {
        try {
            path = ReplaceExtension(GetNextFilename(place), format);
            WriteFileSafely(ToNewPath(path), bytes);
        } catch (const CFileException& failure) {
            if (AskYesNo(FormatStr(LoadStr(Str::AskSaveSheetAgain), failure.what()))) continue;
            return false;
        }
        ShowBelegDocument(path);
        Ask<CttZeigeBelegverzeichnis>(*place);
        return true;
    }
}

// Shows the scanner's settings as they were the last time. The dialog stays open for the next sheet.
class ScanDialog : public SetupDialog {
public:
    ScanDialog(CTwain& scanner, CTreeEntry* place)
        : SetupDialog(Dlg::Scannen::Dialog), m_scanner(scanner), m_place(place) {
        GetButtons().button(QDialogButtonBox::Ok)->setText(ToQt(LoadStr(Str::ScanButton)));
        GetButtons().button(QDialogButtonBox::Cancel)->setText(ToQt(LoadStr(Str::CloseScanButton)));
        for (const char* option : CTwain::Options) scanner.SetOption(option, Settings::User().GetText(Section, option));
        ShowOptions();
        for (const Row& row : Rows)
            connect(Sheet.Get<QComboBox>(row.Choice), &QComboBox::textActivated, this, [&](const QString& text) {
                Try([&] {
                    m_scanner.SetOption(row.Option, FromQt(text));
                    Settings::User().Set(Section, row.Option, FromQt(text));
                });
                Try([&] { ShowOptions(); });
            });
    }

private:
    struct Row {
        const char* Option;
        int Label, Choice;
    };
    static constexpr Row Rows[] = {{CTwain::Options[0], Dlg::Scannen::QuelleLabel, Dlg::Scannen::Quelle},
                                   {CTwain::Options[1], Dlg::Scannen::ModusLabel, Dlg::Scannen::Modus},
                                   {CTwain::Options[2], Dlg::Scannen::TiefeLabel, Dlg::Scannen::Tiefe},
                                   {CTwain::Options[3], Dlg::Scannen::AufloesungLabel, Dlg::Scannen::Aufloesung}};

    void ShowOptions() {
        for (const Row& row : Rows) {
            QComboBox& list = *Sheet.Get<QComboBox>(row.Choice);
            list.clear();
            for (const CString& choice : m_scanner.GetChoices(row.Option)) list.addItem(ToQt(choice));
            list.setCurrentText(ToQt(m_scanner.GetOption(row.Option)));
            Sheet.Show({row.Label, row.Choice}, list.count() > 0);
        }
    }

    void accept() override {
        Try([&] {
            GetNextFilename(m_place);
            m_scanner.Acquire([&](const ScannedSheet& sheet) { return CopyImage(sheet, m_place); });
        });
    }

    CTwain& m_scanner;
    const WeakEntry<> m_place;
};

void Acquire() {
    // The user may still be typing the group's folder.
    if (g_Session.ActiveDocument && !g_Session.ActiveDocument->CommitViews()) return;
    try {
        GetNextFilename(g_Session.SelectedEntry);
    } catch (const CFileException& failure) {
        Refuse(failure.what());
    }
    CTwain scanner = OpenSource();
    ScanDialog(scanner, g_Session.SelectedEntry.get()).DoModal();
}

const FrameCommands g_commands({{Cmd::SelectScanner, SelectSource}, {Cmd::Scan, Acquire}});

}  // namespace
