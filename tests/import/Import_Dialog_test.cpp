#include <QAbstractItemView>
#include <QTest>

#include "Importe.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Import_Feld.h"
#include "resources/dialogs/Import_aus_Textdatei.h"

using Importformulare = Importe;

TEST_F(Importformulare, ColumnIsPickedByItsPlace) {
    using namespace Dlg::Import_Feld;
    Write("Meine Bank\n");
    auto& field = Define(Bank).Felder[0];
    const auto form = CTreeFormView::Create(field);
    form->show();
    auto& picker = *form->GetSheet().Get<ReferencePicker>(Spaltenname_in_Textdatei);
    form->GetSheet().FocusFirst();
    EXPECT_TRUE(form->focusWidget() && picker.isAncestorOf(form->focusWidget())) << "not in the field's name";
    picker.showPopup();
    EXPECT_EQ(picker.count(), 1);
    // The user takes the line above the names away.
    Write(ToUtf8("Betrag;\"Währung; Art\";Betrag\n1;2;3\n"));
    for (auto [steps, column, name] : {std::tuple(1, 1, "Betrag"), {2, 3, "Betrag"}, {0, 3, "Betrag"}}) {
        picker.showPopup();
        ASSERT_EQ(picker.count(), 3);
        for (int i = 0; i < steps; ++i) QTest::keyClick(picker.view(), Qt::Key_Down);
        QTest::keyClick(picker.view(), Qt::Key_Return);
        EXPECT_EQ(field.Spalte_in_Textdatei, column);
        EXPECT_EQ(field.Spaltenname_in_Textdatei, name);
    }

    // The name of the column follows a number that is typed.
    form->GetSheet().Get<QLineEdit>(Spalte_in_Textdatei)->setFocus();
    form->GetSheet().SetTextNotify(Spalte_in_Textdatei, "2");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(field.Spaltenname_in_Textdatei, "Währung; Art");

    // A typed name, or a part of one, stands for the first column that begins with it.
    for (auto [typed, column, name] :
         {std::tuple("währ", 2, "Währung; Art"), {"Betrag", 1, "Betrag"}, {"Tag", 1, "Tag"}, {"", 0, ""}}) {
        form->GetSheet().SetTextNotify(Spaltenname_in_Textdatei, typed);
        Q_EMIT picker.GetEdit().editingFinished();
        EXPECT_TRUE(form->Commit());
        EXPECT_EQ(field.Spaltenname_in_Textdatei, name);
        EXPECT_EQ(field.Spalte_in_Textdatei, column);
        const auto labels = form->findChildren<QLabel*>();
        EXPECT_EQ(std::ranges::any_of(labels,
                                      [](auto label) {
                                          return label->text().contains(QStringLiteral("no such column")) &&
                                                 !label->isHidden();
                                      }),
                  field.Spaltenname_in_Textdatei == "Tag");
    }
}

TEST_F(Importformulare, ColumnsOfAnExportAreFoundByThemselves) {
    using namespace Dlg::Import_aus_Textdatei;
    // A spreadsheet may write empty columns behind the table, and the user may have added a column.
    for (auto [header, exported] : {std::pair("ID;Amount;Description\n", false),
                                    {"ID;Date;Amount\n", false},
                                    {"ID;Amount;Date (short form);\n", true},
                                    {"ID;Amount;Debit account number;Checked by me\n", true}}) {
        Write(header);
        auto& import = Define(Bank);
        const auto form = CTreeFormView::Create(import);
        QTest::keyClick(form->GetSheet().Get(Textdatei_enthalt_eine_Kopfzeile), Qt::Key_Space);
        EXPECT_TRUE(form->Commit());
        EXPECT_EQ(Feld(import, "Amount").Spalte_in_Textdatei, exported ? 2 : 0);
        EXPECT_EQ(Feld(import, "ID").HasSource(), exported);
        EXPECT_FALSE(Feld(import, "Comment").HasSource());
    }
}

TEST_F(Importformulare, ChangingAnImportPermitsItAndLookingDoesNot) {
    using namespace Dlg::Import_aus_Textdatei;
    auto& import = Define(Bank);
    import.Programm_vor_Import_starten = true, import.Programm = "holen";
    const auto form = CTreeFormView::Create(import);
    EXPECT_TRUE(form->Commit());
    EXPECT_FALSE(Document.GetPermissions().Ask(import.GetOutsideAction()));

    User.Files = {"/opt/meine bank/holen"};
    QTest::mouseClick(form->GetSheet().Get(ChooseProgram), Qt::LeftButton);
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(import.Programm, "\"/opt/meine bank/holen\"");
    EXPECT_TRUE(Document.GetPermissions().Ask(import.GetOutsideAction()));
}
