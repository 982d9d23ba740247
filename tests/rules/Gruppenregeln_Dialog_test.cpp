#include <gtest/gtest.h>

#include "controls/CTreeFormView.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Eingeschrankter_Datumsbereich.h"
#include "resources/dialogs/Soll__Habenkonto_ubernehmen.h"
#include "rules/CEingeschrankter_Datumsbereich.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"

TEST(Gruppenregelformular, NoTypingOpensABound) {
    using namespace Dlg::Eingeschrankter_Datumsbereich;
    const COleDateTime first(2024, 1, 1), last(2024, 12, 31);
    const char *invalid = "The entered date is not valid. ", *order = "A max. date must be greater than a min. date. ";
    struct Case {
        int Id;
        const char *Entered, *Message;
    };
    CEingeschrankter_Datumsbereich rule;
    rule.Min__Datum = first, rule.Max__Datum = last;
    for (auto& [id, entered, message] : {Case{Min__Datum, "", "Input required"},
                                         {Max__Datum, " ", "Input required"},
                                         {Max__Datum, "31.02.2024", invalid},
                                         {Min__Datum, "$$", invalid},
                                         {Max__Datum, "01.01.2024", order},
                                         {Min__Datum, "01.01.2025", order}}) {
        ScriptedUser user;
        auto form = CTreeFormView::Create(rule);
        form->GetSheet().SetTextNotify(id, entered);
        EXPECT_FALSE(form->Commit()) << entered;
        EXPECT_EQ(user.Said, std::vector<CString>{message}) << entered;
        EXPECT_TRUE(rule.Min__Datum == first && rule.Max__Datum == last);
    }

    rule.Min__Datum = rule.Max__Datum = COleDateTime::Null();
    auto form = CTreeFormView::Create(rule);
    EXPECT_TRUE(form->Commit());
    form->GetSheet().SetTextNotify(Max__Datum, "31.12.2024");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(rule.GetCaption(), "-31.12.2024");
}

TEST(Gruppenregelformular, ATakeOverNeedsOneAccount) {
    CSoll__Habenkonto_ubernehmen rule;
    rule.Konten[Haben].Id = 7;
    ScriptedUser user;
    auto form = CTreeFormView::Create(rule);
    EXPECT_FALSE(form->Commit());
    EXPECT_EQ(user.Said, std::vector<CString>{"No account is select. "});
    form->GetSheet().SetTextNotify(Dlg::Soll__Habenkonto_ubernehmen::Habenkonto, "1200 Bank");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(rule.GetProperty("HabenId"), "1200");
    EXPECT_EQ(rule.Konten[Haben].Id, 0);
}
