// A surface and a printer that keep what is drawn.
#pragma once

#include <map>

#include "output/Printing.h"

// Every character is half as wide as its font's size, a line as high: 41.5 and 83 at 10 points, 50 and 100 at 12.
class TestSurface : public CDC {
public:
    struct Text {
        int X, Y;
        CString Shown;
        Font With;
    };
    struct Page {
        std::vector<Text> Texts;
        std::vector<std::array<int, 4>> Lines;
        std::vector<std::pair<int, int>> Bands;
        std::vector<CString> Pictures;

        // From the top down, the texts of each height parted by "|".
        std::vector<CString> GetRows() const {
            std::map<int, CString> byHeight;
            for (const Text& text : Texts) {
                const auto [row, isNew] = byHeight.try_emplace(text.Y, text.Shown);
                if (!isNew) row->second += "|" + text.Shown;
            }
            std::vector<CString> rows;
            for (const auto& [y, row] : byHeight) rows.push_back(row);
            return rows;
        }
    };

    // Drawing goes to the last page.
    std::vector<Page> Pages;

    const FontMetrics& GetMetrics(const Font& font) override {
        FontMetrics& metrics = m_metrics[font];
        metrics.Widths.fill(font.Size / 2.0f);
        metrics.Height = font.Size;
        return metrics;
    }
    void TextOut(int x, int y, std::string_view text, const Font& font, COLORREF) override {
        GetPage().Texts.push_back({x, y, text, font});
    }
    void DrawLine(int x1, int y1, int x2, int y2, const Pen&) override { GetPage().Lines.push_back({x1, y1, x2, y2}); }
    void FillPolygon(std::span<const CPoint> corners, COLORREF) override {
        GetPage().Bands.emplace_back(corners.front().y, corners.back().y);
    }
    void FillCircle(CPoint, int, COLORREF) override {}
    void DrawPicture(int, int, const CString& path, int, int) override { GetPage().Pictures.push_back(path); }

private:
    Page& GetPage() { return Pages.at(Pages.size() - 1); }
    std::map<Font, FontMetrics> m_metrics;
};

// The program's printer while this object lives, with paper of about A4.
class TestPrinter : public Printer {
public:
    TestPrinter() { Install(this); }
    ~TestPrinter() override { Install(nullptr); }

    struct Job {
        CString Title;
        std::vector<TestSurface::Page> Pages;
    };
    std::vector<Job> Jobs;  // those that were completed

    void RunJob(const CString& title, const std::function<void(const Paper&)>& print) override {
        TestSurface surface;
        print({surface, 4700, 6700, [&] { surface.Pages.emplace_back(); }});
        Jobs.push_back({title, std::move(surface.Pages)});
    }
};
