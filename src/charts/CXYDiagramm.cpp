#include "charts/CXYDiagramm.h"

#include <numeric>
#include <set>

#include "resources/strings/charts.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// Far outside every window, and safe to reckon with as an int.
int ToPixel(double pixel) { return std::isnan(pixel) ? 0 : static_cast<int>(std::clamp(pixel, -1e6, 1e6)); }

void Widen(double min, double& max) {
    if (max <= min) max = min + std::max(1.0, std::abs(min) / 1e6);
}

// Where the other axis crosses one with this range.
double GetCrossing(double min, double max) { return min < 0 && max > 0 ? 0 : min; }

CString Shorten(CString text, const FontMetrics& metrics, int room) {
    if (metrics.GetWidth(text) <= room) return text;
    while (!text.empty() && metrics.GetWidth(text + "…") > room) text.pop_back();
    return text + "…";
}

void DrawPolygon(CDC& dc, std::span<const CPoint> corners, COLORREF fill, const Pen& rim) {
    dc.FillPolygon(corners, fill);
    for (CPoint from = corners.back(); const CPoint to : corners) {
        dc.DrawLine(from.x, from.y, to.x, to.y, rim);
        from = to;
    }
}

}  // namespace

// Ranges and steps

void CXYDiagramm::Clear() {
    Punkttabellen.clear();
    MittelwertFenster = 1;
    PunktBeschriftung = false;
    Titel = XTitel = YTitel = {};
}

void CXYDiagramm::AutoScale() {
    XMin = BasisXMin, XMax = BasisXMax, YMin = BasisYMin, YMax = BasisYMax;
    for (const CPunkttabelle& series : Punkttabellen)
        for (const auto [x, y] : series.Punkte) {
            XMin = std::min(XMin, x), XMax = std::max(XMax, x);
            YMin = std::min(YMin, y), YMax = std::max(YMax, y);
        }
    Widen(XMin, XMax);
    Widen(YMin, YMax);
    const Steps x = GetSteps(XMin, XMax), y = GetSteps(YMin, YMax);
    XStart = x.Start, XSchritt = x.Schritt, XNachkommastellen = x.Nachkommastellen;
    YStart = y.Start, YSchritt = y.Schritt, YNachkommastellen = y.Nachkommastellen;
}

CXYDiagramm::Steps CXYDiagramm::GetSteps(double min, double max) {
    int power = -5;
    while ((max - min) / std::pow(10.0, power) > 20) ++power;
    const double step = std::pow(10.0, power);
    return {std::trunc(min / step) * step, step, std::max(-power, 0)};
}

int64_t CXYDiagramm::GetStride(double step, int room) {
    constexpr int64_t Most = 1'000'000'000;
    for (int64_t power = 1; power < Most; power *= 10)
        for (const int times : {1, 2, 5})
            if (step * static_cast<double>(times * power) >= room) return times * power;
    return Most;
}

std::vector<CXYDiagramm::Tick> CXYDiagramm::GetTicks(const Steps& steps, double max, double scale, int room) {
    std::vector<Tick> ticks;
    if (steps.Schritt <= 0) return ticks;
    // The maximum has no tick, even if rounding puts it a hair below.
    const double count = (max - steps.Start) / steps.Schritt - 1e-9;
    // Labels are counted from 0, so that 0 always has one.
    const double first = std::round(steps.Start / steps.Schritt);
    const auto stride = static_cast<double>(GetStride(steps.Schritt * scale, room));
    // More than any window has pixels for.
    constexpr int Most = 10000;
    for (int i = 0; i < count && i < Most; ++i) {
        const double value = steps.Start + i * steps.Schritt;
        const bool labelled = std::fmod(first + i, stride) == 0;
        ticks.push_back({value, labelled ? DoubleStr({}, steps.Nachkommastellen, value) : CString()});
    }
    return ticks;
}

int CXYDiagramm::GetWidest(CDC& dc, const std::vector<Tick>& ticks) {
    const FontMetrics& metrics = dc.GetMetrics(AxisFont);
    int widest = 0;
    for (const Tick& tick : ticks) widest = std::max(widest, metrics.GetWidth(tick.Label));
    return widest;
}

std::vector<CXYDiagramm::Tick> CXYDiagramm::GetXTicks(CDC& dc) const {
    const Steps steps = {XStart, XSchritt, XNachkommastellen};
    const int widest = GetWidest(dc, GetTicks(steps, XMax, 0, 0));
    return GetTicks(steps, XMax, XSkala * Zoom, widest + dc.GetMetrics(AxisFont).Height / 2);
}

std::vector<CXYDiagramm::Tick> CXYDiagramm::GetYTicks(CDC& dc) const {
    const int room = dc.GetMetrics(AxisFont).Height + 2;
    auto ticks = GetTicks({YStart, YSchritt, YNachkommastellen}, YMax, YSkala * Zoom, room);
    for (Tick& tick : ticks)
        if (!tick.Label.empty()) tick.Label = DoubleStrGrouped({}, YNachkommastellen, tick.Value);
    return ticks;
}

bool CXYDiagramm::HasScale(CDC& dc) const {
    return std::ranges::count_if(GetYTicks(dc), [](const Tick& tick) { return !tick.Label.empty(); }) > 1;
}

std::vector<CXYDiagramm::Tick> CXYDiagramm::GetEigeneTicks(CDC& dc, const CPunkttabelle& series) const {
    const double min = series.Minimum;
    double max = series.Maximum;
    Widen(min, max);
    auto ticks = GetTicks(GetSteps(min, max), max, YSkala * Zoom / (max - min), dc.GetMetrics(AxisFont).Height + 2);
    for (Tick& tick : ticks) tick.Value = (tick.Value - min) / (max - min);
    return ticks;
}

// Pixels

void CXYDiagramm::Arrange(CDC& dc, const CRect& rect) {
    m_rect = rect;
    Widen(XMin, XMax);
    Widen(YMin, YMax);
    Linieneinheit = std::max(dc.GetMetrics(DefaultFont).Height / 16, 1);
    YSkala = std::max(rect.Height() - RandOben - RandUnten, 1) / (YMax - YMin);
    YNullpunkt = rect.bottom - RandUnten + RandOben;

    const auto first = std::ranges::find(Punkttabellen, false, &CPunkttabelle::OhneAchse);
    const int widest = !EigeneAchsen                  ? GetWidest(dc, GetYTicks(dc))
                       : first != Punkttabellen.end() ? GetWidest(dc, GetEigeneTicks(dc, *first))
                                                      : 0;
    m_left = rect.left + std::max(RandLinks, widest + dc.GetMetrics(AxisFont).Height);
    XSkala = std::max(rect.right - m_left - RandRechts, 1) / (XMax - XMin);
}

int CXYDiagramm::XToPixel(double x) const { return ToPixel((Verschiebung.x + m_left + XSkala * (x - XMin)) * Zoom); }

int CXYDiagramm::YToPixel(double y) const {
    return ToPixel((Verschiebung.y + YNullpunkt - YSkala * (y - YMin)) * Zoom);
}

bool CXYDiagramm::IsInZeichenflaeche(CPoint point) const {
    return point.x >= m_left && point.x < m_rect.right - RandRechts && point.y >= m_rect.top + RandOben &&
           point.y < m_rect.bottom - RandUnten;
}

// Painting

void CXYDiagramm::Paint(CDC& dc, const CRect& rect) {
    Arrange(dc, rect);
    if (!BeforePaint(dc, rect)) {
        // Without a plot there is nothing to point into.
        m_rect = {};
        return;
    }
    if (Gitter) {
        DrawGitterVertikal(dc);
        DrawGitterHorizontal(dc);
    }
    for (const CPunkttabelle& series : Punkttabellen) DrawPunkttabelle(dc, series);
    DrawXAchse(dc);
    EigeneAchsen ? DrawEigeneAchsen(dc) : DrawYAchse(dc);
    // Title and legend come last, so that no axis strikes their texts through.
    const int y = DrawTitel(dc);
    CursorAktiv ? DrawCursor(dc) : DrawLegende(dc, y);
}

void CXYDiagramm::DrawText(CDC& dc, CPoint top, Align align, const CString& text, const Font& font) const {
    if (text.empty()) return;
    const int width = dc.GetMetrics(font).GetWidth(text);
    dc.TextOut(top.x - (align == Right ? width : align == Centre ? width / 2 : 0), top.y, text, font, Look.Ink);
}

void CXYDiagramm::DrawGridLine(CDC& dc, CPoint from, CPoint to, bool labelled) const {
    dc.DrawLine(from.x, from.y, to.x, to.y, {labelled ? RGB(128, 128, 128) : Look.Faint, 1, true});
}

void CXYDiagramm::DrawGitterVertikal(CDC& dc) {
    for (const auto& [x, label] : GetXTicks(dc))
        DrawGridLine(dc, {XToPixel(x), YToPixel(YMin)}, {XToPixel(x), YToPixel(YMax)}, !label.empty());
}

void CXYDiagramm::DrawGitterHorizontal(CDC& dc) const {
    for (const auto& [y, label] : GetYTicks(dc))
        DrawGridLine(dc, {XToPixel(XMin), YToPixel(y)}, {XToPixel(XMax), YToPixel(y)}, !label.empty());
}

Pen CXYDiagramm::GetPen(const CPunkttabelle& series) const {
    return {Look.GetShade(series.Farbe), Linieneinheit * series.Linienbreite};
}

void CXYDiagramm::DrawPunkttabelle(CDC& dc, const CPunkttabelle& series) const {
    const Pen pen = GetPen(series);
    CPoint last;
    for (int i = 0; i < series.GetCount(); ++i) {
        const CPoint point = {XToPixel(series.GetXAt(i)),
                              YToPixel(series.GleitenderMittelwert(i, MittelwertFenster) + series.Versatz)};
        if (series.Fuellen && i > 0) {
            const CPoint corners[] = {{last.x, YToPixel(0)},
                                      {last.x, YToPixel(series.GetYAt(i - 1))},
                                      {point.x, YToPixel(series.GetYAt(i))},
                                      {point.x, YToPixel(0)}};
            DrawPolygon(dc, corners, pen.Color, pen);
        }
        if (!series.Verbinden || series.GetCount() == 1)
            dc.FillCircle(point, 2 + (pen.Width + 1) / 2, pen.Color);
        else if (i > 0)
            // Line by line, which takes a tenth of the time of one wide line through all points.
            dc.DrawLine(last.x, last.y, point.x, point.y, pen);
        if (PunktBeschriftung) DrawText(dc, {point.x + 2, point.y + 2}, Left, series.Beschriftung, DefaultFont);
        last = point;
    }
}

int CXYDiagramm::DrawTitel(CDC& dc) const {
    int y = m_rect.top + RandOben + 8;
    for (int i = 0;; ++i) {
        const CString line = GetField(Titel, ';', i);
        if (line.empty()) return y;
        if (line[0] == '+') {
            y = ToPixel(static_cast<double>(y) + StrToInt(line.substr(1)));
            continue;
        }
        const bool bold = line[0] == '^';
        // The lines of these fonts are 16 and 14 units high.
        const Font font = {(bold ? 14 : 12) * Linieneinheit, bold};
        DrawText(dc, {m_rect.right - 8, y}, Right, line.substr(bold ? 1 : 0), font);
        y += dc.GetMetrics(font).Height + 2;
    }
}

// Axes

int CXYDiagramm::DrawXLinie(CDC& dc) const {
    const int y = YToPixel(GetCrossing(YMin, YMax)), end = XToPixel(XMax), q = dc.GetMetrics(DefaultFont).Height / 4;
    dc.DrawLine(XToPixel(XMin), y, end, y, GetAxisPen());
    for (const int side : {q, -q}) dc.DrawLine(end, y, end - q, y + side, GetAxisPen());
    return y;
}

void CXYDiagramm::DrawXAchse(CDC& dc) {
    const int y = DrawXLinie(dc), h = dc.GetMetrics(DefaultFont).Height;
    for (const auto& [value, label] : GetXTicks(dc)) {
        const int x = XToPixel(value);
        dc.DrawLine(x, y - h / 4, x, y + h / 4, GetAxisPen());
        DrawText(dc, {x, y + h / 2}, Centre, label);
    }
    DrawText(dc, {XToPixel(XMax), y + h}, Right, XTitel);
}

void CXYDiagramm::DrawYLinie(CDC& dc, int x, int bottom, int top, const std::vector<Tick>& ticks) const {
    const int h = dc.GetMetrics(AxisFont).Height, q = h / 4;
    dc.DrawLine(x, bottom, x, top, GetAxisPen());
    for (const int side : {q, -q}) dc.DrawLine(x, top, x + side, top + q, GetAxisPen());
    for (const auto& [value, label] : ticks) {
        const int y = YToPixel(value);
        if (y < top) continue;
        const int length = label.empty() ? q / 2 : q;
        // The ticks keep clear of the arrow.
        if (y > top + 2 * q) dc.DrawLine(x - length, y, x + length, y, GetAxisPen());
        DrawText(dc, {x - h / 2, y - h / 2}, Right, label);
    }
}

void CXYDiagramm::DrawYAchse(CDC& dc) const {
    const int x = XToPixel(GetCrossing(XMin, XMax));
    DrawYLinie(dc, x, YToPixel(YMin), YToPixel(YMax), GetYTicks(dc));
    DrawText(dc, {x + dc.GetMetrics(AxisFont).GetWidth("0") / 2, YToPixel(YMax)}, Left, YTitel);
}

void CXYDiagramm::DrawEigeneAchsen(CDC& dc) const {
    const int h = dc.GetMetrics(AxisFont).Height, w = dc.GetMetrics(AxisFont).GetWidth("0");
    const int left = XToPixel(GetCrossing(XMin, XMax)), count = static_cast<int>(Punkttabellen.size());
    int x = left;
    bool isFirst = true;
    for (int i = 0; i < count; ++i) {
        const CPunkttabelle& series = Punkttabellen[i];
        const auto hasSameRange = [&](const CPunkttabelle& other) {
            return other.Minimum == series.Minimum && other.Maximum == series.Maximum;
        };
        if (series.OhneAchse || std::any_of(Punkttabellen.begin(), Punkttabellen.begin() + i, hasSameRange)) continue;
        for (int j = i + 1; j < count; ++j)
            if (hasSameRange(Punkttabellen[j]))
                DrawText(dc, {left + w, YToPixel(1) + (j - i) * h}, Left, Punkttabellen[j].Beschriftung);
        // Each axis ends lower than the one before, to leave room for the captions.
        const int top = YToPixel(1) + i * h * 6 / 5;
        const auto ticks = GetEigeneTicks(dc, series);
        // The labels of this axis stay clear of the axis before.
        if (!std::exchange(isFirst, false)) x += std::max(60, GetWidest(dc, ticks) + h);
        DrawYLinie(dc, x, YToPixel(0), top, ticks);
        DrawText(dc, {x + w / 2, top}, Left, series.Beschriftung);
    }
}

// Legend and read-out

static constexpr int KeyPadding = 4, ColumnGap = 18;

struct CXYDiagramm::Key {
    struct Row {
        const CPunkttabelle* Series;
        CString Name, Value;  // where room is short, the name is shortened
    };
    std::vector<Row> Rows;
    int X, Y;       // where the samples begin, and the top of the first row
    int Direction;  // 1: sample and text go to the right from there; -1: to the left
    int Sample, TextAt, RowHeight;
    // The width for all columns, each with its gap.
    int Room;
    int Columns = 1;

    int GetWidth(const FontMetrics& metrics, const Row& row) const {
        return TextAt + metrics.GetWidth(row.Name + row.Value) + ColumnGap;
    }
    // In a low window the rows move up, then form columns; those that have no room even so are counted.
    void FitBetween(int top, int bottom) {
        constexpr int NarrowestColumn = 160;
        const int count = static_cast<int>(Rows.size());
        Y = std::max(std::min(Y, bottom - count * RowHeight), std::min(Y, top));
        const int mostRows = std::max((bottom - Y) / RowHeight, 1);
        Columns = std::min((count + mostRows - 1) / mostRows, std::max(Room / NarrowestColumn, 1));
        if (const int most = Columns * mostRows; count > most) {
            // The last two keep their names: they were added for what is being looked at.
            const int leftOut = count - most + 1;
            const auto kept = Rows.end() - std::min(most - 1, 2);
            Rows.erase(kept - leftOut, kept);
            Rows.push_back({nullptr, FormatStr(LoadStr(Str::ChartMoreSeries), IntStr(leftOut)), {}});
        }
    }
};

void CXYDiagramm::DrawKey(CDC& dc, Key key) const {
    if (key.Rows.empty()) return;
    const FontMetrics& metrics = dc.GetMetrics(LegendFont);
    const int count = static_cast<int>(key.Rows.size()), rows = (count + key.Columns - 1) / key.Columns;
    std::vector<int> widths(key.Columns);
    const auto measure = [&] {
        std::ranges::fill(widths, 0);
        for (int i = 0; i < count; ++i)
            widths[i / rows] = std::max(widths[i / rows], key.GetWidth(metrics, key.Rows[i]));
        return std::reduce(widths.begin(), widths.end());
    };
    if (measure() > key.Room)
        for (auto& [series, name, value] : key.Rows)
            name = Shorten(name, metrics, key.Room / key.Columns - key.GetWidth(metrics, {series, {}, value}));
    const int width = measure() - ColumnGap, left = key.Direction > 0 ? key.X : key.X - width;

    const int above = key.Y - KeyPadding / 2;
    const int below = key.Y + (rows - 1) * key.RowHeight + metrics.Height + KeyPadding / 2;
    const int from = left - KeyPadding, to = left + width + KeyPadding;
    const CPoint corners[] = {{from, above}, {to, above}, {to, below}, {from, below}};
    if (below > YToPixel(YMax)) DrawPolygon(dc, corners, Look.Backing, {Look.Faint, 1});

    // The columns are read from the left, whichever way they face.
    for (int i = 0; i < count; ++i) {
        const Key::Row& row = key.Rows[i];
        const int column = i / rows, y = key.Y + i % rows * key.RowHeight, middle = y + metrics.Height / 2;
        const int x = std::reduce(widths.begin(), widths.begin() + column, left) +
                      (key.Direction > 0 ? 0 : widths[column] - ColumnGap);
        if (row.Series) dc.DrawLine(x, middle, x + key.Direction * key.Sample, middle, GetPen(*row.Series));
        DrawText(dc, {x + key.Direction * key.TextAt, y}, key.Direction > 0 ? Left : Right, row.Name + row.Value,
                 LegendFont);
    }
}

void CXYDiagramm::DrawLegende(CDC& dc, int y) const {
    const int h = dc.GetMetrics(DefaultFont).Height, x = m_rect.right - h - 2;
    Key key = {{}, x, LegendeOben ? m_rect.top + KeyPadding : y + h, -1, h - 4, h + 2, h + h / 8, x - m_left};
    int inOneRow = 0;
    for (const CPunkttabelle& series : Punkttabellen) {
        if (series.Beschriftung.empty()) continue;
        key.Rows.push_back({&series, series.Beschriftung, {}});
        inOneRow += key.GetWidth(dc.GetMetrics(LegendFont), key.Rows.back());
    }
    if (LegendeOben && inOneRow <= key.Room) {
        key.Columns = static_cast<int>(key.Rows.size());
    } else {
        // Some of the plot stays free.
        key.Room = key.Room * 2 / 3;
        key.FitBetween(m_rect.top + RandOben, YNullpunkt - KeyPadding);
    }
    DrawKey(dc, std::move(key));
}

void CXYDiagramm::DrawCursor(CDC& dc) const {
    const int top = m_rect.top + RandOben + 10, bottom = m_rect.bottom - RandUnten;
    constexpr int Dash = 5, Gap = 4;
    for (int y = top; y < bottom; y += Dash + Gap)
        dc.DrawLine(CursorX, y, CursorX, std::min(y + Dash, bottom), {Look.Ink, 1});

    // The read-out stands on the side that has more room: the labels of the vertical axis take some on the left.
    const int direction = CursorX - m_left > m_rect.right - CursorX ? -1 : 1;
    const int x = CursorX + 6 * direction, room = direction > 0 ? m_rect.right - x : x - m_left;
    Key key = {{}, x, top, direction, 10, 14, dc.GetMetrics(DefaultFont).Height + 2, room};
    std::set<double> places;
    for (const CPunkttabelle& series : Punkttabellen)
        for (const CPunkt& point : series.Punkte)
            if (!series.Beschriftung.empty()) places.insert(point.x);
    const auto getDistance = [&](double x) { return std::abs(XToPixel(x) - CursorX); };
    const auto found = std::ranges::min_element(places, {}, getDistance);
    std::optional<double> nearest;
    if (found != places.end()) nearest = *found;
    // Behind the last point, its values are shown for half a step more.
    if (found != places.end() && found != places.begin() && std::next(found) == places.end() &&
        CursorX - XToPixel(*found) > (XToPixel(*found) - XToPixel(*std::prev(found))) / 2)
        nearest.reset();
    const CString place = nearest ? GetXText(*nearest) : CString();
    for (const CPunkttabelle& series : Punkttabellen) {
        const auto point = std::ranges::find_if(series.Punkte, [&](CPunkt p) { return nearest && p.x >= *nearest; });
        if (series.Beschriftung.empty() || point == series.Punkte.end()) continue;
        const double value =
            EigeneAchsen ? series.Minimum + (point->y - series.Versatz) * (series.Maximum - series.Minimum) : point->y;
        // A series without a point there shows its next one.
        const CString own = GetXText(point->x), elsewhere = own == place ? CString() : " (" + own + ")";
        key.Rows.push_back({&series, series.Beschriftung, elsewhere + ":" + BetragStr(value)});
    }
    key.FitBetween(m_rect.top + RandOben, YNullpunkt - KeyPadding - (place.empty() ? 0 : key.RowHeight));
    if (!place.empty()) key.Rows.insert(key.Rows.begin(), {nullptr, place, {}});
    DrawKey(dc, std::move(key));
}
