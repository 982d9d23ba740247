// The program's one printer: which it is, its paper, and the way of a job to it or into a PDF file.
#pragma once

#include <QPageLayout>
#include <optional>

#include "output/Printing.h"
#include "platform/ByteSink.h"

class DesktopPrinter : public Printer {
public:
    static constexpr int MostCopies = 999;

    // This object is the program's printer while it lives. Orientation and copies come from the settings.
    DesktopPrinter();
    ~DesktopPrinter() override { Install(nullptr); }
    void Save() const;

    // The printer's name; empty for PDF files. Until the user chooses one, the system's default printer or else its
    // first one.
    QString GetName();
    void SetName(const QString& name) { m_name = name; }
    // The paper that the user has chosen; until then that of the printer or else of the region.
    QPageSize GetPaper();
    void SetPaper(const QPageSize& paper) { m_paper = paper; }
    bool Landscape = false;
    int Copies = 1;  // on paper

    // The layout has the same margins for every device.
    QPageLayout GetPageLayout();

    void RunJob(const CString& title, const std::function<void(const Paper&)>& print) override;

private:
    void WritePdf(const CString& title, const std::function<void(const Paper&)>& print, const ByteSink& put);
    CString AskForFile(const CString& title);
    void Spool(const CString& title, const QString& file);

    // Looked up when first needed: a print server that does not answer must not hold up the start.
    std::optional<QString> m_name;
    std::optional<QPageSize> m_paper;
    CString m_folder;  // of the last PDF file
};
