#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "controls/CTreeFormView.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Umbuchung__prozentual_.h"

using namespace Dlg::Umbuchung__prozentual_;

TEST(Umbuchungsformular, WantsANameBothAccountsAndAPercentage) {
    const CString Required = "Input required", Invalid = "Invalid percentage. ";
    const struct {
        std::vector<std::pair<int, CString>> Entered;
        int Refused;
        CString Message;
    } cases[] = {{{{Habenkonto, ""}, {Bezeichnung, ""}}, Bezeichnung, Required},
                 {{{Sollkonto, ""}, {Habenkonto, ""}}, Habenkonto, Required},
                 {{{Prozentsatz, "0"}, {Sollkonto, " "}}, Sollkonto, Required},
                 {{{Prozentsatz, ""}}, Prozentsatz, Invalid},
                 {{{Prozentsatz, "x"}}, Prozentsatz, Invalid},
                 {{{Prozentsatz, "0,001"}}, Prozentsatz, Invalid},
                 {{{Prozentsatz, "-100"}}, Prozentsatz, Invalid},
                 {{{Prozentsatz, "-7"}}, 0, ""}};
    Beispielprojekt books;
    auto& tax = Books::AddUmbuchung(books.Book({2024, 5, 1}, "93", "4240", "1200"), 19, "1576", "4240");
    for (auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ScriptedUser user;
        const auto form = CTreeFormView::Create(tax);
        for (auto& [id, text] : c.Entered) form->GetSheet().SetTextNotify(id, text);
        EXPECT_EQ(form->Commit(), !c.Refused);
        EXPECT_EQ(tax.Prozentsatz, c.Refused ? 19 : -7);
        if (!c.Refused) continue;
        EXPECT_EQ(user.Said, std::vector{c.Message});
        EXPECT_TRUE(form->GetSheet().Get(c.Refused)->isAncestorOf(form->focusWidget()));
    }
}
