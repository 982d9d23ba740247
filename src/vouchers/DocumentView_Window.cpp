#include "vouchers/DocumentView_Window.h"

#include <QLabel>
#include <QTextBrowser>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Resources.h"
#include "resources/strings/bookings.h"
#include "resources/strings/document_view.h"
#include "resources/strings/files.h"
#include "resources/strings/voucher_viewer.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "vouchers/CWebViewer_Window.h"
#include "vouchers/LateLibrary.h"
#include "vouchers/PdfView_Window.h"
#include "vouchers/Vorschau.h"

namespace {

CString Escaped(const CString& text) { return FromQt(ToQt(text).toHtmlEscaped()); }

CString Remark(StringId text) { return "<p><i>" + Escaped(LoadStr(text)) + "</i></p>"; }

bool CanShowInBrowser(const CFilename& file) {
    return file.GetExtension().empty() || CString(".tif .jpg .gif .pdf .htm .html .png").Contains(file.GetExtension());
}

// Loads the viewer for the first file of its kind. False where the library is missing.
template <class Viewer>
bool LoadOnce(Viewer*& viewer, const char* library, QStackedWidget& into) {
    if (viewer) return true;
    const auto make = reinterpret_cast<QWidget* (*)()>(FindInLibrary(library, "MakeViewer"));
    if (make) into.addWidget(viewer = static_cast<Viewer*>(make()));
    return make;
}

}  // namespace

DocumentView::DocumentView(QWidget* parent)
    : QStackedWidget(parent), m_empty(new QLabel(ToQt(LoadStr(Str::EmptyViewer)))) {
    m_empty->setAlignment(Qt::AlignCenter);
    m_empty->setWordWrap(true);
    m_empty->setMargin(FormMargin);
    m_empty->setAutoFillBackground(true);
    m_empty->setBackgroundRole(QPalette::Base);
    m_empty->setForegroundRole(QPalette::PlaceholderText);
    addWidget(m_empty);
}

void DocumentView::Clear() {
    if (m_note) m_note->clear();
    if (m_pdf) m_pdf->Clear();
    if (m_web) m_web->Clear();
    setCurrentWidget(m_empty);
}

void DocumentView::Show(const CString& path) {
    // The voucher before must not stand beside this booking while a conversion runs.
    Clear();
    // "#" may lead to a place in a page, but is also a character of names.
    const CFilename file = FileExists(path) || !path.Contains("#") ? path : path.Left(path.Find('#'));
    if (GetPathType(file) != PathFile) return ShowNote(path, Remark(Str::DocumentIsMissing));
    if (!std::filesystem::is_regular_file(ToRealPath(file))) return ShowNote(file, Remark(Str::NoRegularFile));
    if (CFilename preview = file; (PreparePreview(preview) || CanShowInBrowser(preview)) && ShowInBrowser(preview))
        return;
    ShowNote(file, "<b>" + Escaped(LoadStr(Str::DocumentLastChange)) + ":</b> " + DateStr(file.GetModificationTime()) +
                       "<br>" + Remark(Str::DocumentHasNoPreview));
}

bool DocumentView::ShowInBrowser(const CFilename& file) try {
    if (file.HasExtension("htm") || file.HasExtension("html")) {
        if (!LoadOnce(m_web, "webviewer.so", *this)) return false;
        m_web->Navigate(ToRealPath(file));
        return setCurrentWidget(m_web), true;
    }
    if (!LoadOnce(m_pdf, "pdfviewer.so", *this)) return false;
    m_pdf->GetBackground = [] { return GetColors().Border; };
    // The viewer gets the bytes, so that the file stays free to be moved or replaced.
    if (!m_pdf->Load(ReadWholeFile(ToRealPath(file)))) return false;
    return setCurrentWidget(m_pdf), true;
} catch (const CFileException&) {
    return false;
}

void DocumentView::ShowNote(const CFilename& file, const CString& html) {
    if (!m_note) {
        addWidget(m_note = new QTextBrowser);
        m_note->setFrameShape(QFrame::NoFrame);
        m_note->document()->setDocumentMargin(12);
        m_note->document()->setDefaultStyleSheet(QStringLiteral("pre { white-space: pre-wrap }"));
    }
    m_note->setHtml(ToQt("<h1>" + Escaped(LoadStr(Str::PropertyVoucher)) + "</h1><pre>") +
                    QString::fromStdString(ToRealText(file)).toHtmlEscaped() + ToQt("</pre>" + html));
    setCurrentWidget(m_note);
}
