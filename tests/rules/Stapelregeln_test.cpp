#include <gtest/gtest.h>

#include "Beispielprojekt.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "resources/menus.h"
#include "rules/CEingeschrankter_Datumsbereich.h"
#include "rules/CKonto_ausschliesen.h"
#include "rules/COrdner_Regel_Buchungsgruppe.h"
#include "rules/CSoll__Habenkonto_ubernehmen.h"
#include "rules/Regeln.h"
#include "tree/Paste.h"

TEST(Stapelregeln, AreMadePastedAndDroppedButNeverAsked) {
    Beispielprojekt books;
    auto& batch = *InsertNew<CBuchungsstapel>(*InsertNew<COrdner_Buchungsstapel>(books.Projekt));
    auto& group = *InsertNew<CBuchungsgruppe>(books.GetBuchungen());
    auto& folder = *InsertNew<COrdner_Regel_Buchungsgruppe>(group);
    const std::pair<int, ChildArray*> lists[] = {{Cmd::BatchNewDateRange, &batch.Datumsbereiche},
                                                 {Cmd::BatchNewTakeAccounts, &batch.Ubernahmen},
                                                 {Cmd::BatchNewExcludeAccount, &batch.Ausschlusse}};
    for (auto [command, list] : lists) {
        batch.OnCommand(command);
        ASSERT_EQ(list->GetCount(), 1u);
        auto& rule = list->At(0);
        rule.SetProperty("Haben", "1200"), rule.SetProperty("Konto", "4210");
        auto inGroup = PasteData(folder, *rule.CreateDataSource());
        ASSERT_TRUE(inGroup);
        EXPECT_TRUE(PasteData(batch, *inGroup->CreateDataSource()));
        EXPECT_TRUE(DropEntry(batch, *inGroup, false));
        EXPECT_EQ(list->GetCount(), 3u);
    }

    auto& booking = books.AddBuchung(group, {2020, 4, 1}, "5", "4210", "");
    auto breaksRule = [&] {
        CttCheckRegelBuchungsgruppe check;
        check.Buchung = &booking;
        return !Ask(booking, check).Ok;
    };
    EXPECT_EQ(booking.GetKontoText(Haben), "");
    EXPECT_FALSE(breaksRule());
    ASSERT_TRUE(DropEntry(folder, batch.Ausschlusse[0], false));
    EXPECT_TRUE(breaksRule());
}
