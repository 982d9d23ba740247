#include <gtest/gtest.h>

#include <QAbstractButton>

#include "Beispielprojekt.h"
#include "controls/CTreeFormView.h"
#include "reports/CBericht_offene_Posten.h"
#include "reports/COrdner_Bericht.h"
#include "resources/dialogs/Bericht_offene_Posten.h"

namespace {

using namespace Dlg::Bericht_offene_Posten;

TEST(OpenItemsForm, KeepsAColumnForEachFolderThatExists) {
    Beispielprojekt books;
    auto& report = *InsertNew<CBericht_offene_Posten>(*InsertNew<COrdner_Bericht>(books.Projekt));
    auto columns = [&] {
        CString text;
        for (auto& [name, shown, length] : report.OPklassifizierungpArray)
            text += (shown ? "+" : "-") + name + std::to_string(length);
        return text;
    };
    report.OPklassifizierungpArray = {{"Gone", true, 3}, {"Kostenstelle", true, 5}};
    const auto form = CTreeFormView::Create(report);
    ControlSheet& sheet = form->GetSheet();
    EXPECT_EQ(sheet.GetText(LengthEdit) + sheet.GetText(LengthEdit + 2), "405");
    EXPECT_TRUE(sheet.GetEdit(LengthEdit)->isReadOnly());
    form->OnCommitted();
    EXPECT_EQ(columns(), "+Kostenstelle5");

    books.Document.SetModifiedFlag(false);
    sheet.SetTextNotify(LengthEdit + 2, "12");
    sheet.Get<QAbstractButton>(ShowBox + 2)->click();
    sheet.Get<QAbstractButton>(ShowBox)->click();
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(columns(), "+Bereich40-Kostenstelle12");
    EXPECT_TRUE(books.Document.IsModified());
}

}  // namespace
