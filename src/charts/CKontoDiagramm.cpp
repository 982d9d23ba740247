#include "charts/CKontoDiagramm.h"

#include "accounts/COrdner_Konten.h"
#include "accounts/Monate.h"
#include "project/CProjekt.h"
#include "resources/strings/charts.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

int CountMonths(const COleDateTime& date) { return date.GetYear() * 12 + date.GetMonth() - 1; }
double ToX(int month) { return month / 12.0; }

CString GetMonthName(int month) { return GetField(LoadStr(Str::ChartMonths), ';', month % 12); }

}  // namespace

CKontoDiagramm::CKontoDiagramm() {
    Gitter = LegendeOben = true;
    RandUnten = 50;
    Fill(nullptr, nullptr);
}

void CKontoDiagramm::Fill(CTreeDocument* document, const CKonto* selected) {
    std::vector<const CKonto*> accounts;
    if (CProjekt* project = document ? document->GetRootEntry().As<CProjekt>() : nullptr)
        for (COrdner_Konten& folder : project->Ordner_Konten)
            ForEach<CKonto>(folder, [&](CKonto& account) {
                if (account.In_Grafik_anzeigen) accounts.push_back(&account);
            });
    if (selected && std::ranges::find(accounts, selected) == accounts.end()) accounts.push_back(selected);

    Clear();
    // The bounds are found once for all accounts: a date range may well reach to the year 9999.
    const auto bounds = accounts.empty() ? std::vector<COleDateTime>() : GetMonatsgrenzen(*document);
    m_firstMonth = bounds.empty() ? 0 : CountMonths(bounds.front());
    m_lastMonth = m_firstMonth + std::max(static_cast<int>(bounds.size()) - 2, -1);
    for (const CKonto* account : accounts) AddKonto(*account, Hauptbuch::Get(*document).GetSummen(*account, bounds));
    AutoScale();
    YMax += (YMax - YMin) / 10;
    XMin = ToX(m_firstMonth - 1), XMax = ToX(m_lastMonth + 1);
    m_hint = accounts.empty()             ? LoadStr(Str::ChartNoAccount)
             : Punkttabellen.empty()      ? LoadStr(Str::ChartNoSeries)
             : m_lastMonth < m_firstMonth ? LoadStr(Str::ChartNoBookings)
                                          : CString();
}

void CKontoDiagramm::AddKonto(const CKonto& account, const std::vector<Hauptbuch::Summe>& months) {
    CPunkttabelle monthly, total;
    monthly.Beschriftung = account.ID.empty() ? account.Bezeichnung : account.ID + " " + account.Bezeichnung;
    total.Beschriftung = FormatStr(LoadStr(Str::ChartTotalOf), monthly.Beschriftung);
    int64_t sum = 0;
    for (int i = 0; i < std::ssize(months); ++i) {
        if (months[i] == Hauptbuch::Summe()) continue;
        const int64_t cents = account.negativ ? -months[i].GetSaldo() : months[i].GetSaldo();
        const double x = ToX(m_firstMonth + i);
        monthly.AddPunkt(x, FromCents(cents));
        total.AddPunkt(x, FromCents(sum += cents));
    }

    const auto add = [this](CPunkttabelle& series) {
        series.Farbe = GetChartColor(static_cast<int>(Punkttabellen.size()));
        AddPunkttabelle(std::move(series));
    };
    if (g_Options.Monatssaldo) add(monthly);
    if (g_Options.Gesamtsaldo) add(total);
}

bool CKontoDiagramm::BeforePaint(CDC& dc, const CRect& rect) {
    const CString hint = m_hint.empty() && !HasScale(dc) ? LoadStr(Str::ChartNoRoom) : m_hint;
    if (hint.empty()) return true;
    const FontMetrics& metrics = dc.GetMetrics(DefaultFont);
    dc.TextOut(rect.left + std::max(rect.Width() - metrics.GetWidth(hint), 0) / 2,
               rect.top + (rect.Height() - metrics.Height) / 2, hint, DefaultFont, Look.FadedInk);
    return false;
}

CString CKontoDiagramm::GetXText(double x) const {
    const int month = static_cast<int>(std::lround(x * 12));
    return GetMonthName(month) + " " + IntStr(month / 12);
}

CKontoDiagramm::Strides CKontoDiagramm::GetStrides(CDC& dc) const {
    const FontMetrics& metrics = dc.GetMetrics(AxisFont);
    const double month = XSkala * Zoom / 12;
    int widest = metrics.GetWidth("0000");
    for (int i = 0; i < 12; ++i) widest = std::max(widest, metrics.GetWidth(GetMonthName(i)));
    // Only parts and multiples of a year, so that the labels are the same in every year.
    const auto strideFor = [&](int room) -> int64_t {
        for (const int months : {1, 2, 3, 6})
            if (months * month >= room) return months;
        return 12 * GetStride(12 * month, room);
    };
    const int64_t label = strideFor(widest + metrics.Height / 2), tick = strideFor(6);
    return {label, label % tick == 0 ? tick : label};
}

void CKontoDiagramm::DrawGitterVertikal(CDC& dc) {
    const int64_t stride = GetStrides(dc).Label;
    for (int month = m_firstMonth; month <= m_lastMonth; ++month) {
        if (month % stride) continue;
        // The years stand out.
        const int x = XToPixel(ToX(month));
        DrawGridLine(dc, {x, YToPixel(YMin)}, {x, YToPixel(YMax)}, month % 12 == 0);
    }
}

void CKontoDiagramm::DrawXAchse(CDC& dc) {
    const FontMetrics& metrics = dc.GetMetrics(AxisFont);
    const int axis = DrawXLinie(dc), q = metrics.Height / 4;
    // The labels stand below the plot, wherever the axis lies: there no curve runs through them.
    const int monthRow = YToPixel(YMin) + q + 2, yearRow = monthRow + metrics.Height;
    const Strides strides = GetStrides(dc);
    bool isFirst = true;
    for (int month = m_firstMonth; month <= m_lastMonth; ++month) {
        if (month % strides.Tick) continue;
        const bool labelled = month % strides.Label == 0;
        const int x = XToPixel(ToX(month)), length = labelled ? q : q / 2;
        dc.DrawLine(x, axis - length, x, axis + length, GetAxisPen());
        if (!labelled) continue;
        DrawText(dc, {x, monthRow}, Centre, GetMonthName(month));
        if (std::exchange(isFirst, false) || month % 12 == 0) DrawText(dc, {x, yearRow}, Centre, IntStr(month / 12));
    }
}
