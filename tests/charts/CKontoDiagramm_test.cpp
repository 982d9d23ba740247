#include "charts/CKontoDiagramm.h"

#include "Beispielprojekt.h"
#include "charts/Canvas.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

class KontoDiagramm : public testing::Test {
protected:
    ~KontoDiagramm() override { g_Options.ResetToDefaults(); }

    // For each series its name, and its points as "month of 2024=amount".
    std::vector<CString> Fill(const CString& selected) {
        m_books.Projekt.UpdateFilter();
        m_chart.Fill(&m_books.Document, m_books.GetKonto(selected));
        std::vector<CString> all;
        for (const CPunkttabelle& series : m_chart.Punkttabellen) {
            EXPECT_EQ(series.Farbe, GetChartColor(static_cast<int>(all.size())));
            all.push_back(series.Beschriftung);
            for (const auto [x, y] : series.Punkte)
                all.back() += " " + DoubleStr({}, 0, (x - 2024) * 12 + 1) + "=" + DoubleStr({}, 0, y);
        }
        return all;
    }

    Beispielprojekt m_books;
    CKontoDiagramm m_chart;
};

using Lines = std::vector<CString>;

}  // namespace

TEST_F(KontoDiagramm, ShowsTheMarkedAccountsAndThenTheSelectedOne) {
    m_books.Book({2024, 5, 31, 14, 0, 0}, "7", "8010", "1200");
    m_books.SetDatumsbereich({2024, 1, 16}, {2024, 6, 30});
    // The sum starts at 0, and a month without bookings has no point; one whose bookings cancel out has.
    EXPECT_EQ(Fill("1000"), Lines{"Summe 1000 Geld 1=60 2=-409 3=-409 5=-416"});
    EXPECT_DOUBLE_EQ(m_chart.XMin, 2023 + 11 / 12.0);
    EXPECT_DOUBLE_EQ(m_chart.XMax, 2024.5);
    EXPECT_DOUBLE_EQ(m_chart.YMax, 60 + 47.6);

    g_Options.Monatssaldo = true;
    m_books.Konto("Ertrag").In_Grafik_anzeigen = m_books.Konto("Ertrag").negativ = true;
    m_books.Konto("8110").In_Grafik_anzeigen = true;
    EXPECT_EQ(Fill("4210"), (Lines{"Ertrag 1=60 5=-7", "Summe Ertrag 1=60 5=53", "8110 Eintritt", "Summe 8110 Eintritt",
                                   "4210 Miete 2=350", "Summe 4210 Miete 2=350"}));
    g_Options.Gesamtsaldo = false;
    EXPECT_EQ(Fill("Ertrag"), (Lines{"Ertrag 1=60 5=-7", "8110 Eintritt"}));

    m_books.SetDatumsbereich({2024, 2, 29}, {9999, 12, 31});
    EXPECT_EQ(Fill("Ertrag").front(), "Ertrag 5=-7");
    EXPECT_DOUBLE_EQ(m_chart.XMax, 10000);
}

TEST_F(KontoDiagramm, NamesMonthsAndYearsBelowThePlotAndReadsOutTheNearestPoint) {
    m_books.SetDatumsbereich({2023, 11, 1}, {2024, 3, 31});
    Fill("9000");
    const Canvas canvas(m_chart, 600, 180);
    EXPECT_EQ(canvas.GetTexts(),
              "Nov|2023|Dec|Jan|2024|Feb|Mar|-1.200|-1.000|-800|-600|-400|-200|0|Summe 9000 Eröffnung|");
    EXPECT_GT(canvas.Find("Nov")->Box.top, m_chart.YToPixel(-1200));

    Fill("1200");
    EXPECT_EQ(Canvas(m_chart, 600, 61).GetTexts(), "Drag the upper edge of this pane up to see the chart.|");
    Canvas(m_chart, 600, 180);
    m_chart.CursorAktiv = true;
    const std::pair<int, const char*> cases[] = {{-30, "Jan 2024|Summe 1200 Bank:1.240,00|"},
                                                 {0, "Jan 2024|Summe 1200 Bank:1.240,00|"},
                                                 {80, "Feb 2024|Summe 1200 Bank:890,00|"}};
    for (const auto& [beside, ending] : cases) {
        m_chart.CursorX = m_chart.XToPixel(2024) + beside;
        EXPECT_TRUE(Canvas(m_chart, 600, 180).GetTexts().ends_with(ending)) << beside;
    }
    m_chart.CursorX = m_chart.XToPixel(2024.25);
    EXPECT_EQ(Canvas(m_chart, 600, 180).GetTexts().Find("Bank"), -1);

    // A series without a booking in that month names the month whose amount it shows.
    m_books.Konto("4210").In_Grafik_anzeigen = true;
    Fill("1200");
    Canvas(m_chart, 1200, 180);
    m_chart.CursorX = m_chart.XToPixel(2024);
    EXPECT_TRUE(Canvas(m_chart, 1200, 180)
                    .GetTexts()
                    .ends_with("|Jan 2024|Summe 4210 Miete (Feb 2024):350,00|Summe 1200 Bank:1.240,00|"));
}

TEST_F(KontoDiagramm, NoTextIsCutOffOrLiesOverAnother) {
    m_books.Book({2024, 2, 1}, "1750000", "4240", "1790");
    g_Options.Monatssaldo = true;
    for (const bool all : {false, true}) {
        ForEach<CKonto>(m_books.GetKonten(), [&](CKonto& account) { account.In_Grafik_anzeigen = all; });
        for (const COleDateTime& to : {COleDateTime(2024, 2, 28), {2025, 7, 1}, {2034, 1, 31}, {2400, 1, 1}}) {
            m_books.SetDatumsbereich({2024, 2, 1}, to);
            Fill("1790");
            for (const auto [width, height] : {CPoint{400, 120}, {700, 180}, {1500, 600}})
                for (const int cursor : {0, 100, width / 2, width / 2 + 1, width - 40}) {
                    SCOPED_TRACE(testing::Message() << all << " " << to.GetYear() << " " << width << " " << cursor);
                    m_chart.CursorAktiv = cursor > 0, m_chart.CursorX = cursor;
                    const Canvas canvas(m_chart, width, height);
                    canvas.ExpectAllReadable();
                    ASSERT_TRUE(canvas.Find("0"));
                    ASSERT_FALSE(HasFailure());
                }
        }
    }
}
