#include "vouchers/PdfView_Window.h"

#include <poppler-qt6.h>

#include <QBuffer>
#include <QPainter>
#include <QScrollBar>
#include <QWheelEvent>
#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <utility>
#include <vector>

namespace {

constexpr int Gap = 8, ScrollStep = 24;
constexpr double SmallestZoom = 0.25, LargestZoom = 8, ZoomPerNotch = 1.2, PointsPerInch = 72;
// Pixels, whatever sizes a file states.
constexpr double LargestExtent = 1e9;

class PdfPages : public PdfView {
public:
    PdfPages();

    bool Load(std::string file) override;
    void Clear() override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    // What was rendered of a page: the part in sight and some around it, in pixels from the page's corner.
    struct Rendered {
        QRect Part;
        QImage Image;
    };
    // The place of the page that lies under the point `fixed` of the viewport stays there.
    void LayOut(QPoint fixed = {});
    QPoint GetOffset() const;
    Rendered Render(int page, const QRect& inSight) const;

    // The document reads from this buffer as it goes. If it were given the bytes themselves, it would copy them all.
    std::string m_file;
    QBuffer m_reader;
    std::unique_ptr<Poppler::Document> m_document;
    std::vector<QSizeF> m_sizes;  // in points
    std::vector<QRect> m_places;
    QSize m_extent;
    double m_zoom = 1;
    std::map<int, Rendered> m_rendered;  // the pages in sight
};

PdfPages::PdfPages() {
    setFrameShape(QFrame::NoFrame);
    // A bar that comes and goes would change the width that the pages are fitted to.
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    for (auto bar : {horizontalScrollBar(), verticalScrollBar()}) bar->setSingleStep(ScrollStep);
    Poppler::setDebugErrorFunction([](const QString&, const QVariant&) {}, {});
}

void PdfPages::Clear() {
    m_document.reset();
    m_reader.close();
    m_reader.setData({});
    std::string().swap(m_file);
    m_sizes.clear();
    LayOut();
}

bool PdfPages::Load(std::string file) {
    Clear();
    m_file = std::move(file);
    m_reader.setData(QByteArray::fromRawData(m_file.data(), std::ssize(m_file)));
    m_reader.open(QIODevice::ReadOnly);
    auto document = Poppler::Document::load(&m_reader);
    if (!document || document->isLocked() || document->numPages() < 1) return false;
    std::vector<QSizeF> sizes;
    for (int number = 0; number < document->numPages(); ++number) {
        const auto page = document->page(number);
        if (!page || !(page->pageSizeF().width() >= 1 && page->pageSizeF().height() >= 1)) return false;
        sizes.push_back(page->pageSizeF());
    }
    document->setRenderHint(Poppler::Document::Antialiasing);
    document->setRenderHint(Poppler::Document::TextAntialiasing);
    m_document = std::move(document);
    m_sizes = std::move(sizes);
    LayOut();
    return true;
}

QPoint PdfPages::GetOffset() const { return {horizontalScrollBar()->value(), verticalScrollBar()->value()}; }

void PdfPages::LayOut(QPoint fixed) {
    const QPointF before = GetOffset() + fixed;
    const QSize room = viewport()->size(), old = m_extent;
    const double pixelsPerPoint = logicalDpiX() / PointsPerInch;
    const auto getWidth = [&](const QSizeF& size) {
        return std::max(1,
                        static_cast<int>(std::min(room.width() - 2.0 * Gap, size.width() * pixelsPerPoint) * m_zoom));
    };
    int across = room.width(), top = Gap;
    for (const QSizeF& size : m_sizes) across = std::max(across, getWidth(size) + 2 * Gap);
    m_places.clear();
    for (const QSizeF& size : m_sizes) {
        const int width = getWidth(size);
        const double height = std::clamp(width * size.height() / size.width(), 1.0, LargestExtent / m_sizes.size());
        top += m_places.emplace_back((across - width) / 2, top, width, static_cast<int>(height)).height() + Gap;
    }
    m_extent = m_sizes.empty() ? QSize() : QSize(across, top);

    auto place = [](QScrollBar& bar, int extent, int old, int room, double before, int fixed) {
        bar.setRange(0, std::max(0, extent - room));
        bar.setPageStep(room);
        bar.setValue(old > 0 ? static_cast<int>(std::lround(before * extent / old)) - fixed : 0);
    };
    m_rendered.clear();
    place(*horizontalScrollBar(), m_extent.width(), old.width(), room.width(), before.x(), fixed.x());
    place(*verticalScrollBar(), m_extent.height(), old.height(), room.height(), before.y(), fixed.y());
    viewport()->update();
}

void PdfPages::resizeEvent(QResizeEvent*) { LayOut(); }

void PdfPages::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return QAbstractScrollArea::wheelEvent(event);
    const double notches = event->angleDelta().y() / double{QWheelEvent::DefaultDeltasPerStep};
    m_zoom = std::clamp(m_zoom * std::pow(ZoomPerNotch, notches), SmallestZoom, LargestZoom);
    LayOut(event->position().toPoint());
}

PdfPages::Rendered PdfPages::Render(int page, const QRect& inSight) const {
    const QSize size = m_places[page].size(), room = viewport()->size();
    const QRect part =
        inSight.adjusted(-room.width() / 2, -room.height(), room.width() / 2, room.height()) & QRect(QPoint(), size);
    const double density = devicePixelRatioF(), dpi = PointsPerInch * density * size.width() / m_sizes[page].width();
    const QRect pixels(part.topLeft() * density, part.size() * density);
    QImage image =
        m_document->page(page)->renderToImage(dpi, dpi, pixels.x(), pixels.y(), pixels.width(), pixels.height());
    image.setDevicePixelRatio(density);
    return {part, std::move(image)};
}

void PdfPages::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    painter.fillRect(viewport()->rect(), GetBackground());
    const QRect sight(GetOffset(), viewport()->size());
    painter.translate(-sight.topLeft());
    auto before = std::exchange(m_rendered, {});
    for (int page = 0; page < static_cast<int>(m_places.size()); ++page) {
        const QRect place = m_places[page], inSight = (place & sight).translated(-place.topLeft());
        if (inSight.isEmpty()) continue;
        Rendered& rendered = m_rendered[page] = std::move(before[page]);
        if (!rendered.Part.contains(inSight)) rendered = Render(page, inSight);
        painter.drawImage(place.topLeft() + rendered.Part.topLeft(), rendered.Image);
    }
}

}  // namespace

extern "C" Q_DECL_EXPORT QWidget* MakeViewer() { return new PdfPages; }
