#include <gtest/gtest.h>

#include <QAbstractButton>

#include "bookings/Books.h"
#include "controls/CTreeFormView.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"

namespace {

constexpr int InsertNext = 113;
constexpr int Date = 5551, NextMonth = 5530, Text = 5549, Amount = 5515, NetToGross = 5513, FindText = 5518;
constexpr int InheritsDate = 5517, InheritsText = 5511, Accepted = 5506;
constexpr int Debit = 5544, DebitPercentage = 5532, DebitSplit = 5537;

class Buchungsformular : public testing::Test, protected Books {
protected:
    Buchungsformular() { Show(Booking); }

    void Show(CBuchung& booking) {
        booking.IstNeu = false;
        booking.SetNewEntry(false);
        m_form = CTreeFormView::Create(booking);
    }
    CTreeFormView& Form() { return *m_form; }
    void Type(int id, const CString& text) { m_form->GetSheet().SetTextNotify(id, text); }
    void Click(int id) { m_form->GetSheet().Get<QAbstractButton>(id)->click(); }
    CString Get(int id) { return m_form->GetSheet().GetText(id); }

    ScriptedUser User;
    CBuchungsgruppe& Group = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    CBuchung& Booking = AddBuchung(Group, {2024, 1, 31}, "100", {}, {});

private:
    std::unique_ptr<CTreeFormView> m_form;
};

}  // namespace

TEST_F(Buchungsformular, WhatIsRefusedStopsTheNextBookingToo) {
    struct Case {
        int Id;
        const char *Entered, *Message;
    };
    for (auto& [id, entered, message] :
         {Case{Date, "nonsense", "The entered date is not valid. "},
          Case{Date, "$$", "The entered date is not valid. "}, Case{DebitPercentage, "19", "missing split account"},
          Case{DebitPercentage, "-100", "missing split account"},
          Case{DebitSplit, "1776", "Invalid Split-percentage. "}}) {
        Show(Booking);
        Type(id, entered);
        EXPECT_THROW(Form().OnCommand(InsertNext), CUserException);
        EXPECT_EQ(User.Said.back(), message) << entered;
        EXPECT_EQ(Group.Buchungen.GetCount(), 1u);
        EXPECT_EQ(Booking.Datum, COleDateTime(2024, 1, 31));
    }
    Show(Booking);
    Form().OnCommand(InsertNext);
    EXPECT_EQ(Group.Buchungen.GetCount(), 2u);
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

    Click(Accepted);
    Show(Booking);
    EXPECT_FALSE(Form().GetSheet().Get(Accepted)->isEnabled());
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

TEST_F(Buchungsformular, ButtonsWorkOnWhatIsShown) {
    // There is no 31st of February, nor a month after nonsense.
    for (int i = 0; i < 2; ++i) {
        Click(NextMonth);
        EXPECT_EQ(Get(Date), "??.??.????");
    }
    Type(Date, "15.12.2023");
    Click(NextMonth);
    EXPECT_EQ(Get(Date), "15.01.2024");
    Click(NetToGross);
    EXPECT_EQ(Get(Amount), "100,00");
    Type(DebitPercentage, "19");
    Click(NetToGross);
    EXPECT_EQ(Get(Amount), "119,00");
}
