#include <gtest/gtest.h>

#include <QAbstractButton>

#include "controls/CTreeFormView.h"
#include "forms/Briefprojekt.h"
#include "resources/dialogs/Formular_Bitmap.h"
#include "resources/dialogs/Formular_Text.h"
#include "resources/dialogs/Formularbedingung.h"

namespace {

class FormularForms : public testing::Test, protected Briefprojekt {};

TEST_F(FormularForms, LeaveAloneWhatTheyCannotShow) {
    auto& text = Get<CFormular_Text>();
    auto form = CTreeFormView::Create(text);
    form->GetSheet().SetTextNotify(Dlg::Formular_Text::y, "3.5");
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(std::tuple(text.x, text.y, text.Ausrichtung), std::tuple(2.504, 3.5, 7));

    form->GetSheet().SetTextNotify(Dlg::Formular_Text::Schriftgrose, "10,5");
    EXPECT_FALSE(form->Commit());
    EXPECT_EQ(text.Schriftgrose, 11);

    auto& condition = Get<CFormularbedingung>();
    form = CTreeFormView::Create(condition);
    form->GetSheet().SetTextNotify(Dlg::Formularbedingung::Text2, "9");
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(condition.Text2, "9");
    EXPECT_EQ(condition.Relation, 2);
}

TEST_F(FormularForms, KeepTheWidthOfAPictureThatIsIsometricAgain) {
    using namespace Dlg::Formular_Bitmap;
    auto& picture = Get<CFormular_Bitmap>();
    const auto form = CTreeFormView::Create(picture);
    auto& sheet = form->GetSheet();
    EXPECT_TRUE(sheet.GetEdit(Breite)->isReadOnly());
    sheet.Get<QAbstractButton>(nicht_isometrisch)->click();
    EXPECT_TRUE(picture.nicht_isometrisch);
    EXPECT_FALSE(sheet.GetEdit(Breite)->isReadOnly());
    sheet.SetTextNotify(Breite, "6");
    sheet.Get<QAbstractButton>(nicht_isometrisch)->click();
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(picture.Breite, 6);
}

}  // namespace
