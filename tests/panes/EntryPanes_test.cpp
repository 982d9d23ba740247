// The panes that follow the selection, in the real frame with the example on the last day of its year.
#include <QLabel>
#include <QScrollBar>
#include <QTest>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/InfoWindows.h"
#include "app/ProjectWindow.h"
#include "bookings/Books.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "panes/DockPanes.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "reports/CKontoauswertung.h"
#include "resources/dialogs/Buchung.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "tree/Session.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

constexpr int Bookings = Pane::Buchungen_auf_Konto, Accounts = Pane::von_Buchung_abhangige_Konten,
              Against = Pane::von_Konto_abhangige_Konten, Months = Pane::Monatsubersicht;

class EntryPanes : public testing::Test {
protected:
    EntryPanes() {
        m_frame.show();
        m_document = &OpenExample();
        ForEach<CBuchung>(m_document->GetRootEntry(), [&](CBuchung& booking) {
            if (booking.GetBetrag() == 833) m_sale = &booking;
        });
    }
    CTreeDocument& OpenExample() {
        EXPECT_TRUE(m_frame.OpenExample());
        return m_frame.GetActiveProject()->GetDocument();
    }
    CKonto& Konto(const CString& id) { return *m_document->FindByName<CKonto>(m_document->GetRootEntry(), id); }
    void Select(CTreeEntry& entry) { m_frame.GetActiveProject()->GetTree().SelectEntry(entry); }
    CTreeEntryListctrl& List(int pane) { return GetPaneList(pane); }
    CTreeEntryListctrl& Show(int pane) {
        m_frame.ShowPane(pane);
        QApplication::processEvents();
        return List(pane);
    }
    CString Line(int pane) { return FromQt(static_cast<QLabel*>(m_frame.GetPane(pane).GetHead())->text()); }
    CString Row(int pane, int row, int first = 0, int last = 4) {
        if (row >= std::ssize(List(pane).GetRows())) return {};
        CString text;
        for (int column = first; column <= last; ++column) text += List(pane).GetText(row, column) + "|";
        return text;
    }
    CString Sums() { return Row(Bookings, 1, 3, 6); }
    void Choose(int pane, int row) {
        List(pane).MarkRow(row);
        QTest::keyClick(&List(pane), Qt::Key_Return);
        QApplication::processEvents();
    }
    // Waits for the panes alone: the clock of the jobs stands still.
    static bool Soon(const std::function<bool()>& isDone) { return QTest::qWaitFor(isDone, 5000); }

    ManualClock m_clock{COleDateTime(2026, 12, 31, 12, 0, 0)};
    OwnSettings m_settings;
    ScopedValue<COptions> m_options{g_Options, COptions()};
    ScriptedUser m_user;
    CMainFrame m_frame;
    CTreeDocument* m_document = nullptr;
    CBuchung* m_sale = nullptr;
};

}  // namespace

TEST_F(EntryPanes, AreFilledWhenTheyComeIntoSight) {
    Select(Konto("1000"));
    EXPECT_TRUE(List(Bookings).GetRows().empty());
    EXPECT_EQ(Show(Bookings).GetRows().size(), 12u);
    EXPECT_EQ(Line(Bookings), "1000 Cash, up to 31.12.2026");
    EXPECT_EQ(Show(Months).GetRows().size(), 14u);
    EXPECT_EQ(Row(Months, 6), "May 2026|1.253,00|1.178,50|74,50|401,30|");
    EXPECT_EQ(Show(Against).GetRows().size(), 8u);
    EXPECT_EQ(Line(Against), "1000 Cash");

    Select(Konto("1200"));
    EXPECT_EQ(Sums(), "Summe|1.698,60|1.321,60|377,00|");
    Show(Bookings);
    EXPECT_TRUE(Line(Bookings).starts_with("1200"));
    auto& project = m_document->GetRoot<CProjekt>();
    Books::Change(project, [&] { project.Datumsbereich = true, project.max__Datum = {2026, 6, 30}; });
    EXPECT_TRUE(Soon([&] { return Line(Bookings).ends_with("up to 30.06.2026"); })) << "the end of the date range";
    OpenExample();
    for (int pane : {Bookings, Months, Against}) {
        EXPECT_TRUE(Show(pane).GetRows().empty());
        EXPECT_EQ(Line(pane), "");
    }
}

TEST_F(EntryPanes, FollowEveryChangeWhateverTheOptionSays) {
    Select(Konto("1000"));
    Select(*m_sale);
    g_Options.Informationsfenster_automatisch_aktualisieren = false;
    Show(Accounts);
    EXPECT_EQ(Row(Accounts, 0, 1), "1000 Cash|833,00||1.401,30|");
    EXPECT_EQ(Row(Accounts, 1, 3) + Row(Accounts, 2, 3), "700,00|-700,00|133,00|-133,00|");
    Books::Change(*m_sale, [&] { m_sale->Betrag_als_Zahl = 119; });
    EXPECT_TRUE(Soon([&] { return Row(Accounts, 0, 2) == "119,00||687,30|"; }));

    auto& list = Show(Bookings);
    EXPECT_EQ(Sums(), "Summe|984,60|1.321,60|-337,00|");
    g_Options.Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen = true;
    EXPECT_TRUE(Soon([&] { return list.GetRows().size() > 12; }));
    m_sale->Stornieren();
    EXPECT_TRUE(Soon([&] { return Sums() == "Summe|865,60|1.440,60|-575,00|"; }));
    Books::Change(*m_sale, [&] { Books::SetBetrag(*m_sale, "1/0"); });
    EXPECT_TRUE(Soon([&] { return Line(Bookings).Contains("1 booking is left out"); }));
    DeleteEntry(*m_sale);
    EXPECT_TRUE(Soon([&] { return Line(Bookings) == "1000 Cash, up to 31.12.2026"; }));
    EXPECT_EQ(Sums(), "Summe|865,60|1.321,60|-456,00|");
    EXPECT_TRUE(Show(Accounts).GetRows().empty());

    Show(Bookings);
    DeleteEntries(std::array<CTreeEntry*, 1>{&Konto("1000")});
    EXPECT_TRUE(Soon([&] { return list.GetRows().empty() && Line(Bookings).empty(); }));
}

TEST_F(EntryPanes, TakeWhatIsAskedForThoughTheyDontFollowTheSelection) {
    g_Options.Informationsfenster_automatisch_aktualisieren = false;
    Show(Bookings);
    Select(Konto("1000"));
    m_frame.SendCommand(Cmd::ShowVon_Konto_abhangige_Konten);
    QApplication::processEvents();
    EXPECT_EQ(Line(Against), "1000 Cash");
    EXPECT_TRUE(Show(Bookings).GetRows().empty());

    for (int pane : {Against, static_cast<int>(Pane::Ubersicht_Konten)}) {
        m_frame.GetPane(pane).Renew();
        const WeakEntry<> account = Show(pane).GetRows().at(2).Entry;
        Choose(pane, 2);
        EXPECT_EQ(g_Session.SelectedEntry, account);
        Show(Bookings);
        EXPECT_TRUE(Line(Bookings).starts_with(account->GetCaption()));
    }
    CKontoauswertung* evaluation = nullptr;
    ForEach<CKontoauswertung>(m_document->GetRootEntry(), [&](CKontoauswertung& found) { evaluation = &found; });
    Select(*evaluation);
    EXPECT_TRUE(Line(Bookings).starts_with(evaluation->GetKonto()->GetCaption()));

    auto& accounts = Show(Accounts);
    Select(Books::AddUmbuchung(*m_sale, 19, "1200", "1000"));
    EXPECT_EQ(accounts.GetRows().size(), 2u);
    Select(*m_sale);
    EXPECT_TRUE(accounts.GetRows().empty());
    ControlSheet& sheet = m_frame.GetActiveProject()->GetForm().GetSheet();
    sheet.SetTextNotify(Dlg::Buchung::Sollkonto, Konto("1200").GetCaption());
    Q_EMIT sheet.Chosen(Dlg::Buchung::Sollkonto);
    ASSERT_EQ(accounts.GetRows().size(), 5u);
    EXPECT_EQ(accounts.GetRows()[0].Entry, &Konto("1200"));
}

TEST_F(EntryPanes, LeadFromABookingToItsAccountsAndBack) {
    Select(*m_sale);
    Show(Accounts);
    Choose(Accounts, 0);
    EXPECT_EQ(g_Session.SelectedEntry, m_sale);
    for (bool limited : {true, false, true}) {
        g_Options.Konto_nur_bis_Datum_der_markierten_Buchung = limited;
        m_frame.GetInfoWindows().FollowChanges();
        EXPECT_EQ(Row(Bookings, 1, 7, 7), limited ? "1.401,30|" : "377,00|");
    }
    const CString line = Line(Bookings);
    EXPECT_EQ(line, "1000 Cash, up to " + List(Bookings).GetText(2, 0));
    Choose(Bookings, 4);
    EXPECT_EQ(g_Session.SelectedEntry, List(Bookings).GetRows()[4].Entry);
    EXPECT_NE(g_Session.SelectedEntry, m_sale);
    EXPECT_TRUE(m_frame.GetActiveProject()->GetTree().hasFocus());
    EXPECT_EQ(Line(Bookings), line);
}

TEST_F(EntryPanes, KeepSumsOnTopAndThePlaceWithinOneAccount) {
    g_Options.Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen = true;
    Select(Konto("1000"));
    auto& list = Show(Bookings);
    for (int column : {3, 0, 4})
        for (auto order : {Qt::AscendingOrder, Qt::DescendingOrder}) {
            list.sortByColumn(column, order);
            EXPECT_EQ(Row(Bookings, 0, 3, 3) + Row(Bookings, 1, 3, 3), "Old balance|Summe|");
        }
    EXPECT_EQ(list.GetText(2, 4), "700,00");

    // The second row of the sale.
    int marked = 3;
    while (list.GetRows().at(marked).Entry != m_sale) ++marked;
    list.MarkRow(marked);
    list.verticalScrollBar()->setValue(2);
    list.horizontalScrollBar()->setValue(30);
    auto larger = m_sale->CloneForPaste();
    static_cast<CBuchung&>(*larger).Betrag_als_Zahl = 9999;
    InsertChild(*m_sale->GetParent(), std::move(larger), {Insertion::Copy});
    m_frame.GetPane(Bookings).Renew();
    EXPECT_EQ(list.GetEntry(), m_sale);
    EXPECT_EQ(list.GetText(list.currentIndex().row(), 4), "133,00");
    EXPECT_EQ(list.verticalScrollBar()->value(), 2);
    EXPECT_EQ(list.horizontalScrollBar()->value(), 30);
    Select(Konto("1200"));
    EXPECT_EQ(list.verticalScrollBar()->value(), 0);
    EXPECT_FALSE(list.currentIndex().isValid());
}

TEST_F(EntryPanes, TheBalanceRunsInTheOrderOfTheDates) {
    g_Options.Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen = true;
    // The next booking of that day has no time.
    Books::Change(*m_sale, [&] { m_sale->Datum = m_sale->Datum + 0.5; });
    Select(Konto("1000"));
    auto& list = Show(Bookings);
    auto getBalances = [&] {
        std::vector<CString> balances;
        for (int row = 2; row < std::ssize(list.GetRows()); ++row) balances.push_back(list.GetText(row, 7));
        return balances;
    };
    auto balances = getBalances();
    for (int column : {0, 1})
        for (auto order : {Qt::AscendingOrder, Qt::DescendingOrder}) {
            list.sortByColumn(column, order);
            std::ranges::reverse(balances);
            EXPECT_EQ(getBalances(), balances) << column;
        }
}
