// A surface to draw on: a page of a printer, of a PDF file or of the print preview. The windows implement it; tests
// give it fixed character widths.
//
// The unit is 1/600 inch on every device, x to the right and y down from the corner of the printable area.
#pragma once

#include <array>
#include <cmath>
#include <compare>

#include "platform/CString.h"

constexpr int UnitsPerInch = 600;
inline int UnitsFromCm(double centimetres) { return static_cast<int>(std::lround(centimetres * UnitsPerInch / 2.54)); }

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
    virtual void TextOut(int x, int y, std::string_view text, const Font& font) = 0;
    virtual void DrawLine(int x1, int y1, int x2, int y2) = 0;
    // In its own size. A file that can't be read as a picture draws nothing.
    virtual void DrawPicture(int x, int y, const CString& path) = 0;
};
