// The drawing surface on a QPainter, whose coordinates must be in the units of the surface. Measuring needs no active
// painter.
#pragma once

#include <QImage>
#include <QRawFont>
#include <map>

#include "platform/CDC.h"

class QColor;
class QPainter;

QColor ToQColor(COLORREF color);

class PainterDC : public CDC {
public:
    explicit PainterDC(QPainter& painter) : m_painter(painter) {}

    const FontMetrics& GetMetrics(const Font& font) override { return Load(font).Metrics; }
    void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color) override;
    void DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) override;
    void FillPolygon(std::span<const CPoint> corners, COLORREF color) override;
    void FillCircle(CPoint centre, int radius, COLORREF color) override;
    void DrawPicture(int x, int y, const CString& path, int width, int height) override;

private:
    // The 256 characters are looked up once: Qt's text layout would take seconds for the cells of a large journal.
    struct LoadedFont {
        QRawFont Raw;
        QList<quint32> Glyphs;
        FontMetrics Metrics;
    };
    const LoadedFont& Load(const Font& font);

    QPainter& m_painter;
    std::map<Font, LoadedFont> m_fonts;
    // Each picture is read once, so that a PDF file holds it once, however often it is drawn.
    std::map<CString, QImage> m_pictures;
};
