#include "app/PrintPreview.h"

#include <QAbstractScrollArea>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QScrollBar>
#include <QSpinBox>
#include <QToolBar>
#include <QToolButton>
#include <QVBoxLayout>

#include "app/CommandBar.h"
#include "controls/Icons.h"
#include "controls/PainterDC.h"
#include "controls/QtText.h"
#include "output/CBericht.h"
#include "output/Printing.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/pictures.h"
#include "resources/strings/printing.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

constexpr int Gap = 12;  // around a page, in pixels
constexpr double ZoomStep = 1.25, SmallestZoom = 0.25, LargestZoom = 6;

class PageView : public QAbstractScrollArea {
public:
    enum class Fit { None, Width, Page };

    PageView(std::shared_ptr<CBericht> bericht, const QPageLayout& layout)
        : m_bericht(std::move(bericht)),
          m_paper(layout.fullRectPixels(UnitsPerInch).size()),
          m_area(layout.paintRectPixels(UnitsPerInch)) {
        m_bericht->LayOut(m_surface, m_area.width(), m_area.height());
        setFrameShape(NoFrame);
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    }

    // Called when another page or another zoom is shown.
    std::function<void()> OnMoved = [] {};

    int GetPageCount() const { return m_bericht->GetMaxPage(); }
    int GetPage() const { return m_page; }
    void ShowPage(int page) {
        page = std::clamp(page, 1, GetPageCount());
        verticalScrollBar()->setValue((page - 1) * GetPitch());
        // Where several pages are in sight, the last ones can't come to the top.
        m_page = page;
        OnMoved();
    }

    // 1 is the size of the paper.
    double GetZoom() const { return m_scale * UnitsPerInch / logicalDpiX(); }
    void Zoom(double factor) {
        m_fit = Fit::None;
        SetScale(m_scale * factor);
    }
    void FitTo(Fit fit) {
        m_fit = fit;
        const QSizeF room = maximumViewportSize().shrunkBy({Gap, Gap, Gap, Gap});
        const double width = room.width() / m_paper.width(), height = room.height() / m_paper.height();
        SetScale(fit == Fit::None ? m_scale : fit == Fit::Width ? width : std::min(width, height));
    }

protected:
    void resizeEvent(QResizeEvent*) override { FitTo(m_fit); }

    void scrollContentsBy(int, int down) override {
        const QScrollBar& bar = *verticalScrollBar();
        if (down != 0)
            m_page = bar.value() > 0 && bar.value() == bar.maximum()
                         ? GetPageCount()
                         : (bar.value() + std::min(viewport()->height(), GetPitch()) / 2) / GetPitch() + 1;
        viewport()->update();
        OnMoved();
    }

    void wheelEvent(QWheelEvent* event) override {
        if (event->modifiers() & Qt::ControlModifier)
            Zoom(std::pow(ZoomStep, event->angleDelta().y() / 120.0));
        else
            QAbstractScrollArea::wheelEvent(event);
    }

    void paintEvent(QPaintEvent*) override {
        m_painter.begin(viewport());
        const auto end = qScopeGuard([this] { m_painter.end(); });
        m_painter.fillRect(viewport()->rect(), Qt::gray);
        m_painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);

        const QSize size = GetPageSize();
        const int top = verticalScrollBar()->value();
        const int left = std::max(Gap, (viewport()->width() - size.width()) / 2) - horizontalScrollBar()->value();
        const int last = std::min(GetPageCount() - 1, (top + viewport()->height()) / GetPitch());
        for (int index = top / GetPitch(); index <= last; ++index) {
            const QRect paper(QPoint(left, Gap + index * GetPitch() - top), size);
            m_painter.resetTransform();
            m_painter.setClipRect(paper);
            m_painter.fillRect(paper, Qt::white);
            m_painter.setPen(Qt::black);
            m_painter.translate(paper.topLeft());
            m_painter.scale(m_scale, m_scale);
            m_painter.translate(m_area.topLeft());
            m_bericht->PrintPage(m_surface, index + 1);
        }
    }

private:
    QSize GetPageSize() const { return m_paper * m_scale; }
    // From the top of one page to that of the next.
    int GetPitch() const { return GetPageSize().height() + Gap; }

    // Keeps the place at the top of the window, and the middle from left to right.
    void SetScale(double scale) {
        QScrollBar &down = *verticalScrollBar(), &across = *horizontalScrollBar();
        const int page = m_page;
        const double pagesAbove = static_cast<double>(down.value()) / GetPitch();
        const double sideways = across.maximum() > 0 ? static_cast<double>(across.value()) / across.maximum() : 0.5;
        const double lifeSize = static_cast<double>(logicalDpiX()) / UnitsPerInch;
        m_scale = std::clamp(scale, SmallestZoom * lifeSize, LargestZoom * lifeSize);

        const QSize room = viewport()->size();
        down.setRange(0, std::max(0, GetPageCount() * GetPitch() + Gap - room.height()));
        down.setPageStep(m_fit == Fit::Page ? GetPitch() : room.height());
        down.setValue(m_fit == Fit::Page ? (page - 1) * GetPitch() : qRound(pagesAbove * GetPitch()));
        across.setRange(0, std::max(0, GetPageSize().width() + 2 * Gap - room.width()));
        across.setPageStep(room.width());
        across.setValue(qRound(sideways * across.maximum()));
        for (QScrollBar* bar : {&down, &across}) bar->setSingleStep(2 * fontMetrics().height());
        m_page = page;
        viewport()->update();
        OnMoved();
    }

    const std::shared_ptr<CBericht> m_bericht;
    const QSize m_paper;  // in the report's units
    const QRect m_area;   // the printable part of it
    QPainter m_painter;
    PainterDC m_surface{m_painter};
    double m_scale = 0.1;  // pixels for each unit
    Fit m_fit = Fit::Page;
    int m_page = 1;
};

}  // namespace

PrintPreview::PrintPreview(const CString& title, std::shared_ptr<CBericht> bericht, const QPageLayout& layout,
                           QWidget* parent)
    : QDialog(parent, Qt::Dialog | Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint) {
    setWindowTitle(ToQt(FormatStr(LoadStr(Str::PrintPreviewTitle), title)));
    auto* view = new PageView(bericht, layout);
    auto* bar = new QToolBar;
    bar->setIconSize({CommandBar::IconSize, CommandBar::IconSize});
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins({});
    rows->setSpacing(0);
    rows->addWidget(bar);
    rows->addWidget(view);

    const auto add = [&](const QIcon& icon, StringId text, const QList<QKeySequence>& keys, auto run) {
        QAction* action = bar->addAction(icon, ToQt(LoadStr(text)), this, run);
        action->setShortcuts(keys);
        return action;
    };
    const auto withText = [&](QAction* action) {
        static_cast<QToolButton*>(bar->widgetForAction(action))->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    };
    withText(add(GetCommandIcon(Cmd::Print), Str::PreviewPrintButton, {QKeySequence::Print}, [=, this] {
        if (PrintReports(title, {[bericht] { return bericht; }})) accept();
    }));
    bar->addSeparator();

    auto* number = new QSpinBox;
    number->setRange(1, view->GetPageCount());
    number->setButtonSymbols(QSpinBox::NoButtons);
    number->setAlignment(Qt::AlignRight);
    number->setKeyboardTracking(false);
    number->setMinimumWidth(fontMetrics().horizontalAdvance(u'0') * 7);
    connect(number, &QSpinBox::valueChanged, view, [=](int page) {
        if (page != view->GetPage()) view->ShowPage(page);
    });
    const auto turn = [view](int pages) { return [=] { view->ShowPage(view->GetPage() + pages); }; };
    QAction* first = add(GetIcon(Img::FirstPage), Str::PreviewFirstPage, {Qt::Key_Home}, turn(-view->GetPageCount()));
    QAction* previous = add(GetIcon(Img::PreviousPage), Str::PreviewPreviousPage, {}, turn(-1));
    bar->addWidget(number);
    bar->addWidget(new QLabel(ToQt(" " + FormatStr(LoadStr(Str::PreviewOfPages), IntStr(view->GetPageCount())) + " ")));
    QAction* next = add(GetIcon(Img::NextPage), Str::PreviewNextPage, {}, turn(1));
    QAction* last = add(GetIcon(Img::LastPage), Str::PreviewLastPage, {Qt::Key_End}, turn(view->GetPageCount()));
    bar->addSeparator();

    auto* zoom = new QLabel;
    zoom->setAlignment(Qt::AlignCenter);
    zoom->setMinimumWidth(number->minimumWidth());
    add(GetIcon(Img::ZoomOut), Str::PreviewZoomOut, {QKeySequence::ZoomOut, Qt::Key_Minus},
        [=] { view->Zoom(1 / ZoomStep); });
    bar->addWidget(zoom);
    add(GetIcon(Img::ZoomIn), Str::PreviewZoomIn, {QKeySequence::ZoomIn, Qt::Key_Plus}, [=] { view->Zoom(ZoomStep); });
    add(GetIcon(Img::FullWidth), Str::PreviewFullWidth, {}, [=] { view->FitTo(PageView::Fit::Width); });
    add(GetIcon(Img::WholeImage), Str::PreviewWholePage, {}, [=] { view->FitTo(PageView::Fit::Page); });
    bar->addSeparator();
    withText(add({}, Str::PreviewCloseButton, {}, [this] { reject(); }));

    view->OnMoved = [=] {
        number->setValue(view->GetPage());
        zoom->setText(QStringLiteral("%1 %").arg(qRound(100 * view->GetZoom())));
        for (QAction* back : {first, previous}) back->setEnabled(view->GetPage() > 1);
        for (QAction* on : {next, last}) on->setEnabled(view->GetPage() < view->GetPageCount());
    };
    view->setFocus();
    if (parent) resize(parent->size() * 0.95);
}
