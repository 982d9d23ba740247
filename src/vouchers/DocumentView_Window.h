// Shows a voucher that is no picture: a PDF or HTML file, the preview of an Office file or a mail, or a page that says
// why there is nothing to see.
#pragma once

#include <QStackedWidget>

#include "util/CFilename.h"

class CWebViewer;
class PdfView;
class QLabel;
class QTextBrowser;

class DocumentView : public QStackedWidget {
public:
    explicit DocumentView(QWidget* parent = nullptr);

    void Show(const CString& path);
    void Clear();

private:
    bool ShowInBrowser(const CFilename& file);
    void ShowNote(const CFilename& file, const CString& html);

    QLabel* m_empty;
    QTextBrowser* m_note = nullptr;  // made for the first file that can't be shown
    PdfView* m_pdf = nullptr;        // made for the first PDF file
    CWebViewer* m_web = nullptr;     // made for the first HTML file
};
