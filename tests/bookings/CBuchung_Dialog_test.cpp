#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QLabel>
#include <QTest>

#include "bookings/Books.h"
#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/menus.h"

namespace {

namespace Id = Dlg::Buchung;
constexpr int Date = Id::Datum, NextDay = Id::FollowingDay, NextMonth = Id::NextMonth, Text = Id::Buchungstext,
              Amount = Id::Betrag_als_Zahl, NetToGross = Id::NetToGross, FindText = Id::FindText;
constexpr int InheritsDate = Id::ubernehmen, InheritsText = Id::Buchungstext_ubernehmen, Accepted = Id::angenommen;
constexpr int Debit = Id::Sollkonto, DebitPercentage = Id::Soll_Split, DebitSplit = Id::Soll_Splitkonto;
constexpr int Tabs = 5554, Info = Id::Hinweis, Comment = Id::Kommentar, FirstClass = Id::ClassPicker;

class Buchungsformular : public testing::Test, protected Books {
protected:
    Buchungsformular() { Show(Booking); }

    void Show(CBuchung& booking) {
        booking.IstNeu = false;
        booking.SetNewEntry(false);
        m_form = CTreeFormView::Create(booking);
    }
    CTreeFormView& Form() { return *m_form; }
    void ShowOnly2024() {
        ChangeEntry(Projekt, [&] {
            Projekt.Datumsbereich = true, Projekt.min__Datum = {2024, 1, 1}, Projekt.max__Datum = {2024, 12, 31};
        });
    }
    void ShowWithKeys() {
        Form().show();
        Form().activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&Form()));
    }
    void Type(int id, const CString& text) { m_form->GetSheet().SetTextNotify(id, text); }
    void Click(int id) { m_form->GetSheet().Get<QAbstractButton>(id)->click(); }
    void TurnPage() { m_form->GetSheet().Get<QTabWidget>(Tabs)->setCurrentIndex(!m_form->GetSheet().GetPage()); }
    CString Get(int id) { return m_form->GetSheet().GetText(id); }

    ScriptedUser User;
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung& Booking = AddBuchung(Group, {2024, 1, 31}, "100", {}, {});

private:
    std::unique_ptr<CTreeFormView> m_form;
};

}  // namespace

TEST_F(Buchungsformular, WhatIsRefusedStopsAcceptingAndTheNextBookingToo) {
    struct Case {
        int Id;
        const char *Entered, *Message;
    };
    for (auto& [id, entered, message] :
         {Case{Date, "nonsense", "The entered date is not valid. "},
          Case{Date, "01.01.1999", "01.01.1999 stands for \"no date\" in the files. Please enter another one."},
          Case{Date, "$$", "The entered date is not valid. "}, Case{DebitPercentage, "19", "missing split account"},
          Case{DebitPercentage, "-100", "missing split account"},
          Case{DebitPercentage, "x", "The entered number is not valid."},
          Case{Amount, "1 250,50", "The entered number is not valid."},
          Case{DebitSplit, "1776", "Invalid Split-percentage. "}}) {
        Show(Booking);
        Type(id, entered);
        User.Said.clear();
        Click(Accepted);
        EXPECT_THROW(Form().OnCommand(Cmd::InsertNextBooking), CUserException);
        EXPECT_EQ(User.Said, std::vector<CString>(2, message)) << entered;
        EXPECT_FALSE(Booking.angenommen || Form().GetSheet().IsChecked(Accepted));
        EXPECT_EQ(Get(id), entered);
        EXPECT_EQ(Group.Buchungen.GetCount(), 1u);
        EXPECT_EQ(Booking.Datum, COleDateTime(2024, 1, 31));
    }
    Show(Booking);
    Form().OnCommand(Cmd::InsertNextBooking);
    EXPECT_EQ(Group.Buchungen.GetCount(), 2u);
}

TEST_F(Buchungsformular, AnAccountIsStoredByItsTitle) {
    AddKonto(GetKonten(), "4210", "Miete");
    for (auto [typed, stored] : {std::pair("4210", "4210 Miete"),
                                 {"4211", "4211"},
                                 {"4210 Pacht", "4210 Miete"},
                                 {" ", ""},
                                 {"4210", "4210 Miete"},
                                 {"", ""}}) {
        Booking.Konten[Soll].Id = Booking.Konten[Haben].Id = 7;
        Type(Debit, typed);
        EXPECT_TRUE(Form().Commit());
        EXPECT_EQ(Get(Debit), stored);
        EXPECT_EQ(Booking.Konten[Soll].Ref.GetText(), stored);
        EXPECT_EQ(Booking.Konten[Soll].Id, 0);
        EXPECT_EQ(Booking.Konten[Haben].Id, 7);
    }
}

TEST_F(Buchungsformular, AClassIsKnownByItsNumber) {
    constexpr int Class = Id::ClassPicker;
    auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt);
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Bereich"; });
    for (auto [id, name] : {std::pair("4", "Halle"), {"5", "Platz"}, {"5", "Heim"}, {"6", "Bus "}, {"", "6"}}) {
        auto& klasse = *InsertNew<CKlassifizierung>(folder);
        ChangeEntry(klasse, [&] { klasse.ID = id, klasse.Bezeichnung = name; });
    }
    Booking.Klassifizierungen = {{"Bereich", " ", 0}};
    Show(Booking);
    EXPECT_EQ(Get(Class), "");
    // A typed number stands for its class, unless two classes have it or it is the title of another one. Blanks at the
    // ends do not count.
    for (auto [typed, stored] :
         {std::pair("4", "4 Halle"), {"5", "5"}, {"6", "6"}, {"4 H", "4 H"}, {" 4", "4 Halle"}, {"6 Bus", "6 Bus "}}) {
        Type(Class, typed);
        EXPECT_TRUE(Form().Commit());
        EXPECT_EQ(Get(Class), CString(stored).Trim());
        Projekt.AfterReading();  // the next opening finds no other class
        auto klasse = folder.FindKlassifizierung(stored);
        EXPECT_EQ(Booking.FindKlassenwert("Bereich")->Wert, stored);
        EXPECT_EQ(Booking.FindKlassenwert("Bereich")->ID, klasse ? klasse->GetId() : 0);
    }
}

TEST_F(Buchungsformular, SaysAtOnceHowAFormulaIsTaken) {
    Click(Id::Formel);
    Type(Id::SBetrag, "1.250*19%");
    for (auto said : {"The formula leaves out: %", "In the formula, 1.250 counts as 1,25"})
        EXPECT_TRUE(Get(Info).Contains(said)) << Get(Info);
    Type(Id::SBetrag, "1250*0,19");
    EXPECT_FALSE(Get(Info).Contains("formula")) << Get(Info);
}

TEST_F(Buchungsformular, AcceptingLocksAllButItsOwnBox) {
    Type(Text, "Rent");
    Click(Accepted);
    EXPECT_TRUE(Booking.angenommen);
    EXPECT_EQ(Booking.Buchungstext, "Rent");
    EXPECT_TRUE(Form().GetSheet().GetEdit(Amount)->isReadOnly());
    EXPECT_TRUE(Form().GetSheet().Get(FindText)->isEnabled());
    Click(Accepted);
    EXPECT_FALSE(Booking.angenommen);
    EXPECT_FALSE(Form().GetSheet().GetEdit(Amount)->isReadOnly());
    // The date of the acceptance is out of sight, but kept.
    EXPECT_EQ(Get(Id::angenommen_am), "");
    EXPECT_TRUE(Form().Commit() && Booking.angenommen_am.IsValid());

    Click(Accepted);
    Show(Booking);
    EXPECT_FALSE(Form().GetSheet().Get(Accepted)->isEnabled());
}

TEST_F(Buchungsformular, WritesOnWhileTheBookingIsOutsideTheFilter) {
    ShowOnly2024();
    Type(Date, "01.03.2023");
    TurnPage();
    ASSERT_FALSE(Booking.CanChange());
    Type(Comment, "Ask Anna");
    Type(DebitPercentage, "19");
    Type(DebitSplit, "1576");
    Click(NetToGross);
    User.Answers = {UserInterface::Answer::No};
    EXPECT_FALSE(Form().Commit());
    EXPECT_TRUE(User.Said.back().starts_with("01.03.2023")) << "which may not be the year that was meant";
    Type(Date, "01.03.2024");
    EXPECT_TRUE(Form().Commit());
    EXPECT_EQ(Booking.Datum, COleDateTime(2024, 3, 1));
    EXPECT_EQ(Booking.Kommentar, "Ask Anna");
    EXPECT_EQ(Booking.Betrag_als_Zahl, 119);
}

TEST_F(Buchungsformular, ALockFromElsewhereIsToldAndHoldsNobody) {
    Type(Text, "Rent");
    Change(Booking, [&] { Booking.angenommen = true; });
    Form().Reload();
    EXPECT_FALSE(Form().Commit());
    EXPECT_EQ(User.Said, std::vector<CString>{"Entry can not be changed."});
    EXPECT_EQ(Booking.Buchungstext + Get(Text), "");
    EXPECT_TRUE(Form().GetSheet().GetEdit(Amount)->isReadOnly());
    EXPECT_TRUE(Form().Commit());

    Change(Booking, [&] { Booking.angenommen = false; });
    Form().Reload();
    EXPECT_FALSE(Form().GetSheet().GetEdit(Amount)->isReadOnly());
}

TEST_F(Buchungsformular, AClassWaitsForTheCommit) {
    auto& folder = *InsertNew<COrdner_Klassifizierung>(Projekt);
    ChangeEntry(folder, [&] { folder.Bezeichnung = "Bereich"; });
    Show(Booking);
    Type(FirstClass, "Jugend");
    QTest::keyClick(Form().GetSheet().GetEdit(FirstClass), Qt::Key_Return);
    EXPECT_TRUE(Booking.Klassifizierungen.empty());
    EXPECT_TRUE(Form().Commit());
    ASSERT_EQ(Booking.Klassifizierungen.size(), 1u);
    EXPECT_EQ(Booking.Klassifizierungen[0].Wert, "Jugend");
}

TEST_F(Buchungsformular, NumbersAreBookedAsTheyAreShown) {
    Type(Amount, "7.125");
    Type(DebitPercentage, "7.126");
    Type(DebitSplit, "1576");
    EXPECT_TRUE(Form().Commit());
    EXPECT_EQ(Booking.Betrag_als_Zahl, 7125);
    EXPECT_EQ(Booking.Split[Soll], 7.13);
    EXPECT_EQ(Get(DebitPercentage), "7,13");
}

TEST_F(Buchungsformular, FindingsShareOneLineAndMoveNothing) {
    auto& sheet = Form().GetSheet();
    sheet.SetPage(0);
    Form().resize(760, 700);
    Form().show();
    QApplication::processEvents();
    const QRect before = sheet.Get(Date)->geometry();
    Change(Booking, [&] {
        for (Kontorolle role : Kontorollen) Booking.SetKonto(role, "unknown");
    });
    Form().Reload();
    QApplication::processEvents();
    ASSERT_EQ(std::ranges::count(Get(Info), '\n'), 3);
    EXPECT_LE(sheet.Get(Info)->geometry().bottom(), before.top());
    EXPECT_EQ(sheet.Get(Date)->geometry(), before);
}

TEST_F(Buchungsformular, AFaultBelowTheBookingStaysInSightWhileOneTypes) {
    AddUmbuchung(Booking, 50, "", "");
    Form().Reload();
    for (const char* text : {"", "Rent"}) {
        if (*text) Type(Text, text);
        EXPECT_TRUE(Get(Info).Contains("A re-posting has a wrong account or none")) << text;
    }
}

TEST_F(Buchungsformular, ANewOneIsJudgedOnceItIsHandedOver) {
    Booking.SetNewEntry(true);
    Type(Amount, "12");
    EXPECT_EQ(Get(Info), "");
    EXPECT_TRUE(Form().Commit());
    Form().OnCommitted();
    EXPECT_EQ(Get(Info), "No account is entered, so nothing is booked.");
}

TEST_F(Buchungsformular, TheNextOpensOnThePageThatARefusalLedTo) {
    Form().GetSheet().SetPage(0);
    Type(DebitPercentage, "19");
    TurnPage();
    EXPECT_FALSE(Form().Commit());
    Show(Booking);
    EXPECT_EQ(Form().GetSheet().GetPage(), 0);
}

TEST_F(Buchungsformular, TypingGoesOnWhereItWasAfterACommit) {
    ShowWithKeys();
    Form().GetSheet().Focus(Amount);
    for (auto keys : {u"12", u"3"}) {
        QTest::keyClicks(Form().GetSheet().Get(Amount), QString::fromUtf16(keys));
        EXPECT_TRUE(Form().Commit());
    }
    EXPECT_EQ(Booking.Betrag_als_Zahl, 123);
}

TEST_F(Buchungsformular, AWrongValueIsToldOnceItsFieldIsLeft) {
    ShowOnly2024();
    ShowWithKeys();
    for (auto [id, wrong, right, note] : {std::tuple(Date, "31.02.", "28.02.2024", "The entered date is not valid."),
                                          {Date, "", "01.03.2024", "The entered date is not valid."},
                                          {Date, "01.01.2025", "01.03.2024", "The date is outside the date range."},
                                          {Amount, "12x4", "12,40", "The entered number is not valid."}}) {
        Form().GetSheet().Focus(id);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Delete);
        QTest::keyClicks(QApplication::focusWidget(), QString::fromLatin1(wrong));
        EXPECT_FALSE(Get(Info).Contains(note)) << "still being typed";
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        EXPECT_TRUE(Get(Info).Contains(note)) << wrong;
        EXPECT_FALSE(Form().GetSheet().Get(id)->hasFocus());
        EXPECT_EQ(Get(id), wrong);
        Type(id, right);
        EXPECT_FALSE(Get(Info).Contains(note)) << right;
    }
    EXPECT_TRUE(User.Said.empty());
}

TEST_F(Buchungsformular, AnAccountTakesAlongWhatCanBeRead) {
    AddKonto(GetKonten(), "4210", "Miete");
    ShowWithKeys();
    Type(Date, "31.02.");
    Type(Amount, "350");
    Type(DebitPercentage, "x");
    Form().GetSheet().Focus(Debit);
    QTest::keyClicks(Form().GetSheet().GetEdit(Debit), QStringLiteral("4210"));
    EXPECT_EQ(Booking.Betrag_als_Zahl, 100);
    Form().GetSheet().Focus(Text);
    EXPECT_EQ(Booking.GetKonto(Soll), GetKonto("4210"));
    EXPECT_EQ(Booking.Betrag_als_Zahl, 350);
    EXPECT_EQ(Booking.Datum, COleDateTime(2024, 1, 31));
    EXPECT_EQ(Get(Date) + " " + Get(DebitPercentage), "31.02. x");
    EXPECT_TRUE(User.Said.empty());
    EXPECT_FALSE(Form().Commit());
}

TEST_F(Buchungsformular, ShowsWhatTheFormulaGivesBesideIt) {
    auto shown = [&] { return FromQt(Form().GetSheet().Get(Id::SBetrag)->findChild<QLabel*>()->text()); };
    EXPECT_EQ(shown(), "");
    Click(Id::Formel);
    for (auto [formula, gives] :
         {std::pair("B*3", "= 300,00"), {"1200 Bank", "= 1.200,00"}, {"1/0", "= ?"}, {"", ""}}) {
        Type(Id::SBetrag, formula);
        EXPECT_EQ(shown(), gives);
        EXPECT_EQ(Get(Amount), "100,00");
    }
    Type(Id::SBetrag, "B*3");
    Type(Amount, "7");
    EXPECT_EQ(shown(), "= 21,00");
    Click(Id::Formel);
    EXPECT_EQ(shown(), "");
}

TEST_F(Buchungsformular, TakesValuesFromAboveAtOnce) {
    EXPECT_FALSE(Form().GetSheet().Get(InheritsDate)->isVisibleTo(&Form()));
    Booking.Buchungstext = "Party";
    auto& below = AddBuchung(Booking, {2024, 2, 1}, "5", {}, {});
    Show(below);
    Type(Text, "lost");
    for (int box : {InheritsDate, InheritsText}) Click(box);
    EXPECT_EQ(Get(Date) + Get(Text), "$$$$");
    EXPECT_TRUE(Form().GetSheet().GetEdit(Date)->isReadOnly());
    EXPECT_EQ(below.GetDatum(), COleDateTime(2024, 1, 31));
    EXPECT_EQ(below.GetBuchungstext(), "Party");
    for (int box : {InheritsDate, InheritsText}) Click(box);
    EXPECT_EQ(Get(Date) + " " + Get(Text), "31.01.2024 Party");
}

TEST_F(Buchungsformular, AfterAClickTheTypingGoesOnWhereItWas) {
    ShowWithKeys();
    auto& sheet = Form().GetSheet();
    // After the click, Tab passes over a field that the button has just filled.
    for (auto& [field, clicked, next] : {std::tuple<int, int, int>(Text, Id::NewNumber, Amount),
                                         {Id::Belegnummer, Id::NewNumber, Amount},
                                         {Date, NextDay, Text},
                                         {Text, NextDay, Id::Belegnummer},
                                         {Amount, Id::ist_offener_Posten, Debit}}) {
        sheet.Focus(field);
        QTest::mouseClick(sheet.Get(clicked), Qt::LeftButton);
        EXPECT_TRUE(sheet.Get(field)->hasFocus()) << field;
        QTest::keyClick(sheet.Get(field), Qt::Key_Tab);
        EXPECT_TRUE(sheet.Get(next)->hasFocus()) << next;
    }
    // Tab also passes over it when another button was clicked since, and when other fields lie in between.
    sheet.Focus(Date);
    const CString date = Get(Date);
    for (int button : {Id::NewNumber, NextDay}) QTest::mouseClick(sheet.Get(button), Qt::LeftButton);
    for (int field : {Date, Text}) QTest::keyClick(sheet.Get(field), Qt::Key_Tab);
    EXPECT_TRUE(sheet.Get(Amount)->hasFocus());
    EXPECT_NE(Get(Date), date);
    QTest::keyClick(sheet.Get(Amount), Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(Get(Date), date);
    // Text that was marked before the click is still marked, so that typing replaces it.
    sheet.Focus(Date);
    QTest::mouseClick(sheet.Get(NextDay), Qt::LeftButton);
    QTest::keyClicks(sheet.Get(Date), QStringLiteral("0503"));
    EXPECT_EQ(Get(Date), "0503");
    // Only a box that opens a field moves the focus: into that field, and back when it is clicked again.
    sheet.Focus(Text);
    for (int field : {Id::SBetrag, Text}) {
        QTest::mouseClick(sheet.Get(Id::Formel), Qt::LeftButton, {}, {5, 5});
        EXPECT_TRUE(sheet.Get(field)->hasFocus()) << field;
    }
}

TEST_F(Buchungsformular, ButtonsWorkOnWhatIsShown) {
    // There is no 31st of February, nor a month after nonsense.
    Click(NextMonth);
    EXPECT_EQ(Get(Date), "29.02.2024");
    Type(Date, "32.12.2023");
    for (int button : {NextDay, NextMonth}) Click(button);
    EXPECT_EQ(Get(Date), "32.12.2023");
    Type(Date, "15.12.2023");
    Click(NextMonth);
    EXPECT_EQ(Get(Date), "15.01.2024");
    Click(NetToGross);
    EXPECT_EQ(Get(Amount), "100,00");
    Type(DebitPercentage, "19");
    auto& button = *Form().GetSheet().Get(NetToGross);
    button.setFocus();
    Click(NetToGross);
    EXPECT_EQ(Get(Amount), "119,00");
    // What the buttons have changed can be undone, in the field or from the button that still has the focus.
    Form().GetSheet().Get<QLineEdit>(Date)->undo();
    EXPECT_EQ(Get(Date), "15.12.2023");
    QTest::keyClick(&button, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(Get(Amount), "100,00");
}
