#include "charts/Canvas.h"

namespace {

using Points = std::vector<CPoint>;

CPunkttabelle Series(std::vector<CPunkt> points, const CString& name = {}) {
    return {.Punkte = std::move(points), .Beschriftung = name, .Farbe = RGB(255, 0, 0)};
}

// The ends of the lines in the colour of Series.
Points GetCurve(const Canvas& canvas) {
    Points points;
    for (const auto& [from, to, pen] : canvas.Lines) {
        if (pen.Color != RGB(255, 0, 0)) continue;
        EXPECT_EQ(pen.Width, 2) << "no hairline in a small font";
        if (points.empty()) points.push_back(from);
        points.push_back(to);
    }
    return points;
}

double GetLuminance(COLORREF color) {
    const auto part = [&](int shift) {
        const double value = (color >> shift & 0xFF) / 255.0;
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(0) + 0.7152 * part(8) + 0.0722 * part(16);
}

}  // namespace

TEST(Punkttabelle, TheMovingAverageLeavesTheFirstPointBehind) {
    CPunkttabelle series = Series({{0, 11}, {1, 12}, {2, 13}, {3, 14}, {4, 15}});
    series.Versatz = 10;
    const double means[] = {1, 2, 2.5, 3, 4};
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(series.GleitenderMittelwert(i, 3), means[i]);
        EXPECT_EQ(series.GleitenderMittelwert(i, 0), i + 1);
    }
    EXPECT_ANY_THROW(series.GetYAt(5));
    series.Reset();
    EXPECT_EQ(series.GetYAt(0), 0);
}

TEST(XYDiagramm, ScalesToPowersOfTenAndLabelsNoMaximum) {
    const struct {
        double Base, Point;
        const char* Labels;
    } cases[] = {
        {0, 0.5, "0,0|0,1|0,2|0,3|0,4|0,5|0,6|0,7|0,8|0,9|"},
        {0, 25, "0|10|20|"},
        {0, -2.5, "-2|-1|0|"},
        {0, -0.3, "-0,2|-0,1|0,0|0,1|0,2|0,3|0,4|0,5|0,6|0,7|0,8|0,9|"},
        {0, 3e6, "0|1.000.000|2.000.000|"},
        {2.5, 6, "2|3|4|5|"},
    };
    for (const auto& [base, point, labels] : cases) {
        CXYDiagramm chart;
        chart.Clear();
        chart.BasisYMin = base;
        chart.AddPunkttabelle(Series({{0, point}}));
        chart.AutoScale();
        chart.XSchritt = 0;
        EXPECT_EQ(Canvas(chart, 400, 400).GetTexts(), labels);
    }
}

TEST(XYDiagramm, DrawsLinesDotsFillsAndLabelsWhereTheyBelong) {
    // Ten pixels for a unit, and 0 at (50, 120).
    CXYDiagramm chart;
    chart.AddPunkttabelle(Series({{0, 1}, {1, 3}, {2, 7}}));
    CPunkttabelle& series = chart.Punkttabellen[0];
    const auto paint = [&] { return Canvas(chart, 180, 150); };
    EXPECT_EQ(GetCurve(paint()), (Points{{50, 110}, {60, 90}, {70, 50}}));

    // The offset moves the fill alone, the average the curve alone.
    series.Versatz = 1, chart.MittelwertFenster = 2;
    EXPECT_EQ(GetCurve(paint()), (Points{{50, 110}, {60, 90}, {70, 70}}));
    series.Fuellen = true, series.Verbinden = false;
    EXPECT_EQ(paint().Fills.at(1), (Points{{60, 120}, {60, 100}, {70, 60}, {70, 120}}));
    EXPECT_EQ(GetCurve(paint()).size(), 9u) << "the series' pen goes round both fills";

    series.Fuellen = false, chart.Verschiebung = {5, -10}, chart.Zoom = 2;
    EXPECT_EQ(paint().Dots, (Points{{110, 200}, {130, 160}, {150, 120}}));
    EXPECT_EQ(GetCurve(paint()), Points());

    series = Series({{1, 3}}, "A"), chart.PunktBeschriftung = true;
    const Canvas single = paint();
    EXPECT_EQ(single.Dots, (Points{{130, 160}}));
    EXPECT_EQ(single.Find("A")->Box.left, 132);
}

TEST(XYDiagramm, HasATitleBlockWithTheLegendBelow) {
    CXYDiagramm chart;
    chart.Titel = "^A;+10;B;;C";
    chart.AddPunkttabelle(Series({}, "empty"));
    const Canvas canvas(chart, 400, 300);
    EXPECT_EQ(canvas.GetTexts(), "X|Y|A|B|empty|");
    EXPECT_TRUE(canvas.Find("A")->Bold && !canvas.Find("B")->Bold);
    EXPECT_EQ(canvas.Find("A")->Box.right, 392);
    EXPECT_EQ(canvas.Find("B")->Box.top, 18 + 17 + 10);
    EXPECT_EQ(canvas.Find("empty")->Box.top, 45 + 17 + 15);
}

TEST(XYDiagramm, TheLastSeriesKeepTheirNamesInALegendThatHasNoRoomForAll) {
    CXYDiagramm chart;
    for (char name = 'a'; name <= 'z'; ++name) chart.AddPunkttabelle(Series({}, CString(1, name).c_str()));
    const CString texts = Canvas(chart, 300, 200).GetTexts();
    EXPECT_NE(texts.Find("|a|"), -1) << texts;
    EXPECT_NE(texts.Find("|y|z|and "), -1) << texts;
}

TEST(XYDiagramm, SeriesShareAnAxisOfTheirOwnByRange) {
    CXYDiagramm chart;
    for (const char* name : {"a", "b", "c", "d"}) chart.AddPunkttabelle(Series({{0.2, 0.1}, {0.9, 0.25}}, name));
    for (auto& series : chart.Punkttabellen) series.Maximum = 30;
    chart.Punkttabellen[2].Minimum = -10;
    chart.Punkttabellen[3].Maximum = 7, chart.Punkttabellen[3].OhneAchse = true;
    chart.AutoScale();
    chart.XSchritt = 0, chart.XTitel = chart.YTitel = {};
    chart.CursorAktiv = true, chart.CursorX = 300;
    EXPECT_EQ(Canvas(chart, 400, 300).GetTexts().Right(28), "a:0,25|b:0,25|c:0,25|d:0,25|");
    chart.EigeneAchsen = true;
    EXPECT_EQ(Canvas(chart, 400, 300).GetTexts(), "b|0|10|20|a|-10|0|10|20|c|a:7,50|b:7,50|c:0,00|d:1,75|");

    chart.Punkttabellen[2].Minimum = -1200000;
    const Canvas wide(chart, 400, 300);
    EXPECT_GT(wide.Find("-1200000")->Box.left, chart.XToPixel(0));
}

TEST(XYDiagramm, SurvivesRangesAndValuesWithoutSense) {
    CXYDiagramm chart;
    chart.XMin = chart.XMax = 5, chart.YMin = chart.YMax = 2;
    chart.AddPunkttabelle(Series({{5, 2}, {6, 3}, {1e300, -1e300}}));
    const Points curve = GetCurve(Canvas(chart, 180, 150));
    EXPECT_EQ(curve, (Points{{50, 120}, {150, 20}, {1000000, 1000000}}));

    chart.Punkttabellen[0].AddPunkt(INFINITY, NAN);
    chart.AutoScale();
    chart.YSchritt = 1e-9, chart.Gitter = true;
    EXPECT_LT(Canvas(chart, 0, 0).Lines.size(), 100000u);
}

TEST(ChartLook, GivesFaintColoursAShadeThatCanBeSeen) {
    const ChartLook light, dark = {.Dark = true, .Ink = RGB(226, 230, 236)};
    for (const int index : {1, 2, 7})
        EXPECT_GE(1.05 / (GetLuminance(light.GetShade(GetChartColor(index))) + 0.05), 3) << index;
    for (const int index : {0, 9})
        EXPECT_GE((GetLuminance(dark.GetShade(GetChartColor(index))) + 0.05) / (GetLuminance(RGB(33, 36, 42)) + 0.05),
                  3)
            << index;
}
