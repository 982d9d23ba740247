// The frame's commands for printing, and the two dialogs that set the printer up.
#include <QPrinterInfo>

#include "app/CMainFrame.h"
#include "app/DesktopPrinter.h"
#include "app/FrameCommands.h"
#include "app/PrintPreview.h"
#include "app/Selection.h"
#include "controls/SetupDialog.h"
#include "resources/dialogs/Druckereinstellungen.h"
#include "resources/dialogs/Seiteneinstellung.h"
#include "resources/menus.h"
#include "resources/strings/printing.h"
#include "tree/CTreeDocument.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

void SetUpPrinter() {
    using namespace Dlg::Druckereinstellungen;
    DesktopPrinter& printer = g_pMainFrame->GetPrinter();
    SetupDialog dialog(Dialog);
    ControlSheet& sheet = dialog.Sheet;

    QComboBox& names = *sheet.Get<QComboBox>(Drucker);
    for (const QString& name : QPrinterInfo::availablePrinterNames()) names.addItem(name, name);
    names.addItem(ToQt(LoadStr(Str::PdfFile)), QString());
    names.setCurrentIndex(std::max(0, names.findData(printer.GetName())));
    const auto chosen = [&] { return names.currentData().toString(); };
    const auto enableCopies = [&] { sheet.Enable({Kopien}, !chosen().isEmpty()); };
    QObject::connect(&names, &QComboBox::currentIndexChanged, enableCopies);
    enableCopies();

    sheet.SetText(Kopien, IntStr(printer.Copies));
    const auto copies = [&] { return StrToInt(sheet.GetValue(Kopien).value_or("")); };
    dialog.Check = [&] {
        if (!chosen().isEmpty() && (copies() < 1 || copies() > DesktopPrinter::MostCopies))
            sheet.Refuse(Kopien, FormatStr(LoadStr(Str::CopiesWanted), IntStr(DesktopPrinter::MostCopies)));
    };
    if (dialog.DoModal() != CDialogEx::Ok) return;
    printer.SetName(chosen());
    if (!chosen().isEmpty()) printer.Copies = copies();
}

void SetUpPage() {
    using namespace Dlg::Seiteneinstellung;
    DesktopPrinter& printer = g_pMainFrame->GetPrinter();
    SetupDialog dialog(Dialog);

    QList<QPageSize> papers = QPrinterInfo::printerInfo(printer.GetName()).supportedPageSizes();
    if (papers.isEmpty())
        papers = {QPageSize::A3, QPageSize::A4, QPageSize::A5, QPageSize::Letter, QPageSize::Legal, QPageSize::Tabloid};
    const QPageSize present = printer.GetPaper();
    const auto isPresent = [&](const QPageSize& paper) { return paper.isEquivalentTo(present); };
    if (std::ranges::none_of(papers, isPresent)) papers.prepend(present);
    QComboBox& names = *dialog.Sheet.Get<QComboBox>(Papier);
    for (const QPageSize& paper : papers) names.addItem(paper.name());
    names.setCurrentIndex(static_cast<int>(std::ranges::find_if(papers, isPresent) - papers.begin()));
    dialog.Sheet.SetText(printer.Landscape ? Querformat : Hochformat, "1");

    if (dialog.DoModal() != CDialogEx::Ok) return;
    printer.SetPaper(papers[names.currentIndex()]);
    printer.Landscape = dialog.Sheet.IsChecked(Querformat);
}

void EnableForReport(CCmdUI& state) {
    const CTreeEntry* entry = GetMeant();
    state.Enable(entry && Ask<CttDruckbericht>(*entry).Bericht);
}

// The report needs what is being typed in its form.
bool TakeOverInput(const CTreeEntry& entry) {
    auto document = entry.GetDocument();
    return !document || document->CommitViews();
}

void PrintMeant() {
    if (auto& entry = GetMeantAs(); TakeOverInput(entry)) PrintReportOf(entry);
}

void ShowPreview() {
    auto& entry = GetMeantAs();
    if (!TakeOverInput(entry)) return;
    const auto offer = Ask<CttDruckbericht>(entry);
    if (auto bericht = offer.Bericht())
        PrintPreview(offer.Titel, std::move(bericht), g_pMainFrame->GetPrinter().GetPageLayout(), g_pMainFrame).exec();
}

const FrameCommands g_commands({
    {Cmd::PrinterSetup, SetUpPrinter},
    {Cmd::PageSetup, SetUpPage},
    {Cmd::Print, PrintMeant, EnableForReport},
    {Cmd::PrintPreview, ShowPreview, EnableForReport},
});

}  // namespace
