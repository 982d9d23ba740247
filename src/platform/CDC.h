// A surface to draw on: a page of a printer, of a PDF file or of the print preview. The windows implement it; tests
// give it fixed character widths.
//
// On pages the unit is 1/600 inch on every device, in a window a logical pixel; x goes to the right and y down from the
// corner of the printable area.
#pragma once

#include <array>
#include <cmath>
#include <compare>
#include <span>

#include "platform/CString.h"

constexpr int UnitsPerInch = 600;
inline int UnitsFromCm(double centimetres) { return static_cast<int>(std::lround(centimetres * UnitsPerInch / 2.54)); }

// Red in the lowest byte.
using COLORREF = uint32_t;
constexpr COLORREF RGB(uint8_t red, uint8_t green, uint8_t blue) { return red | green << 8 | blue << 16; }

struct CPoint {
    int x = 0, y = 0;
    bool operator==(const CPoint&) const = default;
};

struct Pen {
    COLORREF Color = RGB(0, 0, 0);
    int Width = 3;  // in units; 0: the thinnest line of the device
    bool Dotted = false;
};

struct Font {
    enum FontFace { Helvetica, CourierNew };

    static Font OfPoints(int points, bool bold = false) { return {UnitsPerInch * points / 72, bold}; }

    int Size = 0;  // in units
    bool Bold = false, Italic = false;
    FontFace Face = Helvetica;

    auto operator<=>(const Font&) const = default;
};

// Texts are drawn without kerning, so a text is as wide as its characters together.
struct FontMetrics {
    std::array<float, 256> Widths{};
    int Height = 0;  // of a line

    float GetWidth(char character) const { return Widths[static_cast<unsigned char>(character)]; }
    int GetWidth(std::string_view text) const {
        float width = 0;
        for (char character : text) width += GetWidth(character);
        return static_cast<int>(std::ceil(width));
    }
};

class CDC {
public:
    virtual ~CDC() = default;

    // Valid as long as the surface is.
    virtual const FontMetrics& GetMetrics(const Font& font) = 0;
    // One line, with its top left corner at the point.
    virtual void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF color = RGB(0, 0, 0)) = 0;
    virtual void DrawLine(int x1, int y1, int x2, int y2, const Pen& pen = {}) = 0;
    // Filled, and outlined with the thinnest line.
    virtual void FillPolygon(std::span<const CPoint> corners, COLORREF color) = 0;
    virtual void FillCircle(CPoint centre, int radius, COLORREF color) = 0;
    // With a width or height of 0 the picture keeps its proportions, with both its own size. A file that can't be read
    // as a picture draws nothing.
    virtual void DrawPicture(int x, int y, const CString& path, int width = 0, int height = 0) = 0;
};
