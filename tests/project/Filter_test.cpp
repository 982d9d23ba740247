#include <gtest/gtest.h>

#include "bookings/COrdner_Buchungen.h"
#include "bookings/Messages.h"
#include "classification/COrdner_Klassifizierung.h"
#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Dates.h"
#include "util/Jobs.h"

namespace {

class Filter : public testing::Test {
protected:
    Filter() {
        m_project.OnCreated();
        // Region: Nord (Kiel), Süd
        m_region = AddFolder("Region");
        m_nord = AddKlasse(*m_region, "1", "Nord");
        AddKlasse(*m_nord, "11", "Kiel");
        AddKlasse(*m_region, "2", "Süd");
    }
    COrdner_Klassifizierung* AddFolder(const CString& name) {
        auto folder = InsertNew<COrdner_Klassifizierung>(m_project, {.Index = -1});
        folder->Bezeichnung = name;
        return folder;
    }
    CKlassifizierung* AddKlasse(CTreeEntry& parent, const CString& id, const CString& name) {
        auto klasse = InsertNew<CKlassifizierung>(parent, {.Index = -1});
        klasse->ID = id;
        klasse->Bezeichnung = name;
        return klasse;
    }
    void SetRange(const COleDateTime& from, const COleDateTime& to) {
        m_project.Datumsbereich = true;
        m_project.min__Datum = from;
        m_project.max__Datum = to;
    }
    // "F": in the filter, "V": before it, "-": neither.
    std::string Ask(CBuchung& booking) {
        const bool in = m_project.IsBuchungImFilter(booking), before = m_project.IsBuchungVorDatumsbereich(booking);
        return in && before ? "FV" : in ? "F" : before ? "V" : "-";
    }

    ManualClock m_clock{COleDateTime(2022, 3, 10, 12, 0, 0)};
    Messages m_panes;
    CTreeDocument m_document;
    CProjekt& m_project = m_document.GetRoot<CProjekt>();
    COrdner_Klassifizierung* m_region;
    CKlassifizierung* m_nord;
};

}  // namespace

TEST_F(Filter, DateDecides) {
    const auto first = COleDateTime(2024, 1, 1), last = COleDateTime(2024, 12, 31), none = COleDateTime::Null();
    const struct {
        COleDateTime Date;
        const char *Range, *NoRange, *OpenStart, *OpenEnd;
        bool Entry;  // accepted without a question
    } cases[] = {
        {COleDateTime(2023, 12, 31, 23, 0, 0), "V", "FV", "F", "V", false},
        {first, "F", "FV", "F", "F", true},
        {COleDateTime(2024, 12, 31, 23, 0, 0), "F", "FV", "F", "F", true},
        {COleDateTime(2025, 1, 1), "-", "FV", "-", "F", true},
        {COleDateTime(2025, 1, 2), "-", "FV", "-", "F", false},
        {COleDateTime::Invalid(), "V", "V", "V", "V", true},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(DateStr(c.Date));
        CBuchung booking;
        booking.Datum = c.Date;
        SetRange(first, last);
        EXPECT_EQ(Ask(booking), c.Range);
        EXPECT_EQ(m_project.CheckEingabedatum(c.Date), c.Entry);
        SetRange(none, last);
        EXPECT_EQ(Ask(booking), c.OpenStart);
        SetRange(first, none);
        EXPECT_EQ(Ask(booking), c.OpenEnd);
        m_project.Datumsbereich = false;
        EXPECT_EQ(Ask(booking), c.NoRange);
    }
}

TEST_F(Filter, SelectedClassesDecide) {
    AddFolder("Art");
    using Werte = std::vector<CBuchungsklassifizierung>;
    const struct {
        const char* Name;
        Werte Values;
        bool Passes;
    } cases[] = {
        {"the class itself", {{"Region", "1 Nord"}}, true},
        {"one below it", {{"Art", "egal"}, {"Region", "11 Kiel"}}, true},
        {"another one", {{"Region", "2 Süd"}}, false},
        {"two, one of them outside", {{"Region", "1 Nord"}, {"Region", "2 Süd"}}, false},
        {"an empty value", {{"Region", ""}}, false},
        {"only another folder's", {{"Art", "1 Nord"}}, false},
        {"none", {}, false},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.Name);
        CBuchung booking;
        booking.Klassifizierungen = c.Values;
        m_region->Filtern = true;
        m_region->Auswahl = "1 Nord";
        EXPECT_EQ(Ask(booking), c.Passes ? "FV" : "-");
        m_region->Auswahl = "Nord";
        EXPECT_EQ(Ask(booking), "-") << "names no class";
        m_region->Filtern = false;
        EXPECT_EQ(Ask(booking), "FV");
    }

    // Files from before the classes may filter by a cost centre. Once the project names one, a booking with any cost
    // centre passes, and one without does not.
    CBuchung booking;
    m_project.Filtern_nach_Kostenstelle = true;
    EXPECT_EQ(Ask(booking), "FV");
    m_project.Kostenstelle_ID = 5;
    EXPECT_EQ(Ask(booking), "-");
    booking.KostenstelleId = 6;
    EXPECT_EQ(Ask(booking), "FV");
}

TEST_F(Filter, IsAppliedWhereItMustBeAndChangesNothingThatIsSaved) {
    auto group = InsertNew<CBuchungsgruppe>(*m_project.Ordner_Buchungen.First());
    auto add = [&](const COleDateTime& date, CTreeEntry& parent) {
        auto booking = InsertNew<CBuchung>(parent);
        ChangeEntry(*booking, [&] { booking->Datum = date; });
        return booking;
    };
    auto old = add(COleDateTime(2023, 5, 1), *group);
    auto below = add(COleDateTime(2024, 5, 1), *old);
    EXPECT_TRUE(old->IstImFilter && below->IstImFilter);

    // The flags of the bookings follow a change of the project.
    ChangeEntry(m_project, [&] { SetRange(COleDateTime(2024, 1, 1), COleDateTime(2024, 12, 31)); });
    EXPECT_FALSE(old->IstImFilter);
    EXPECT_TRUE(old->IstVorDatumsbereich);
    EXPECT_TRUE(below->IstImFilter);
    EXPECT_EQ(m_panes.Filter, "01.01.2024 - 31.12.2024  ");

    // They also follow the choice of a class, which is no change of the project but makes balances new.
    m_document.SetModifiedFlag(false);
    m_region->Filtern = true;
    m_region->Auswahl = "1 Nord";
    auto count = m_document.GetChangeCount();
    m_project.UpdateFilter();
    EXPECT_FALSE(below->IstImFilter);
    EXPECT_GT(m_document.GetChangeCount(), count);
    EXPECT_FALSE(m_document.IsModified());
    EXPECT_EQ(m_panes.Filter, "01.01.2024 - 31.12.2024   Region=1 Nord");

    // Without a new filter, nothing is worked out again: a wrong flag stays.
    count = m_document.GetChangeCount();
    below->IstImFilter = true;
    m_project.UpdateFilter();
    EXPECT_TRUE(below->IstImFilter);
    EXPECT_EQ(m_document.GetChangeCount(), count);

    // Once a class has another name, its bookings are filtered anew soon.
    ChangeEntry(*below, [&] { below->Klassifizierungen = {{"Region", "11 Kiel"}}; }, {.Ask = Asked::Nobody});
    EXPECT_TRUE(below->IstImFilter);
    auto copy = static_cast<CBuchung*>(InsertChild(*group, below->CloneForPaste(), {Insertion::Copy}));
    EXPECT_TRUE(copy->IstImFilter);
    auto& kiel = m_nord->Klassifizierungen[0];
    ChangeEntry(kiel, [&] { kiel.Bezeichnung = "Lübeck"; }, {.AfterChange = false});
    EXPECT_TRUE(copy->IstImFilter);
    m_clock.Advance(100);
    g_Jobs.ProcessDueJobs();
    EXPECT_FALSE(copy->IstImFilter);
}
