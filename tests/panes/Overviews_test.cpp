#include <QAction>
#include <QComboBox>
#include <QTest>

#include "accounts/COrdner_Konten.h"
#include "bookings/COrdner_Buchungen.h"
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeEntryListctrl.h"
#include "groups/CBuchungsgruppe.h"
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
    CString Search(const QString& text, int column = 2) {
        auto* field = m_pane->findChild<QLineEdit*>();
        field->clear();
        QTest::keyClicks(field, text);
        QTest::keyClick(field, Qt::Key_Return);
        return GetColumn(column);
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
    EXPECT_EQ(GetColumn(2), "Strom|Miete|");
    // The search begins although the clock of the jobs stands still.
    QTest::qWait(200);
    EXPECT_EQ(GetColumn(2), "Miete|");

    QTest::keyClicks(m_pane->findChild<QLineEdit*>(), QStringLiteral("x"));
    {
        const CJobList::Hold longWork(g_Jobs);
        QTest::qWait(200);
        EXPECT_EQ(GetColumn(2), "Miete|");
    }
    m_clock.Advance(200);
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(GetColumn(2), "");
}

TEST_F(Overviews, RowsGoWithTheirEntries) {
    for (int id = 1; id <= 3; ++id) AddBooking(id, COleDateTime(2022, 3, id), "Miete", id);
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    DeleteEntry(*m_list->GetRows()[1].Entry);
    QApplication::processEvents();
    EXPECT_EQ(GetColumn(3), "3,00|1,00|");
    // Many entries go at once.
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

TEST_F(Overviews, OpenItemsThatCount) {
    const auto addOpen = [&](int id, const COleDateTime& date, const CString& text) -> CBuchung& {
        CBuchung& booking = AddBooking(id, date, text, id * 1000.5);
        ChangeEntry(booking, [&] { booking.ist_offener_Posten = true; });
        return booking;
    };
    CBuchung& rent = addOpen(1, COleDateTime(2022, 3, 5), "Miete");
    CBuchung& unreadable = addOpen(2, COleDateTime(2022, 3, 1), "Strom");
    ChangeEntry(unreadable, [&] { unreadable.Formel = true, unreadable.SBetrag = "1/0"; });
    CBuchung& old = addOpen(3, COleDateTime(2021, 3, 1), "Altes");
    AddBooking(4, COleDateTime(2022, 3, 2), "Bezahlt", 1);
    CBuchungsgruppe& plan = *InsertNew<CBuchungsgruppe>(m_project.Ordner_Buchungen[0]);
    MoveEntries(std::array<CTreeEntry*, 1>{&addOpen(5, COleDateTime(2022, 3, 3), "Geplant")}, plan,
                *CBuchungsgruppe::Type.GetListFor(CBuchung::Type), -1);
    ChangeEntry(plan, [&] { plan.auswerten = false; });
    m_project.Datumsbereich = true;
    m_project.min__Datum = COleDateTime(2022, 1, 1);
    m_project.max__Datum = COleDateTime(2022, 12, 31);
    m_project.UpdateFilter();

    Show(Pane::Offene_Posten);
    int column = 0;
    for (const char* texts : {"|01.03.2022|05.03.2022|", "|2|1|", "Open items before the date range: 1|Strom|Miete|",
                              "3.001,50||1.000,50|"})
        EXPECT_EQ(GetColumn(column++), texts);
    ChangeEntry(rent, [&] { rent.ist_offener_Posten = false; });
    ChangeEntry(plan, [&] { plan.auswerten = true; });
    m_pane->Renew();
    EXPECT_EQ(GetColumn(2), "Open items before the date range: 1|Strom|Geplant|");
    ChangeEntry(old, [&] { old.Formel = true, old.SBetrag = "1/0"; });
    m_pane->Renew();
    EXPECT_EQ(GetColumn(3), "||5.002,50|") << "a part is no sum";
}

TEST_F(Overviews, ClassesOfTheChosenFolder) {
    const auto add = [](CTreeEntry& parent, const CString& id, const CString& name, const CString& comment = {}) {
        auto* entry = InsertNew<CKlassifizierung>(parent, {.Index = -1});
        ChangeEntry(*entry, [&] { entry->ID = id, entry->Bezeichnung = name, entry->Kommentar = comment; });
        return entry;
    };
    const auto addFolder = [&](const CString& name, int index) {
        auto* folder = InsertNew<COrdner_Klassifizierung>(m_project, {.Index = index});
        ChangeEntry(*folder, [&] { folder->Bezeichnung = name; });
        return folder;
    };
    auto *region = addFolder("Region", -1), *purpose = addFolder("Zweck", -1);
    add(*add(*region, "R1", "Nord"), "R11", "Kiel", "an der Küste");
    add(*purpose, "Z1", "Ordner");

    Show(Pane::Ubersicht_Klassifizierung);
    EXPECT_EQ(GetColumn(0), "R1|R11|Z1|");
    const std::pair<const char16_t*, const char*> searches[] = {
        {u"ORD", "Nord|Ordner|"}, {u"r11", "Kiel|"}, {u"DER", "Kiel|"}, {u"R1 Nord", ""}, {u"", "Nord|Kiel|Ordner|"}};
    for (const auto& [text, found] : searches) EXPECT_EQ(Search(QString::fromUtf16(text), 1), found);

    auto* box = m_pane->findChild<QComboBox*>();
    QTest::keyClick(box, Qt::Key_Down);
    EXPECT_EQ(GetColumn(1), "Nord|Kiel|");
    ChangeEntry(*region, [&] { region->Bezeichnung = "Gebiet"; });
    addFolder("Art", 0);
    m_pane->Renew();
    EXPECT_EQ(box->currentText(), u"Gebiet");
    EXPECT_EQ(GetColumn(1), "Nord|Kiel|");

    DeleteEntry(*region);
    m_pane->Renew();
    EXPECT_EQ(box->currentText(), u"All");
    EXPECT_EQ(GetColumn(1), "Ordner|");
    g_Session.ActiveDocument = nullptr;
    m_pane->Renew();
    EXPECT_EQ(box->count(), 1);
}

TEST_F(Overviews, TheArrowsGoOnFromWhereTheMarkedRowHasGone) {
    for (int id = 1; id <= 6; ++id) AddBooking(id, COleDateTime(2022, 3, id), std::to_string(id), 1);
    m_project.UpdateFilter();
    Show(Pane::Ubersicht_Buchungen);
    m_pane->findChild<QComboBox*>()->setCurrentIndex(1);
    m_list->MarkRow(2);
    for (auto [key, next] : {std::pair(Qt::Key_Down, "3"), {Qt::Key_Up, "5"}, {Qt::Key_Up, "6"}, {Qt::Key_Down, "2"}}) {
        static_cast<CBuchung*>(m_list->GetEntry())->uberpruft = true;
        m_pane->Renew();
        EXPECT_EQ(m_list->GetEntry(), nullptr);
        QTest::keyClick(m_list, key);
        EXPECT_EQ(m_list->GetText(m_list->GetMarkedRow(), 2), next);
    }
}

TEST_F(Overviews, TheCalendarMarksTheNextHolidayAndNeedsNoProject) {
    Show(Pane::Terminkalender);
    const auto marked = [&] { return m_list->GetText(m_list->currentIndex().row(), 1); };
    EXPECT_EQ(marked(), "Karfreitag");
    m_list->MarkRow(0);
    m_document.OnCloseDocument();
    g_Session.ActiveDocument = nullptr;
    m_pane->Renew();
    ASSERT_FALSE(m_list->GetRows().empty());
    EXPECT_EQ(marked(), "Buß- und Bettag");

    m_list->sortByColumn(1, Qt::DescendingOrder);
    m_list->actions().front()->trigger();
    m_clock.Advance(100);
    g_Jobs.ProcessDueJobs();
    EXPECT_EQ(marked(), "Karfreitag");
    m_clock.Advance(uint64_t{38} * 24 * 3600 * 1000);
    m_pane->Renew();
    EXPECT_EQ(marked(), "Ostern");
}
