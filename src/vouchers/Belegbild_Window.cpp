#include "vouchers/Belegbild_Window.h"

#include <QFile>
#include <QImageReader>
#include <QPainter>
#include <cmath>

#include "util/Paths.h"

namespace {

constexpr double MostPixels = 65535 * 80;
constexpr int MostMegabytes = 512;  // A4 at 600 dpi is more than Qt takes by itself

QImage ReadPage(QImageReader& reader, int page) {
    if (page == 0 || reader.jumpToImage(page)) return reader.read();
    // A GIF can only be read from its start.
    QImage image;
    for (int i = 0; i <= page; ++i) image = reader.read();
    return image;
}

QSize Divided(QSize size, double by) {
    return QSize(static_cast<int>(size.width() / by), static_cast<int>(size.height() / by)).expandedTo({1, 1});
}

QImage Reduced(const QImage& image, QSize size) {
    return image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

}  // namespace

Belegbild::Belegbild(const CString& path, int page) {
    QFile file(ToRealPath(path));
    if (!file.open(QIODevice::ReadOnly)) return;
    QImageReader::setAllocationLimit(MostMegabytes);
    QImageReader reader(&file);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(false);
    // The pages are counted first: once anything is read, a TIFF says that it has only one.
    m_pages = reader.imageCount();
    m_source = ReadPage(reader, page);
    if (!IsValid()) return;

    m_size = m_source.size();
    m_source.setDevicePixelRatio(1);
    // Converted first, since a black-and-white scan would come out of its reduction dithered.
    m_source.convertTo(m_source.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    // Stored markings count in sides divided by the ratio of the areas. The picture need not get that coarse.
    if (const double ratio = m_size.width() / MostPixels * m_size.height(); ratio > 1) {
        m_source = Reduced(m_source, Divided(m_size, std::sqrt(ratio)));
        m_size = Divided(m_size, ratio);
    }
}

void Belegbild::Transform(const QTransform& how) {
    m_source = m_source.transformed(how);
    const QRectF place = how.mapRect(QRectF({}, m_size));
    m_turn *= how * QTransform::fromTranslate(-place.x(), -place.y());
    m_size = place.size().toSize();
    m_unscharf = {};
}

void Belegbild::Draw(QPainter& painter, const QRectF& place, const QRect& sight, bool moving) {
    const QRectF seen = place.intersected(sight);
    if (seen.isEmpty()) return;
    const double dots = painter.device()->devicePixelRatioF();
    const QSizeF wanted = place.size() * dots;
    const QImage* image = &m_source;
    if (m_source.hasAlphaChannel()) painter.fillRect(seen, Qt::white);
    if (wanted.width() < m_source.width()) {
        const QSize size = wanted.toSize().expandedTo({1, 1});
        if (!moving && m_unscharf.size() != size) m_unscharf = Reduced(m_source, size);
        // A reduction of the wanted size is drawn dot for dot.
        if (m_unscharf.size() == size)
            return painter.drawImage(QRectF(QPointF((place.topLeft() * dots).toPoint()) / dots, QSizeF(size) / dots),
                                     m_unscharf);
        if (m_unscharf.width() > size.width()) image = &m_unscharf;
    }
    const auto toImage = QTransform::fromScale(image->width() / place.width(), image->height() / place.height());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(seen, *image, toImage.mapRect(seen.translated(-place.topLeft())));
}
