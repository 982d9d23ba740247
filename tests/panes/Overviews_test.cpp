#include <QComboBox>
#include <QTest>

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "controls/CTreeEntryListctrl.h"
#include "panes/DockPanes.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "resources/panes.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/Jobs.h"

namespace {

class Overviews : public testing::Test {
protected:
    Overviews() {
        g_Session.ActiveDocument = &m_document;
        m_project.OnCreated();
    }
    ~Overviews() override { g_Session.ActiveDocument = nullptr; }

    CBuchung& AddBooking(int id, const COleDateTime& date, const CString& text, double amount) {
        CBuchung* booking = InsertNew<CBuchung>(m_project.Ordner_Buchungen[0]);
        booking->ID = id;
        booking->Datum = date;
        booking->Buchungstext = text;
        booking->Betrag_als_Zahl = amount;
        return *booking;
    }
    void Show(int pane) {
        m_pane.reset(RegisterPane::CreateContents(pane));
        m_pane->SetSeen(true);
        m_pane->Renew();
        m_list = m_pane->findChild<CTreeEntryListctrl*>();
    }
    CString GetColumn(int column) const {
        CString texts;
        for (size_t row = 0; row < m_list->GetRows().size(); ++row)
            texts += m_list->GetText(static_cast<int>(row), column) + "|";
        return texts;
    }
    CString Search(const QString& text) {
        auto* field = m_pane->findChild<QLineEdit*>();
        field->clear();
        QTest::keyClicks(field, text);
        QTest::keyClick(field, Qt::Key_Return);
        return GetColumn(2);
    }

    ManualClock m_clock{COleDateTime(2022, 3, 10, 12, 0, 0)};
    CTreeDocument m_document;
    CProjekt& m_project = m_document.GetRoot<CProjekt>();
    std::unique_ptr<PaneContents> m_pane;
    CTreeEntryListctrl* m_list = nullptr;
};

}  // namespace

TEST_F(Overviews, BookingsInTheFilterNewestFirst) {
    AddBooking(4711, COleDateTime(2022, 3, 1), "Miete", 12.5);
    AddBooking(2, COleDateTime(2022, 3, 3), "Strom", 80).uberpruft = true;
    AddBooking(3, COleDateTime(2022, 3, 2), "Miete Garage", 40).Belegnummer = "47110";
    AddBooking(4, COleDateTime(2021, 3, 2), "Altes", 12.5);
    m_project.Datumsbereich = true;
    m_project.min__Datum = COleDateTime(2022, 1, 1);
    m_project.max__Datum = COleDateTime(2022, 12, 31);
    m_project.UpdateFilter();

    Show(Pane::Ubersicht_Buchungen);
    EXPECT_EQ(GetColumn(2), "Strom|Miete Garage|Miete|");
    EXPECT_EQ(GetColumn(3), "80,00|40,00|12,50|");
    const std::pair<const char16_t*, const char*> searches[] = {
        {u"MIETE", "Miete Garage|Miete|"},
        {u"4711", "Miete Garage|Miete|"},
        {u"2", "Strom|"},
        {u"12,50", "Miete|"},
        {u"12.50", "Miete|"},
        {u"12,5", ""},
        {u"Altes", ""},
    };
    for (const auto& [text, found] : searches) EXPECT_EQ(Search(QString::fromUtf16(text)), found);

    EXPECT_EQ(Search({}), "Strom|Miete Garage|Miete|");
    auto* status = m_pane->findChild<QComboBox*>();
    QTest::keyClick(status, Qt::Key_Down);
    EXPECT_EQ(GetColumn(2), "Miete Garage|Miete|");
}

TEST_F(Overviews, ColumnsSortByWhatTheyMean) {
    AddBooking(1, COleDateTime(2022, 3, 1), "b", 1200).Belegnummer = "B 1000";
    AddBooking(2, COleDateTime(2021, 4, 2), "C", 1500000).Belegnummer = "B 900";
    AddBooking(3, COleDateTime(2022, 1, 3), "ä", 300);
    AddBooking(4, COleDateTime(2022, 2, 4), "d", -5000).Belegnummer = "A";
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    int column = 0;
    for (const char* order : {"C|ä|d|b|", "ä|d|C|b|", "ä|b|C|d|", "d|ä|b|C|"}) {
        m_list->sortByColumn(column++, Qt::AscendingOrder);
        EXPECT_EQ(GetColumn(2), order);
    }
}

TEST_F(Overviews, TypingIsLookedForOnceItRests) {
    AddBooking(1, COleDateTime(2022, 3, 1), "Miete", 12.5);
    AddBooking(2, COleDateTime(2022, 3, 1), "Strom", 80);
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    QTest::keyClicks(m_pane->findChild<QLineEdit*>(), QStringLiteral("Mie"));
    m_clock.Advance(1900);
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(GetColumn(2), "Strom|Miete|");
    m_clock.Advance(200);
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(GetColumn(2), "Miete|");
}

TEST_F(Overviews, RowsGoWithTheirEntries) {
    for (int id = 1; id <= 3; ++id) AddBooking(id, COleDateTime(2022, 3, id), "Miete", id);
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    DeleteEntry(*m_list->GetRows()[1].Entry);
    QApplication::processEvents();
    EXPECT_EQ(GetColumn(3), "3,00|1,00|");
    // Many at once.
    std::vector<CTreeEntry*> many;
    for (int id = 4; id < 200; ++id) many.push_back(&AddBooking(id, COleDateTime(2022, 3, 2), "Porto", id));
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    ASSERT_EQ(m_list->GetRows().size(), 198u);
    DeleteEntries(many);
    QApplication::processEvents();
    EXPECT_EQ(GetColumn(3), "3,00|1,00|");
    m_document.OnCloseDocument();
    EXPECT_EQ(GetColumn(3), "");
}

TEST_F(Overviews, AccountsWithTheirBalances) {
    COrdner_Konten* accounts = InsertNew<COrdner_Konten>(m_project);
    for (const char* id : {"1200", "4210"}) {
        CKonto& account = *InsertNew<CKonto>(*accounts, {.Index = -1});
        ChangeEntry(account, [&] { account.ID = id; });
    }
    CBuchung& booking = AddBooking(1, COleDateTime(2022, 3, 1), "Miete", 12.5);
    ChangeEntry(booking, [&] {
        booking.SetKonto(Soll, "4210");
        booking.SetKonto(Haben, "1200");
    });
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Konten);
    EXPECT_EQ(GetColumn(0), "1200|4210|");
    EXPECT_EQ(GetColumn(5), "-12,50|12,50|");
    Search(QStringLiteral("42"));
    EXPECT_EQ(GetColumn(0), "4210|");
}
