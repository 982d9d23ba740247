// Brings reports onto paper or into a PDF file, without knowing how: the windows install the printer, and tests one
// that records.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/CDC.h"
#include "tree/Spider.h"

class CBericht;

// Gives a report with the present figures when its turn has come, so that a long job holds only one at a time. Null:
// there is none (any more).
using ReportSource = std::function<std::shared_ptr<CBericht>()>;

// Asks the selected entry for its report; printing and the print preview are enabled while it answers. The question
// comes often: only the source may take time. The print preview keeps the report while it is open, so an entry that has
// new figures makes a new one.
struct CttDruckbericht : CToTop {
    CString Titel;  // of the print job, and the name proposed for a PDF file
    ReportSource Bericht;
};

// Prints the reports as one job, in which each counts its own pages. Shows its progress and tells the user of a
// failure. False when it failed or was cancelled: then nothing is printed, and an existing PDF file is as it was.
bool PrintReports(const CString& title, const std::vector<ReportSource>& reports);
// The same for the report that the entry answers CttDruckbericht with.
bool PrintReportOf(const CTreeEntry& entry);

class Printer {
public:
    struct Paper {
        CDC& Surface;
        int Width, Height;                // of the printable area
        std::function<void()> StartPage;  // before each page, also the first
    };

    virtual ~Printer() = default;
    // Opens a job, lets "print" fill it, and sends it off. An exception from "print" gives the job up and is passed on.
    // When the user cancels a question, CUserException is thrown.
    virtual void RunJob(const CString& title, const std::function<void(const Paper&)>& print) = 0;

    // Without an installed printer, printing fails.
    static void Install(Printer* printer);
};
