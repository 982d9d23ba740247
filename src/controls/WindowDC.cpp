#include "controls/WindowDC.h"

#include <QPainter>

#include "controls/Look.h"
#include "controls/QtText.h"

namespace {

struct WindowFont {
    QFont Face;
    FontMetrics Metrics;
    int Ascent = 0;
};

// Measuring takes longer than painting, so each font is measured once for all windows.
const WindowFont& LoadWindowFont(const Font& font) {
    static auto& fonts = *new std::map<std::pair<QFont, Font>, WindowFont>;
    const auto [place, isNew] = fonts.try_emplace({GetFont(), font});
    auto& [face, metrics, ascent] = place->second;
    if (!isNew) return place->second;

    face = GetFont();
    if (font.Size > 0) face.setPixelSize(font.Size);
    face.setBold(font.Bold);
    face.setItalic(font.Italic);
    face.setKerning(false);
    const QFontMetricsF measured(face);
    for (int code = ' '; code < 256; ++code)
        metrics.Widths[code] = static_cast<float>(measured.horizontalAdvance(ToQt(std::string(1, char(code)))));
    metrics.Height = qRound(measured.height());
    ascent = qRound(measured.ascent());
    return place->second;
}

}  // namespace

COLORREF ToColorRef(const QColor& color) {
    return RGB(color.red(), color.green(), color.blue()) | COLORREF(255 - color.alpha()) << 24;
}

WindowDC::WindowDC(QPainter& painter) : PainterDC(painter), m_painter(painter) {
    painter.setRenderHint(QPainter::Antialiasing);
}

const FontMetrics& WindowDC::GetMetrics(const Font& font) { return LoadWindowFont(font).Metrics; }

void WindowDC::TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color) {
    const WindowFont& loaded = LoadWindowFont(font);
    m_painter.setFont(loaded.Face);
    m_painter.setPen(ToQColor(color));
    m_painter.drawText(x, y + loaded.Ascent, ToQt(text));
}

void WindowDC::DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) {
    if (pen.Width <= 1 && (x1 == x2 || y1 == y2)) return DrawRule(QRect::span({x1, y1}, {x2, y2}), pen);
    // A line of odd width runs through the middle of its pixels.
    const double middle = pen.Width % 2 / 2.0;
    m_painter.setPen(QPen(ToQColor(pen.Color), pen.Width, pen.Dotted ? Qt::DotLine : Qt::SolidLine));
    m_painter.drawLine(QLineF(x1, y1, x2, y2).translated(middle, middle));
}

// A thin line across or upright lies on whole pixels of the screen, and so is sharp at every density.
void WindowDC::DrawRule(const QRect& line, const Pen& pen) {
    const QTransform toScreen = m_painter.deviceTransform();
    const QRectF exact = toScreen.mapRect(QRectF(line & m_painter.window()));
    if (exact.isEmpty()) return;
    const bool across = line.width() > 1;
    const int thickness = std::max(static_cast<int>(toScreen.m11()), 1);
    const int length = qRound(across ? exact.width() : exact.height());
    const int dot = pen.Dotted ? thickness : length, period = pen.Dotted ? qRound(4 * toScreen.m11()) : length;
    const QPoint start = exact.topLeft().toPoint();
    const QColor color = ToQColor(pen.Color);

    m_painter.save();
    m_painter.setRenderHint(QPainter::Antialiasing, false);
    m_painter.setWorldTransform(toScreen.inverted(), true);
    for (int at = 0; at < length; at += std::max(period, 1))
        m_painter.fillRect(across ? QRect(start.x() + at, start.y(), dot, thickness)
                                  : QRect(start.x(), start.y() + at, thickness, dot),
                           color);
    m_painter.restore();
}

void WindowDC::FillPolygon(std::span<const CPoint> corners, COLORREF color) {
    const double opacity = m_painter.opacity();
    m_painter.setOpacity(opacity * (255 - (color >> 24)) / 255);
    PainterDC::FillPolygon(corners, color);
    m_painter.setOpacity(opacity);
}
