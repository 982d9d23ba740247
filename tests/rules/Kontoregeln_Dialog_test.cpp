// The forms of an account's rules, and rules at work in the main frame.
#include <gtest/gtest.h>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/CProjectTree.h"
#include "app/InTheFrame.h"
#include "app/ProjectWindow.h"
#include "bookings/Books.h"
#include "controls/CTreeEntryListctrl.h"
#include "controls/CTreeFormView.h"
#include "panes/DockPanes.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Buchung.h"
#include "resources/dialogs/Wenn_als_Sollkonto_verwendet.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/pictures.h"
#include "rules/Kontoregeln.h"
#include "util/Guards.h"
#include "util/Options.h"

namespace {

namespace Id = Dlg::Wenn_als_Sollkonto_verwendet;
constexpr int Other = Id::Haben, DebitSplit = Id::SollSplit, DebitPercentage = Id::Soll_Split__,
              CreditSplit = Id::HabenSplit, CreditPercentage = Id::Haben_Split__;

class Regelformular : public testing::Test, protected Books {
protected:
    Regelformular() {
        AddKonto(GetKonten(), "1200", "Bank");
        AddKonto(Steuern, "1576", "Vorsteuer");
        m_frame.show();
        m_window = &m_frame.AddProject(std::move(Owned));
        m_frame.ShowPane(Pane::Meldungen);
        m_frame.activateWindow();
        QApplication::processEvents();
    }

    bool Select(CTreeEntry& entry) { return m_window->GetTree().SelectEntry(entry); }
    ControlSheet& Sheet() { return m_window->GetForm().GetSheet(); }
    void Type(int id, const CString& text) { Sheet().SetTextNotify(id, text); }
    CString GetCodes() {
        QApplication::processEvents();
        CString codes;
        for (auto& row : GetPaneList(Pane::Meldungen).GetRows()) codes += row.Cells[0].Text;
        return codes;
    }

    CKonto &Waren = AddKonto(GetKonten(), "4400", "Waren"), &Steuern = AddKonto(GetKonten(), "1500", "Steuern");
    CBuchungsgruppe& Gruppe = *InsertNew<CBuchungsgruppe>(GetBuchungen());
    ScopedValue<COptions> Options{g_Options, COptions()};
    OwnSettings m_settings;
    ScriptedUser User;
    CMainFrame m_frame;
    ProjectWindow* m_window;
};

}  // namespace

TEST_F(Regelformular, RefusesRulesThatCouldNotBeUsed) {
    struct Case {
        int Command;
        std::vector<std::pair<int, CString>> Typed;
        int Refused = 0;
        CString Message = {};
    };
    const CString percentage = "Invalid Split-percentage. ", account = "No account is select. ";
    std::vector<Case> cases = {
        {Cmd::RulesNewIfDebit, {{DebitPercentage, "19"}}, DebitSplit, account},
        {Cmd::RulesNewIfCredit, {}, Other, account},
        {Cmd::RulesNewIfSplit, {}, DebitPercentage, "Input required"},
        {Cmd::RulesNewIfSplit, {{DebitPercentage, "-100"}}, DebitPercentage, percentage},
        {Cmd::RulesNewIfSplit, {{DebitPercentage, "7"}}},
    };
    for (int command : {Cmd::RulesNewIfDebit, Cmd::RulesNewIfCredit}) {
        cases.push_back({command, {{DebitSplit, "1576"}, {CreditSplit, "1576"}}, DebitPercentage, percentage});
        cases.push_back({command, {{CreditSplit, "1576"}}, CreditPercentage, percentage});
        cases.push_back({command, {{CreditSplit, "1576"}, {CreditPercentage, "-100"}}, CreditPercentage, percentage});
        cases.push_back({command, {{CreditSplit, "1576"}, {CreditPercentage, "-3"}}});
        cases.push_back({command, {{Other, "1200"}, {CreditPercentage, "7"}}});
    }
    auto& folder = GetRegelordner(Waren);
    for (auto& [command, typed, refused, message] : cases) {
        SCOPED_TRACE(testing::PrintToString(typed));
        ASSERT_TRUE(Select(folder));
        m_frame.SendCommand(command);
        auto& rule = *m_window->GetSelectedEntry();
        for (auto& [id, text] : typed) Type(id, text);
        User.Said.clear();
        EXPECT_EQ(Select(folder), !refused);
        if (!refused) continue;
        EXPECT_EQ(User.Said, std::vector{message});
        EXPECT_TRUE(Sheet().Get(refused)->hasFocus());
        DeleteEntry(rule);
    }
}

TEST_F(Regelformular, ABookingIsCompletedWhileItIsTypedAndMendedWhenItIsLeft) {
    using namespace Dlg::Buchung;
    AddKontoregel(Waren, Soll, "1200", {"1576", 16});
    AddSplitregel(Steuern, 19);
    ASSERT_TRUE(Select(Gruppe));
    m_frame.SendCommand(Cmd::NewBuchung);
    auto& booking = *Gruppe.Buchungen.First();
    Type(Sollkonto, "4400"), Type(Betrag_als_Zahl, "119");
    m_frame.SendCommand(Cmd::ApplyRules);
    EXPECT_EQ(Sheet().GetText(Habenkonto), "1200 Bank");
    EXPECT_EQ(Sheet().GetText(Soll_Splitkonto), "1576 Vorsteuer");
    EXPECT_EQ(Sheet().GetText(Soll_Split), "19,00");
    EXPECT_EQ(GetBuch().GetSalden(Steuern).GetNeu(), 1900);

    // With an empty percentage, the form could not be left.
    Type(Soll_Split, "");
    m_frame.SendCommand(Cmd::ApplyRules);
    EXPECT_EQ(Sheet().GetText(Soll_Split), "19,00");
    EXPECT_TRUE(User.Said.empty());

    Type(Soll_Split, "7");
    ASSERT_TRUE(Select(Gruppe) && Select(booking));
    EXPECT_EQ(booking.GetImage(), Img::Buchung::BreaksRule);
    EXPECT_EQ(GetCodes(), "41");
    EXPECT_TRUE(Sheet().GetText(Hinweis).Contains("Split-percentage must be 19,00%!"));

    // Just looking at a booking does not correct it.
    g_Options.Regeln_automatisch_anwenden = true;
    ASSERT_TRUE(Select(Gruppe) && Select(booking));
    EXPECT_EQ(booking.Split[Soll], 7);

    // The click that leaves the booking selects the account, although the rules bring new rows into the tree meanwhile.
    ASSERT_TRUE(Select(Gruppe));
    m_frame.SendCommand(Cmd::NewBuchung);
    auto& next = static_cast<CBuchung&>(*m_window->GetSelectedEntry());
    Type(Sollkonto, "4400"), Type(Betrag_als_Zahl, "119");
    for (auto name : {"A", "B"}) AddMuster(Waren.Ordner_Regel[0].Sollregeln[0], name);
    ASSERT_TRUE(Select(Waren));
    EXPECT_EQ(next.Split[Soll], 19);
    EXPECT_EQ(next.AbhaengigeBuchungen.GetCount(), 2u);
}
