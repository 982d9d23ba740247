#include <QTest>

#include "Beispielprojekt.h"
#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "charts/Diagramm_Window.h"
#include "controls/Look.h"
#include "panes/DockPanes.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "util/Jobs.h"
#include "util/Numbers.h"
#include "util/Options.h"

namespace {

class ChartPane : public testing::Test {
protected:
    ChartPane() {
        m_frame.show();
        m_frame.SendCommand(Cmd::ShowXT_Diagramm);
        Wait();
    }
    ~ChartPane() override { g_Options.ResetToDefaults(); }

    void Wait() { LetTimePass(m_clock); }
    // Each series with its last value.
    CString GetShown() const {
        CString shown;
        for (const CPunkttabelle& series : m_window.GetChart().Punkttabellen)
            shown += series.Beschriftung + "=" + DoubleStr({}, 0, series.GetYAt(series.GetCount() - 1)) + "|";
        return shown;
    }
    void MoveTo(int x, int y) {
        QMouseEvent move(QEvent::MouseMove, QPointF(x, y), QPointF(), Qt::NoButton, {}, {});
        QApplication::sendEvent(&m_window, &move);
        m_window.repaint();
    }

    ManualClock m_clock{COleDateTime(2025, 3, 10, 12, 0, 0)};
    OwnSettings m_settings;
    ScriptedUser m_user;
    Beispielprojekt m_books;
    CMainFrame m_frame;
    ProjectWindow& m_project = m_frame.AddProject(std::move(m_books.Owned));
    DiagrammWindow& m_window = dynamic_cast<DiagrammWindow&>(*m_frame.GetPane(Pane::XT_Diagramm).findChild<QWidget*>());
};

}  // namespace

TEST_F(ChartPane, FollowsTheSelectionTheCommandsAndTheBooks) {
    CKonto& rent = m_books.Konto("4210");
    m_books.Konto("1210").OnSelected();
    EXPECT_EQ(GetShown(), "Summe 1210 Sparkonto=100|");

    // The option keeps the chart from following the selection, and from nothing else.
    g_Options.Informationsfenster_automatisch_aktualisieren = false;
    m_books.Konto("1200").OnSelected();
    m_books.Book({2024, 4, 1}, "30", "1210", "1200");
    Books::Change(rent, [&] { rent.In_Grafik_anzeigen = rent.negativ = true; });
    Wait();
    EXPECT_EQ(GetShown(), "Summe 4210 Miete=-350|Summe 1210 Sparkonto=130|");

    m_frame.SendCommand(Cmd::RemoveAllFromChart);
    EXPECT_EQ(GetShown(), "Summe 1210 Sparkonto=130|");
    m_frame.SendCommand(Cmd::ChartMonthBalance);
    EXPECT_EQ(GetShown(), "1210 Sparkonto=30|Summe 1210 Sparkonto=130|");
    m_frame.SendCommand(Cmd::ChartTotalBalance);
    EXPECT_EQ(GetShown(), "1210 Sparkonto=30|");

    m_frame.ShowPane(Pane::XT_Diagramm, false);
    m_books.SetDatumsbereich({2024, 1, 1}, {2024, 3, 31});
    Wait();
    EXPECT_EQ(GetShown(), "1210 Sparkonto=30|");
    m_frame.ShowPane(Pane::XT_Diagramm);
    QApplication::processEvents();
    EXPECT_EQ(GetShown(), "1210 Sparkonto=100|");

    m_frame.AddProject(std::make_unique<CTreeDocument>());
    EXPECT_EQ(GetShown(), "");
}

TEST_F(ChartPane, TheReadOutGoesWithThePointerWhateverGoesBelowIt) {
    const CXYDiagramm& chart = m_window.GetChart();
    m_books.Konto("9100").In_Grafik_anzeigen = true;
    m_books.Konto("8110").OnSelected();
    m_window.repaint();
    MoveTo(200, 40);
    EXPECT_TRUE(chart.CursorAktiv && chart.CursorX == 200 && m_window.cursor() == Qt::BlankCursor);
    MoveTo(5, 40);
    EXPECT_FALSE(chart.CursorAktiv || m_window.cursor() == Qt::BlankCursor);
    MoveTo(200, 40);
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(&m_window, &leave);
    EXPECT_FALSE(chart.CursorAktiv);

    for (const auto& [account, left] : {std::pair{"8110", "Summe 9100 Durchlaufend=0|"}, {"9100", ""}}) {
        DeleteEntry(m_books.Konto(account));
        MoveTo(210, 40);
        Wait();
        EXPECT_EQ(GetShown(), left);
    }
    EXPECT_FALSE(m_window.cursor() == Qt::BlankCursor);

    m_books.Konto("1200").OnSelected();
    MoveTo(220, 40);
    m_books.Document.SetModifiedFlag(false);
    ASSERT_TRUE(m_frame.CloseProject(m_project));
    MoveTo(230, 40);
    EXPECT_EQ(GetShown(), "");
}

TEST_F(ChartPane, FollowsTheLook) {
    m_books.Konto("1200").OnSelected();
    for (const auto& [look, blue] : {std::pair{Look::Dark, qRgb(64, 96, 255)}, {Look::Light, qRgb(0, 0, 255)}}) {
        ApplyLook(look);
        QApplication::processEvents();
        EXPECT_EQ(m_window.GetChart().Look.Dark, look == Look::Dark);
        const QImage picture = m_window.grab().toImage();
        const auto& chart = m_window.GetChart();
        EXPECT_EQ(picture.pixelColor(1, 1), GetColors().Row);
        EXPECT_EQ(picture.pixel(chart.XToPixel(2024), chart.YToPixel(1240)), blue);
    }
}
