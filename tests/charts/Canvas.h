// A surface that keeps what a chart draws. A character is 7 pixels wide, a line 15 high.
#pragma once

#include <gtest/gtest.h>

#include "charts/CXYDiagramm.h"

class Canvas : public CDC {
public:
    Canvas(CXYDiagramm& chart, int width, int height) : Whole{0, 0, width, height} {
        m_metrics.Widths.fill(7);
        m_metrics.Height = 15;
        chart.Paint(*this, Whole);
    }

    struct Text {
        CString Shown;
        CRect Box;
        bool Bold;
    };
    struct Line {
        CPoint From, To;
        Pen With;
    };
    const CRect Whole;
    std::vector<Text> Texts;
    std::vector<Line> Lines;
    std::vector<std::vector<CPoint>> Fills;
    std::vector<CPoint> Dots;

    // The texts in the order in which they were drawn, each with a "|" behind it.
    CString GetTexts() const {
        CString all;
        for (const Text& text : Texts) all += text.Shown + "|";
        return all;
    }
    const Text* Find(const CString& shown) const {
        const auto found = std::ranges::find(Texts, shown, &Text::Shown);
        return found == Texts.end() ? nullptr : &*found;
    }
    void ExpectAllReadable() const {
        for (const Text& text : Texts) {
            const CRect& a = text.Box;
            EXPECT_TRUE(a.left >= 0 && a.top >= 0 && a.right <= Whole.right && a.bottom <= Whole.bottom)
                << text.Shown << " is cut off";
            for (const Text* other = Texts.data(); other != &text; ++other) {
                const CRect& b = other->Box;
                EXPECT_TRUE(a.right <= b.left || b.right <= a.left || a.bottom <= b.top || b.bottom <= a.top)
                    << text.Shown << " lies over " << other->Shown;
            }
        }
    }

    const FontMetrics& GetMetrics(const Font&) override { return m_metrics; }
    void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF) override {
        Texts.push_back({text, {x, y, x + m_metrics.GetWidth(text), y + m_metrics.Height}, font.Bold});
    }
    void DrawLine(int x1, int y1, int x2, int y2, const Pen& pen) override {
        Lines.push_back({{x1, y1}, {x2, y2}, pen});
    }
    void FillPolygon(std::span<const CPoint> corners, COLORREF) override {
        Fills.emplace_back(corners.begin(), corners.end());
    }
    void FillCircle(CPoint centre, int, COLORREF) override { Dots.push_back(centre); }
    void DrawPicture(int, int, const CString&, int, int) override {}

private:
    FontMetrics m_metrics;
};
