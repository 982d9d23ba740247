#include <gtest/gtest.h>

#include <QApplication>
#include <QClipboard>
#include <QTest>

#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "resources/dialogs/WebSession.h"
#include "resources/dialogs/WebUser.h"
#include "web/Webprojekt.h"

namespace {

class WebForms : public testing::Test, protected Webprojekt {};

TEST_F(WebForms, ReplaceAPasswordAsAWholeOrNotAtAll) {
    const auto form = CTreeFormView::Create(Kasse);
    auto& edit = *form->GetSheet().GetEdit(Dlg::WebUser::Passwort);
    const CString hash = Kasse.Passwort;
    QTest::keyClick(&edit, Qt::Key_Right);
    form->GetSheet().SetTextNotify(Dlg::WebUser::Vorname, "Eva");
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(std::tuple(Kasse.Passwort, Kasse.Automatisch_ausloggen), std::tuple(hash, "1:00"));

    QTest::keyClicks(&edit, QStringLiteral("neu"));
    EXPECT_FALSE(edit.displayText().contains(u'n'));
    EXPECT_EQ(form->GetPreview()->As<CWebUser>()->Passwort, hash);
    ASSERT_TRUE(form->Commit());
    EXPECT_TRUE(HasPassword(Kasse, "neu"));

    QApplication::clipboard()->setText(QStringLiteral("kopiert"));
    edit.setCursorPosition(3), edit.paste();
    ASSERT_TRUE(form->Commit());
    edit.SetTextNotify(CString(512, 'x'));
    EXPECT_FALSE(form->HandOver());
    EXPECT_EQ(User.Said.size(), 1u);
    EXPECT_TRUE(HasPassword(Kasse, "kopiert"));

    // The code page lacks the last letter: behind the mask it must not become a "?".
    const auto foreign = CTreeFormView::Create(Kasse);
    auto& masked = *foreign->GetSheet().GetEdit(Dlg::WebUser::Passwort);
    masked.insert(ToQt("Käse€") + QChar(0x436));
    EXPECT_FALSE(foreign->Commit());
    EXPECT_TRUE(HasPassword(Kasse, "kopiert"));
    masked.end(false), masked.backspace();
    ASSERT_TRUE(foreign->Commit());
    EXPECT_TRUE(HasPassword(Kasse, ToUtf8("Käse€")));

    const auto again = CTreeFormView::Create(Kasse);
    QTest::keyClick(again->GetSheet().GetEdit(Dlg::WebUser::Passwort), Qt::Key_Delete);
    ASSERT_TRUE(again->Commit());
    EXPECT_EQ(Kasse.Passwort, "");
}

TEST_F(WebForms, UndoBackToThePasswordThatIsSet) {
    const auto form = CTreeFormView::Create(Kasse);
    auto& edit = *form->GetSheet().GetEdit(Dlg::WebUser::Passwort);
    auto typeAndUndo = [&](const char* typed) {
        QTest::keyClicks(&edit, QString::fromUtf8(typed));
        QTest::keyClick(&edit, Qt::Key_Z, Qt::ControlModifier);
        EXPECT_TRUE(form->Commit());
        return Kasse.Passwort;
    };
    const CString hash = Kasse.Passwort;
    EXPECT_EQ(typeAndUndo(""), hash);
    EXPECT_EQ(typeAndUndo("xy"), hash);
    QTest::keyClick(&edit, Qt::Key_Backspace);
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(typeAndUndo("xy"), "");
}

TEST_F(WebForms, RefuseAPasswordThatWouldBeStoredAsAnother) {
    for (auto [pasted, taken] : {std::pair(u"zeile\r\n", true), {u"пароль", false}, {u"čaj", false}}) {
        const auto form = CTreeFormView::Create(Kasse);
        QApplication::clipboard()->setText(QString::fromUtf16(pasted));
        form->GetSheet().GetEdit(Dlg::WebUser::Passwort)->paste();
        EXPECT_EQ(form->Commit(), taken);
        EXPECT_TRUE(HasPassword(Kasse, "zeile"));
    }
    EXPECT_EQ(User.Said.size(), 2u);
}

TEST_F(WebForms, RefuseTimesThatCannotBeRead) {
    auto form = CTreeFormView::Create(Kasse);
    EXPECT_EQ(form->GetSheet().GetText(Dlg::WebUser::Automatisch_ausloggen), "01:00");
    for (auto [typed, taken, stored] :
         {std::tuple("130", true, "01:30"), {"12345", false, "01:30"}, {"25:00", false, "01:30"}, {"", true, ""}}) {
        form->GetSheet().SetTextNotify(Dlg::WebUser::Automatisch_ausloggen, typed);
        EXPECT_EQ(form->Commit(), taken) << typed;
        EXPECT_EQ(Kasse.Automatisch_ausloggen, stored) << typed;
    }
    form = CTreeFormView::Create(Session);
    form->GetSheet().SetTextNotify(Dlg::WebSession::LetzterZugriff, "gestern");
    EXPECT_FALSE(form->Commit());
    EXPECT_EQ(Session.LetzterZugriff, COleDateTime(2026, 1, 2, 13, 14, 15));
    EXPECT_EQ(User.Said.size(), 3u);
}

TEST_F(WebForms, KeepANameThatOnlyBeginsLikeThatOfAUser) {
    const auto form = CTreeFormView::Create(Session);
    form->GetSheet().SetTextNotify(Dlg::WebSession::Benutzer, "kasse 2");
    ASSERT_TRUE(form->Commit());
    EXPECT_EQ(Session.Benutzer.GetText(), "kasse 2");
    EXPECT_EQ(form->GetSheet().GetText(Dlg::WebSession::Benutzer), "kasse 2");
}

TEST_F(WebForms, OfferEachUserOnceAndInOrder) {
    const auto form = CTreeFormView::Create(Session);
    for (auto name : {"b", " Meier ", "", "A", "Meier"}) {
        auto& user = *InsertNew<CWebUser>(Users, {.Index = -1});
        ChangeEntry(user, [&] { user.Anmeldename = name; });
    }
    auto& picker = *form->GetSheet().Get<ReferencePicker>(Dlg::WebSession::Benutzer);
    picker.showPopup(), picker.hidePopup();
    CString offered;
    for (int i = 0; i < picker.count(); ++i) offered += FromQt(picker.itemText(i)) + ",";
    EXPECT_EQ(offered, "A,b,kasse,Meier,");
}

}  // namespace
