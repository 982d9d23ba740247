// Series as curves over two axes of plain numbers, with a title block, a legend, a grid and a read-out under the
// pointer. It draws on any surface, in logical pixels; charts/Diagramm_Window.h puts it on the screen.
#pragma once

#include <vector>

#include "charts/CPunkttabelle.h"
#include "charts/ChartLook.h"

// The right and bottom edge don't belong to the rectangle.
struct CRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
};

class CXYDiagramm {
public:
    virtual ~CXYDiagramm() = default;

    void AddPunkttabelle(CPunkttabelle series) { Punkttabellen.push_back(std::move(series)); }
    // Series and titles go; ranges, steps and margins stay.
    void Clear();
    // The base ranges grow to hold all points, and get at most twenty steps of a power of ten.
    void AutoScale();
    // Paints over a background that is there already.
    void Paint(CDC& dc, const CRect& rect);

    // These three functions go by the last paint.
    int XToPixel(double x) const;
    int YToPixel(double y) const;
    bool IsInZeichenflaeche(CPoint point) const;

    // In the order in which they are drawn.
    std::vector<CPunkttabelle> Punkttabellen;
    // Lines parted by ";". "^" in front makes one bold, and "+10" leaves ten pixels free.
    CString Titel;
    CString XTitel = "X", YTitel = "Y";
    // The left margin grows where the labels need more.
    int RandLinks = 50, RandOben = 10, RandRechts = 30, RandUnten = 40;

    double XMin = 0, XMax = 10, YMin = 0, YMax = 10;
    double BasisXMin = 0, BasisXMax = 1, BasisYMin = 0, BasisYMax = 1;
    // The first tick and the distance to the next. Without a distance there are none.
    double XStart = 0, XSchritt = 0, YStart = 0, YSchritt = 0;
    int XNachkommastellen = 0, YNachkommastellen = 0;

    // Curves are drawn through a moving average over this many points.
    int MittelwertFenster = 1;
    bool Gitter = false, PunktBeschriftung = false;
    // For a chart without a title: the legend lies above the plot and hides nothing of it, if one row will hold it.
    bool LegendeOben = false;
    // One axis for each range of the series, in the place of the vertical one.
    bool EigeneAchsen = false;
    // Added to every pixel of the plot, before it is zoomed.
    CPoint Verschiebung;
    double Zoom = 1;

    // The read-out, which takes the place of the legend.
    bool CursorAktiv = false;
    int CursorX = 0;

    ChartLook Look;

protected:
    // False: nothing is drawn.
    virtual bool BeforePaint(CDC& /*dc*/, const CRect& /*rect*/) { return true; }
    virtual void DrawGitterVertikal(CDC& dc);
    virtual void DrawXAchse(CDC& dc);
    // What the read-out begins with, where the horizontal axis shows more than plain numbers.
    virtual CString GetXText(double /*x*/) const { return {}; }

    // 10 and 8 points; the program's own size.
    static constexpr Font AxisFont = {13}, LegendFont = {11}, DefaultFont = {0};

    enum Align { Left, Centre, Right };
    void DrawText(CDC& dc, CPoint top, Align align, const CString& text, const Font& font = AxisFont) const;
    // A line without a label is fainter.
    void DrawGridLine(CDC& dc, CPoint from, CPoint to, bool labelled) const;
    Pen GetAxisPen() const { return {Look.Ink, Linieneinheit}; }
    // Draws the horizontal axis with its arrow, through 0 where that lies inside the plot. Returns its row.
    int DrawXLinie(CDC& dc) const;
    // Whether the vertical axis has room for more than its 0, without which a curve says nothing.
    bool HasScale(CDC& dc) const;
    // The least of 1, 2, 5, 10, 20 … steps of this many pixels that leave so much room.
    static int64_t GetStride(double step, int room);

    // Set by every paint: the width of the axes, pixels for one unit, and the row of YMin.
    int Linieneinheit = 1;
    double XSkala = 0, YSkala = 0;
    int YNullpunkt = 0;

private:
    struct Tick {
        double Value;
        CString Label;  // none where it would touch its neighbours
    };
    struct Steps {
        double Start, Schritt;
        int Nachkommastellen;
    };
    static Steps GetSteps(double min, double max);
    static std::vector<Tick> GetTicks(const Steps& steps, double max, double scale, int room);
    static int GetWidest(CDC& dc, const std::vector<Tick>& ticks);
    std::vector<Tick> GetXTicks(CDC& dc) const;
    std::vector<Tick> GetYTicks(CDC& dc) const;
    // The ticks have the chart's values, 0 to 1.
    std::vector<Tick> GetEigeneTicks(CDC& dc, const CPunkttabelle& series) const;

    void Arrange(CDC& dc, const CRect& rect);
    Pen GetPen(const CPunkttabelle& series) const;
    void DrawGitterHorizontal(CDC& dc) const;
    void DrawPunkttabelle(CDC& dc, const CPunkttabelle& series) const;
    // Returns the first free row.
    int DrawTitel(CDC& dc) const;
    void DrawYAchse(CDC& dc) const;
    void DrawEigeneAchsen(CDC& dc) const;
    void DrawYLinie(CDC& dc, int x, int bottom, int top, const std::vector<Tick>& ticks) const;
    void DrawLegende(CDC& dc, int y) const;
    void DrawCursor(CDC& dc) const;

    // Legend and read-out alike: for each series a sample of its line, and a text.
    struct Key;
    void DrawKey(CDC& dc, Key key) const;

    CRect m_rect;
    int m_left = 0;  // of the plot
};
