#include "output/Printing.h"

#include "output/CBericht.h"
#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "platform/Try.h"
#include "platform/UserInterface.h"
#include "resources/strings/printing.h"
#include "tree/CTreeEntry.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

Printer* g_printer = nullptr;

void PrintPages(const std::vector<ReportSource>& reports, const Printer::Paper& paper) {
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::Printing));
    // The pages of several reports are not known before the last is made.
    const bool stepsArePages = reports.size() == 1;
    progress->SetRange(static_cast<int>(reports.size()));
    int printed = 0;
    for (const ReportSource& source : reports) {
        const std::shared_ptr<CBericht> bericht = source();
        const int pages = bericht ? bericht->LayOut(paper.Surface, paper.Width, paper.Height) : 0;
        if (stepsArePages) progress->SetRange(pages);
        for (int page = 1; page <= pages; ++page) {
            paper.StartPage();
            bericht->PrintPage(paper.Surface, page);
            progress->SetText(FormatStr(LoadStr(Str::PrintingPage), IntStr(++printed)));
            if (stepsArePages || page == pages) progress->StepIt();
            if (progress->IsCancelled()) throw CUserException();
        }
    }
    if (printed == 0) throw CException(LoadStr(Str::NothingToPrint));
}

}  // namespace

void Printer::Install(Printer* printer) { g_printer = printer; }

bool PrintReports(const CString& title, const std::vector<ReportSource>& reports) {
    return Try([&] {
        if (reports.empty()) throw CException(LoadStr(Str::NothingToPrint));
        if (!g_printer) throw CException(LoadStr(Str::NoPrinter));
        g_printer->RunJob(title, [&](const Printer::Paper& paper) { PrintPages(reports, paper); });
    });
}

bool PrintReportOf(const CTreeEntry& entry) {
    const auto offer = Ask<CttDruckbericht>(entry);
    return offer.Bericht && PrintReports(offer.Titel, {offer.Bericht});
}
