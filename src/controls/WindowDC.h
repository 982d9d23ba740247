// The drawing surface of a window: antialiased, in logical pixels, and with texts in the program's font whatever face
// is asked for. A font's size of 0 is the program's own.
#pragma once

#include <QColor>

#include "controls/PainterDC.h"

// The highest byte of the result tells how transparent the colour is. Only WindowDC::FillPolygon heeds it.
COLORREF ToColorRef(const QColor& color);

class WindowDC : public PainterDC {
public:
    explicit WindowDC(QPainter& painter);

    const FontMetrics& GetMetrics(const Font& font) override;
    void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color) override;
    void DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) override;
    void FillPolygon(std::span<const CPoint> corners, COLORREF color) override;

private:
    void DrawRule(const QRect& line, const Pen& pen);

    QPainter& m_painter;
};
