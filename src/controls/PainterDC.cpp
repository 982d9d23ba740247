#include "controls/PainterDC.h"

#include <QGlyphRun>
#include <QPainter>

#include "util/Paths.h"

using namespace Qt::StringLiterals;

// Parts of the font's size, as in Liberation Sans. Both faces use them, so that a row stands on one baseline.
static constexpr double Ascent = 0.905, LineHeight = 1.149;

QColor ToQColor(COLORREF color) { return QColor(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF); }

const PainterDC::LoadedFont& PainterDC::Load(const Font& font) {
    const auto [place, isNew] = m_fonts.try_emplace(font);
    LoadedFont& loaded = place->second;
    if (!isNew) return loaded;

    // Fonts are chosen by name and unhinted, so that pages break alike on every machine and device.
    const bool fixed = font.Face == Font::CourierNew;
    const int size = std::max(font.Size, 1);
    QFont wanted(fixed ? u"Liberation Mono"_s : u"Liberation Sans"_s);
    wanted.setStyleHint(fixed ? QFont::Monospace : QFont::SansSerif);
    wanted.setHintingPreference(QFont::PreferNoHinting);
    wanted.setPixelSize(size);
    wanted.setBold(font.Bold);
    wanted.setItalic(font.Italic);
    loaded.Raw = QRawFont::fromFont(wanted);

    QString characters;
    for (int code = 0; code < 256; ++code) {
        const QChar character(static_cast<char16_t>(ToUnicode(static_cast<char>(code))));
        characters += character.category() == QChar::Other_Control ? u' ' : character;
    }
    loaded.Glyphs = loaded.Raw.glyphIndexesForString(characters);
    if (loaded.Glyphs.size() != characters.size()) {
        m_fonts.erase(place);
        throw std::runtime_error("The font " + wanted.family().toStdString() + " can not be loaded.");
    }
    std::ranges::transform(loaded.Raw.advancesForGlyphIndexes(loaded.Glyphs, QRawFont::UseDesignMetrics),
                           loaded.Metrics.Widths.begin(), &QPointF::x);
    loaded.Metrics.Height = qRound(size * LineHeight);
    return loaded;
}

void PainterDC::TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color) {
    const LoadedFont& loaded = Load(font);
    QVarLengthArray<quint32> glyphs;
    QVarLengthArray<QPointF> places;
    double left = 0;
    for (const char character : text) {
        glyphs.append(loaded.Glyphs[static_cast<unsigned char>(character)]);
        places.append({left, 0});
        left += loaded.Metrics.GetWidth(character);
    }
    QGlyphRun run;
    run.setRawFont(loaded.Raw);
    run.setRawData(glyphs.data(), places.data(), static_cast<int>(glyphs.size()));
    m_painter.setPen(ToQColor(color));
    m_painter.drawGlyphRun(QPoint(x, y + qRound(font.Size * Ascent)), run);
}

void PainterDC::DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) {
    m_painter.setPen(QPen(ToQColor(pen.Color), pen.Width, pen.Dotted ? Qt::DotLine : Qt::SolidLine));
    m_painter.drawLine(x1, y1, x2, y2);
}

void PainterDC::FillPolygon(std::span<const CPoint> corners, COLORREF color) {
    QPolygon polygon;
    for (const CPoint corner : corners) polygon.append(QPoint(corner.x, corner.y));
    m_painter.setPen(QPen(ToQColor(color), 0));
    m_painter.setBrush(ToQColor(color));
    m_painter.drawPolygon(polygon);
}

void PainterDC::FillCircle(CPoint centre, int radius, COLORREF color) {
    m_painter.setPen(Qt::NoPen);
    m_painter.setBrush(ToQColor(color));
    m_painter.drawEllipse(QPoint(centre.x, centre.y), radius, radius);
}

void PainterDC::DrawPicture(int x, int y, const CString& path, int width, int height) {
    const auto [place, isNew] = m_pictures.try_emplace(path);
    QImage& picture = place->second;
    if (isNew) picture.load(QString::fromStdString(ToRealPath(path).string()));
    if (picture.isNull()) return;
    const QSizeF own(UnitsFromCm(100.0 * picture.width() / picture.dotsPerMeterX()),
                     UnitsFromCm(100.0 * picture.height() / picture.dotsPerMeterY()));
    if (own.isEmpty()) return;
    QSizeF size = width || height ? QSizeF(width, height) : own;
    if (!size.width()) size.setWidth(std::trunc(own.width() * size.height() / own.height()));
    if (!size.height()) size.setHeight(std::trunc(own.height() * size.width() / own.width()));
    m_painter.drawImage(QRectF(QPointF(x, y), size), picture);
}
