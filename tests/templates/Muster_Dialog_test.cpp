// The forms of templates and bookmarks, and the templates pane in the main frame.
#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QTest>

#include "Beispielprojekt.h"
#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Lesezeichen.h"
#include "resources/dialogs/Muster.h"
#include "resources/panes.h"
#include "templates/COrdner_Muster.h"
#include "tree/Session.h"
#include "util/Guards.h"
#include "util/Options.h"

using namespace Qt::StringLiterals;

namespace {

class Musterformular : public testing::Test, protected Beispielprojekt {
protected:
    template <class T>
    static T& Add(CTreeEntry& parent, const CString& name) {
        T& entry = *InsertNew<T>(parent);
        Change(entry, [&] { entry.Bezeichnung = name; });
        return entry;
    }
    CMuster& AddMuster(CTreeEntry& parent, const CString& name) {
        auto& muster = Add<CMuster>(parent, name);
        Change(muster, [&] { muster.Buchungstext = name; });
        return muster;
    }

    ScriptedUser User;
    COrdner_Muster& Ordner = *InsertNew<COrdner_Muster>(Projekt);
    CMuster& Miete = AddMuster(Ordner, "Miete");
    CLesezeichen& Zeichen = Add<CLesezeichen>(Ordner, "Zur Kasse");
    CBuchungsgruppe &Bank = Add<CBuchungsgruppe>(GetBuchungen(), "Bank"),
                    &Kasse = Add<CBuchungsgruppe>(GetBuchungen(), "Kasse");
};

class Musterfenster : public Musterformular {
protected:
    Musterfenster() {
        g_Options.Informationsfenster_automatisch_aktualisieren = false;
        AddMuster(Ordner, "Porto"), AddMuster(Ordner, "Strom");
        Change(Zeichen, [&] { Zeichen.BuchungsgruppeAuswaehlen = true, Zeichen.Buchungsgruppe.SetText("Kasse"); });
        m_frame.show();
        m_window = &m_frame.AddProject(std::move(Owned));
        m_frame.activateWindow();
        Select(Bank);
        Wait();
    }

    void Select(CTreeEntry& entry) { m_window->GetTree().SelectEntry(entry); }
    CTreeEntry* GetSelected() { return m_window->GetSelectedEntry(); }
    void Wait() { LetTimePass(m_clock); }
    // Presses F4, types the text, and presses the keys.
    static void Search(const QString& text, std::initializer_list<Qt::Key> keys = {}) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_F4);
        QTest::keyClicks(QApplication::focusWidget(), text);
        for (Qt::Key key : keys) QTest::keyClick(QApplication::focusWidget(), key);
    }
    // The names in the list, with the marked one in brackets.
    CString GetRows() {
        CString rows;
        for (auto& row : List.GetRows())
            rows += row.Entry == List.GetEntry() ? "[" + row.Cells[0].Text + "]" : " " + row.Cells[0].Text + " ";
        return rows;
    }
    CString GetBookings(CBuchungsgruppe& group) {
        CString texts;
        for (auto& booking : group.Buchungen) texts += booking.Buchungstext + "|";
        return texts;
    }

    ManualClock m_clock{COleDateTime(2024, 3, 10, 12, 0, 0)};
    ScopedValue<COptions> m_options{g_Options, COptions()};
    OwnSettings m_settings;
    CMainFrame m_frame;
    ProjectWindow* m_window;
    CTreeEntryListctrl& List = GetPaneList(Pane::Muster);
};

}  // namespace

TEST_F(Musterformular, RefusesWhatWouldMakeNoSoundBooking) {
    using namespace Dlg::Muster;
    struct Case {
        int Id;
        const char* Entered;
        int Caret;
        CString Message;
    };
    const CString split = "Invalid Split-percentage. ";
    for (auto& [id, entered, caret, message] : {
             Case{Bezeichnung, "", Bezeichnung, "Input required"},
             Case{Betrag_aus_Kontosaldo_bestimmen, "1", Kontensaldo,
                  "An account must be selected for the balance calculation. "},
             Case{Formel, "1", SBetrag, "No formula is indicated. "}, Case{Soll_Splitkonto, "1576", Soll_Split, split},
             Case{Haben_Splitkonto, "1776", Haben_Split, split}, Case{Haben_Split, "-100", Haben_Split, split},
             Case{Soll_Split, "19", 0, {}},  // a rule may bring the account
         }) {
        SCOPED_TRACE(id);
        const auto form = CTreeFormView::Create(Miete);
        form->GetSheet().SetText(id, entered);
        form->GetSheet().SetEntered(id, true);
        User.Said.clear();
        EXPECT_EQ(form->Commit(), !caret);
        if (!caret) continue;
        EXPECT_EQ(User.Said, std::vector{message});
        EXPECT_EQ(form->focusWidget(), form->GetSheet().Get(caret));
    }
    EXPECT_EQ(Miete.Split, (std::array{19., 0.}));
}

TEST_F(Musterformular, KeepsWhatItDoesNotShow) {
    using namespace Dlg::Muster;
    Change(Miete, [&] {
        Miete.Klassifizierungen = {{"Bereich", "Verein"}, {"Ohne Ordner", "Bleibt"}, {"Bereich", "Doppelt"}};
        Miete.Belegnummer_vergeben = 7;
        Miete.Split[Soll] = 5.125;
    });
    const auto form = CTreeFormView::Create(Miete);
    auto& sheet = form->GetSheet();
    EXPECT_EQ(sheet.GetText(ClassPicker), "Verein");
    sheet.SetTextNotify(ClassPicker, "Jugend");
    sheet.SetTextNotify(ClassPicker + 2, "Halle");
    ASSERT_TRUE(form->Commit());
    CString values;
    for (auto& value : Miete.Klassifizierungen) values += value.Klasse + "=" + value.Wert + "|";
    EXPECT_EQ(values, "Bereich=Jugend|Ohne Ordner=Bleibt|Kostenstelle=Halle|");
    EXPECT_EQ(Miete.Belegnummer_vergeben, 7);
    EXPECT_EQ(Miete.Split[Soll], 5.125);

    auto& choice = *sheet.Get<QComboBox>(Belegnummer_vergeben);
    choice.setCurrentText(u"use the last number"_s);
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(Miete.Belegnummer_vergeben, CMuster::LetzteNummer);
}

TEST_F(Musterformular, ABookmarkPicksAGroupByItsPath) {
    using namespace Dlg::Lesezeichen;
    auto& januar = Add<CBuchungsgruppe>(Kasse, "Januar");
    g_Session.SelectedEntry = &Zeichen;
    const auto form = CTreeFormView::Create(Zeichen);
    auto& picker = *form->GetSheet().Get<ReferencePicker>(Buchungsgruppe);
    EXPECT_FALSE(picker.isEnabled());
    form->GetSheet().Get<QAbstractButton>(SelectGroup)->click();
    picker.showPopup(), picker.hidePopup();
    ASSERT_GE(picker.findText(u"Kasse\\Januar"_s), 0);
    form->GetSheet().SetTextNotify(Buchungsgruppe, "Kasse\\Januar");
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(Zeichen.GetBuchungsgruppe(), &januar);
}

TEST_F(Musterfenster, TheKeysOfTheFieldPickARow) {
    EXPECT_EQ(GetRows(), "[-> Zur Kasse] Miete  Porto  Strom ");
    EXPECT_FALSE(List.model()->index(1, 0).data(Qt::DecorationRole).value<QIcon>().isNull());
    Search(u"O"_s, {Qt::Key_Down, Qt::Key_Down});
    EXPECT_EQ(GetRows(), " Porto [Strom]");
    // A refill leaves the user's mark alone, the next letter does not.
    AddMuster(Ordner, "Abo");
    Wait();
    EXPECT_EQ(GetRows(), " Abo  Porto [Strom]");
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backspace);
    EXPECT_EQ(GetRows(), "[-> Zur Kasse] Abo  Miete  Porto  Strom ");

    Search(u"xyz"_s, {Qt::Key_Down, Qt::Key_Return});
    EXPECT_EQ(GetSelected(), &Bank);
    Search(u"o"_s, {Qt::Key_Down, Qt::Key_Down, Qt::Key_Up, Qt::Key_Return});
    EXPECT_EQ(GetBookings(Bank), "Porto|");

    // A fault in the open form stops a bookmark and a template alike.
    m_window->GetForm().GetSheet().SetTextNotify(Dlg::Buchung::Datum, "nonsense");
    for (const QString& text : {QString(), u"mie"_s}) {
        Search(text, {Qt::Key_Return});
        EXPECT_EQ(QApplication::focusWidget(), m_window->GetForm().GetSheet().Get(Dlg::Buchung::Datum));
    }
    EXPECT_EQ(User.Said.size(), 2u);
    m_window->GetForm().GetSheet().SetTextNotify(Dlg::Buchung::Datum, "1.3.2024");

    // A bookmark also moves the focus into the tree.
    Search({}, {Qt::Key_Return});
    EXPECT_TRUE(m_window->GetTree().hasFocus() && GetSelected() == &Kasse);
    Search(u"mi"_s, {Qt::Key_Return});
    EXPECT_EQ(GetBookings(Bank) + " " + GetBookings(Kasse), "Porto| Miete|");
}

TEST_F(Musterfenster, FollowsTheFolderThatServesTheSelection) {
    auto& eigene = AddMuster(*InsertNew<COrdner_Muster>(Kasse), "Wechselgeld Porto");
    auto& booking = AddBuchung(Kasse, {2024, 3, 1}, "1", "4910", "1600");
    Search(u"port"_s);
    CTreeEntry* reposting = &AddUmbuchung(booking, 7, "1576", "4910");
    for (CTreeEntry* served : std::initializer_list<CTreeEntry*>{&Kasse, &booking, reposting}) {
        Select(Bank), Wait();
        EXPECT_EQ(GetRows(), "[Porto] Wechselgeld Porto ");
        Select(*served), Wait();
        EXPECT_EQ(GetRows(), "[Wechselgeld Porto] Porto ");
    }
    Change(eigene, [&] { eigene.Bezeichnung = "Wechselgeld"; });
    Wait();
    EXPECT_EQ(GetRows(), "[Porto]");
}

TEST_F(Musterfenster, TheOptionRulesTheDoubleClickButNotTheMenu) {
    auto doubleClick = [&] {
        const QPoint at = List.visualRect(List.model()->index(1, 0)).center();
        QTest::mouseClick(List.viewport(), Qt::LeftButton, {}, at);
        m_frame.GetPane(Pane::Muster).Renew();  // as it comes soon after every booking
        QTest::mouseDClick(List.viewport(), Qt::LeftButton, {}, at);
    };
    doubleClick();
    EXPECT_EQ(GetBookings(Bank), "Miete|");

    g_Options.Doppelklick_auf_Muster_erstellt_Buchung = false;
    doubleClick();
    EXPECT_EQ(GetSelected(), &Miete);
    List.actions().front()->trigger();
    EXPECT_EQ(User.Said, std::vector<CString>{"Select a accounting directory."});
    Select(Bank);
    List.actions().front()->trigger();
    EXPECT_EQ(GetBookings(Bank), "Miete|Miete|");
}

TEST_F(Musterfenster, ANewBatchLocksBookingsThatWereNeverEdited) {
    Change(Miete, [&] {
        Miete.Betrag_als_Zahl = 350;
        Miete.Konten[Soll].Ref.SetText("4210"), Miete.Konten[Haben].Ref.SetText("1200");
    });
    Search(u"mie"_s, {Qt::Key_Return});
    auto& fromTemplate = Bank.Buchungen[0];
    auto& neverSelected = AddBuchung(Kasse, {2024, 3, 1}, "1", "4910", "1600");
    neverSelected.SetNewEntry(true);
    User.Answers = {UserInterface::Answer::Yes};
    InsertNew<COrdner_Buchungsstapel>(Projekt, {.Select = true})->OnNeuerBuchungsstapel();
    ASSERT_EQ(User.Said.size(), 1u);

    for (CBuchung* booking : {&fromTemplate, &neverSelected}) {
        const double amount = booking->GetBetrag();
        Select(*booking);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_D, Qt::ControlModifier);
        QTest::keyClicks(QApplication::focusWidget(), u"999"_s);
        Select(Bank);
        EXPECT_EQ(booking->GetBetrag(), amount);
    }
}

TEST_F(Musterfenster, TheRowThatWouldBeTakenStaysMarkedAndTheListInPlace) {
    Search({}, {Qt::Key_Down});
    QTest::mouseClick(List.viewport(), Qt::RightButton, {}, List.viewport()->rect().bottomLeft());
    EXPECT_TRUE(List.selectionModel()->isRowSelected(1));

    for (int i = 0; i < 100; ++i) AddMuster(Ordner, "Zins");
    Search({});
    List.scrollToBottom();
    const int top = List.indexAt({}).row();
    Wait();
    EXPECT_EQ(List.indexAt({}).row(), top);
}
