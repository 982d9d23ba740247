#include <QTest>

#include "Beispielprojekt.h"
#include "app/CMainFrame.h"
#include "app/ProjectWindow.h"
#include "controls/AnswerDialog.h"
#include "controls/CTreeFormView.h"
#include "tree/Session.h"

using namespace Qt::StringLiterals;

namespace {

// Saves a picture to look at, in the folder that GALLERY names.
void Show(QWidget& window, const QString& name) {
    if (qEnvironmentVariableIsSet("GALLERY"))
        window.grab().save(qEnvironmentVariable("GALLERY") + u'/' + name + u".png"_s);
}

class KontenImFenster : public testing::Test, protected Beispielprojekt {
protected:
    KontenImFenster() {
        Frame.show();
        Frame.AddProject(std::move(Owned));
        Frame.activateWindow();
        QApplication::processEvents();
    }
    void Select(CKonto& konto) {
        Document.UpdateAllViews({.What = Hint::Mark, .Entry = &konto});
        QApplication::processEvents();
    }
    CMainFrame Frame;
};

TEST_F(KontenImFenster, ATakenNumberIsAskedAboutUntilItIsUnique) {
    auto& bank = Konto("1200");
    Select(bank);
    auto form = Frame.findChild<CTreeFormView*>();
    form->GetSheet().SetTextNotify(5522, "1210");
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        EXPECT_EQ(sheet.GetText(5500), "Account Bank: The account number 1210 is already used. ");
        EXPECT_TRUE(sheet.GetEdit(5502)->isReadOnly());
        sheet.Get<QAbstractButton>(5503)->click();
        sheet.SetTextNotify(5502, "1250");
        Show(dialog, u"number"_s);
        Press(dialog, u"OK"_s);
    });
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(bank.ID, "1250");
    EXPECT_EQ(form->GetSheet().GetText(5522), "1250");
}

TEST_F(KontenImFenster, ANameThatABookedAccountHasIsRefused) {
    ScriptedUser user;
    auto &taken = AddKonto(GetKonten(), "", "Geldkassette"), &other = AddKonto(GetKonten(), "", "Neu");
    Book({2024, 5, 1}, "100", "Geldkassette", "9000");
    Select(other);
    auto form = Frame.findChild<CTreeFormView*>();
    form->GetSheet().SetTextNotify(5524, " Geldkassette ");
    EXPECT_FALSE(form->Commit());
    ASSERT_EQ(user.Said.size(), 1u);
    EXPECT_TRUE(user.Said[0].Contains("\"Geldkassette\" already")) << user.Said[0];
    form->GetSheet().SetTextNotify(5522, "1650");
    EXPECT_TRUE(form->Commit());

    // A duplicate name that a file has brought does not keep the user in the form.
    Select(Konto("1200"));
    ChangeEntry(other, [&] { other.ID = ""; });
    Select(taken);
    form = Frame.findChild<CTreeFormView*>();
    form->GetSheet().SetTextNotify(5517, "Remark");
    EXPECT_TRUE(form->Commit());
    EXPECT_EQ(user.Said.size(), 1u);
}

TEST_F(KontenImFenster, MarkedAccountsAreGrouped) {
    EXPECT_FALSE(Frame.SendCommand(6073)) << "no account is selected";
    Select(Konto("4910"));
    EXPECT_TRUE(Frame.SendCommand(6064));
    Select(Konto("4970"));
    EXPECT_TRUE(Frame.SendCommand(6069));
    Show(Frame, u"marked"_s);
    InNextDialog([](QDialog& dialog, ControlSheet& sheet) {
        EXPECT_FALSE(sheet.Get(1001)->isVisible());
        sheet.Get<QAbstractButton>(1000)->click();
        EXPECT_TRUE(sheet.Get(1001)->isVisible());
        EXPECT_EQ(sheet.GetText(1001), "Porto");
        sheet.SetTextNotify(1001, "Büro");
        Show(dialog, u"group"_s);
        Press(dialog, u"OK"_s);
    });
    EXPECT_TRUE(Frame.SendCommand(6073));
    QApplication::processEvents();
    Show(Frame, u"grouped"_s);
    EXPECT_EQ(Konto("4910").GetParent()->GetCaption(), "4910 - 4970 Büro");
    EXPECT_EQ(g_Session.SelectedEntry.get(), Konto("4910").GetParent());
}

}  // namespace
