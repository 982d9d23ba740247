#include "controls/CTreeFormView.h"

#include <QClipboard>
#include <QListView>
#include <QMenu>
#include <QMimeData>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>

#include "accounts/CKonto.h"
#include "accounts/COrdner_Konten.h"
#include "controls/DataFormats.h"
#include "controls/Exchange.h"
#include "controls/Look.h"
#include "controls/SetupDialog.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/dialogs/Konto.h"
#include "resources/dialogs/Konto_suchen_und_ersetzen.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/Session.h"
#include "util/Guards.h"

class Form : public testing::Test {
protected:
    Form() {
        auto& project = m_document.GetRoot<CProjekt>();
        auto folder = project.Ordner_Konten.First();
        m_account = InsertNew<CKonto>(folder ? *folder : *InsertNew<COrdner_Konten>(project));
        ChangeEntry(*m_account, [&] {
            m_account->ID = "1200";
            m_account->Bezeichnung = "Bank";
        });
        m_account->SetNewEntry(false);
        m_document.SetModifiedFlag(false);
        m_form = CTreeFormView::Create(*m_account);
        m_form->resize(700, 600);
        m_form->show();
    }
    void Type(int id, const QString& text) {
        auto edit = m_form->GetSheet().GetEdit(id);
        edit->selectAll();
        QTest::keyClicks(edit, text);
    }

    CTreeDocument m_document;
    CKonto* m_account;
    std::unique_ptr<CTreeFormView> m_form;
};

TEST_F(Form, TypedTextReachesTheEntryWhenItIsLeft) {
    auto& sheet = m_form->GetSheet();
    EXPECT_EQ(sheet.GetText(5522), "1200");
    Type(5524, QStringLiteral("Giro"));
    EXPECT_EQ(m_account->Bezeichnung, "Bank");
    EXPECT_EQ(m_form->GetPreview()->GetCaption(), "1200 Giro");
    EXPECT_TRUE(m_form->IsModified());
    EXPECT_FALSE(m_document.IsModified());

    // A reload shows what is new elsewhere, and leaves the typed text alone.
    ChangeEntry(*m_account, [&] { m_account->Externe_ID = "X", m_account->Bezeichnung = "Kasse"; });
    m_form->Reload();
    EXPECT_EQ(sheet.GetText(5519), "X");
    EXPECT_EQ(sheet.GetText(5524), "Giro");

    EXPECT_TRUE(m_form->Commit());
    EXPECT_EQ(m_account->Bezeichnung, "Giro");
    EXPECT_FALSE(m_form->IsModified());
    EXPECT_TRUE(m_document.IsModified());
}

TEST_F(Form, TheFirstTextTypedAgainIsEnteredOnceTheEntryHasAnother) {
    Type(5524, QStringLiteral("Giro"));
    ChangeEntry(*m_account, [&] { m_account->Bezeichnung = "Kasse"; });
    m_form->Reload();
    Type(5524, QStringLiteral("Bank"));
    EXPECT_TRUE(m_form->Commit());
    EXPECT_EQ(m_account->Bezeichnung, "Bank");
}

TEST_F(Form, ABoxWritesItsFieldAtOnceAndTheOthersWait) {
    auto& sheet = m_form->GetSheet();
    Type(5524, QStringLiteral("Giro"));
    sheet.Get<QAbstractButton>(5511)->click();
    EXPECT_EQ(m_account->Schatzwert_erstellen, sheet.IsChecked(5511));
    EXPECT_EQ(m_account->Bezeichnung, "Bank");
    if (!m_account->Schatzwert_erstellen) sheet.Get<QAbstractButton>(5511)->click();
    // Of the radio buttons one is on, in the form and in the entry.
    sheet.Get<QAbstractButton>(5503)->click();
    EXPECT_TRUE(m_account->Einen_festen_Wert_verwenden);
    EXPECT_FALSE(m_account->Trend);
    EXPECT_FALSE(sheet.GetEdit(5502)->isReadOnly());
    EXPECT_TRUE(sheet.GetEdit(5507)->isReadOnly());
    // A change to another page stores what was typed.
    sheet.Get<QTabWidget>(5523)->setCurrentIndex(1);
    EXPECT_EQ(m_account->Bezeichnung, "Giro");
}

TEST_F(Form, NothingIsWrittenOnceTheInputIsDropped) {
    Type(5524, QStringLiteral("Giro"));
    m_form->DropInput();
    EXPECT_TRUE(m_form->Commit());
    EXPECT_EQ(m_account->Bezeichnung, "Bank");
    DeleteEntry(*m_account);
    EXPECT_EQ(m_form->GetEntry(), nullptr);
    EXPECT_TRUE(m_form->Commit());
    m_form->Reload();
}

TEST(Edits, AnEmptyClipboardCanBePasted) {
    QApplication::clipboard()->setMimeData(new QMimeData);
    CMemoEdit memo;
    memo.SetText("Rent");
    QTest::keyClick(&memo, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(memo.GetText(), "Rent");
}

TEST(Edits, OneLineTakesNoLineBreaks) {
    for (auto [pasted, shown] : {std::pair("B 27\n", "B 27"), {"a\r\nb\r\n", "a b"}, {"\n", ""}}) {
        QApplication::clipboard()->setText(QString::fromLatin1(pasted));
        CNotifyChangeEdit edit;
        QTest::keyClick(&edit, Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(edit.GetText(), shown);
    }
}

TEST(Edits, TakeTextsButNoEntry) {
    CKonto account;
    account.Bezeichnung = "Bank";
    for (bool entry : {false, true}) {
        auto data = entry ? ToMimeData(*account.CreateDataSource()) : std::make_unique<QMimeData>();
        if (!entry) data->setText(QStringLiteral("Rent"));
        ASSERT_TRUE(data->hasText());
        CNotifyChangeEdit line;
        CMemoEdit memo;
        for (QWidget* field : {static_cast<QWidget*>(&line), memo.viewport()}) {
            QDragEnterEvent enter({}, Qt::CopyAction, data.get(), Qt::LeftButton, {});
            QApplication::sendEvent(field, &enter);
            EXPECT_EQ(enter.isAccepted(), !entry);
        }
        QApplication::clipboard()->setMimeData(data.release());
        for (QWidget* field : {static_cast<QWidget*>(&line), static_cast<QWidget*>(&memo)}) {
            QTest::keyClick(field, Qt::Key_V, Qt::ControlModifier);
            QMetaObject::invokeMethod(field, "paste");
        }
        EXPECT_EQ(line.GetText() + " " + memo.GetText(), entry ? " " : "RentRent RentRent");
    }
}

TEST(Edits, TypingReplacesATextThatTabHasLedTo) {
    for (auto [text, typed] : {std::pair("Rent", "x"), {"Rent\r\nMay", "Rent\r\nMayx"}}) {
        CMemoEdit memo;
        memo.SetText(text);
        QFocusEvent in(QEvent::FocusIn, Qt::TabFocusReason);
        QApplication::sendEvent(&memo, &in);
        QTest::keyClicks(&memo, QStringLiteral("x"));
        EXPECT_EQ(memo.GetText(), typed);
    }
}

TEST(Edits, AHalfTypedAmountGoesOnAfterALookElsewhere) {
    for (const auto& [reason, stays] : {std::pair(Qt::ActiveWindowFocusReason, true),
                                        {Qt::MenuBarFocusReason, true},
                                        {Qt::PopupFocusReason, true},
                                        {Qt::TabFocusReason, false}}) {
        CNumEdit edit;
        edit.show();
        edit.clear();
        QTest::keyClicks(&edit, QStringLiteral("77"));
        QFocusEvent out(QEvent::FocusOut, reason);
        QApplication::sendEvent(&edit, &out);
        EXPECT_EQ(edit.GetText() == "77", stays) << reason;
        // Meanwhile the amount is saved, and shown in its usual form.
        if (stays) edit.setModified(false), edit.SetText("77,00");
        EXPECT_EQ(edit.cursorPosition(), stays ? 2 : 5) << reason;
        edit.selectAll();
        QApplication::sendEvent(&edit, &out);
        EXPECT_EQ(edit.hasSelectedText(), stays) << reason;
        // The text stays marked when the field's window comes to the front for a moment between two others.
        QEvent front(QEvent::WindowActivate);
        QApplication::sendEvent(&edit, &front);
        QCoreApplication::processEvents();
        EXPECT_TRUE(edit.hasSelectedText()) << reason;
        // A field that is hidden with the tab of its project keeps its text marked, since it comes back.
        edit.hide();
        edit.selectAll();
        QFocusEvent hidden(QEvent::FocusOut, Qt::TabFocusReason);
        QApplication::sendEvent(&edit, &hidden);
        EXPECT_TRUE(edit.hasSelectedText()) << reason;
    }
    // The field's own menu, for "Paste", does not end the typing.
    CNumEdit edit;
    edit.show();
    QTest::keyClicks(&edit, QStringLiteral("77"));
    QMenu menu(&edit);
    menu.addAction(QStringLiteral("Paste"));
    menu.popup({});
    QObject::connect(&edit, &QLineEdit::editingFinished, [] { ADD_FAILURE(); });
    QFocusEvent out(QEvent::FocusOut, Qt::PopupFocusReason);
    QApplication::sendEvent(&edit, &out);
}

TEST(Edits, TheFirstClickMarksAFigureAndTheNextOneSetsTheCaret) {
    struct Case {
        const char *Text, *Clicks, *Typed;
    };
    // In Clicks, "c" is a click, "d" a double click and "5" a key.
    for (auto [text, clicks, typed] : {Case{"120.00", "c", "5"},
                                       {"120.00", "cc", "5120.00"},
                                       {"120.00", "d", "5"},
                                       {"0.00", "cc", "5"},
                                       {"120.00", "5c", "55120.00"}}) {
        CNumEdit edit;
        edit.setAlignment(Qt::AlignLeft);
        edit.resize(200, 30);
        edit.show();
        edit.SetText(text);
        const QPoint start(1, 15);
        for (const char* deed = clicks; *deed; ++deed) {
            if (*deed == '5') {
                QTest::keyClicks(&edit, QStringLiteral("5"));
                continue;
            }
            QTest::mouseClick(&edit, Qt::LeftButton, {}, start);
            if (*deed != 'd') continue;
            QTest::mouseDClick(&edit, Qt::LeftButton, {}, start);
            QTest::mouseRelease(&edit, Qt::LeftButton, {}, start);
        }
        QTest::keyClicks(&edit, QStringLiteral("5"));
        EXPECT_EQ(edit.GetText(), typed) << text << clicks;
    }
    // The user may press the wheel by accident. While nothing is marked anywhere, there is nothing to paste.
    CNumEdit edit;
    edit.SetText("120.00");
    QTest::mouseClick(&edit, Qt::MiddleButton);
    EXPECT_EQ(edit.selectedText(), QStringLiteral("120.00"));
}

TEST(Exchange, ReadsWhatIsWhollyANumber) {
    struct Case {
        const char* Text;
        std::optional<double> Amount, Number;
        std::optional<int> Integer;
    };
    const Case cases[] = {
        {" -58 ", -58, -58, -58},
        {"", 0, 0, {}},
        {"7.125", 7125, 7.125, {}},
        {"-1.234 €", -1234, {}, {}},
        {"12,50 €", 12.5, {}, {}},
        {"19 %", {}, 19, {}},
        {"1.23", 1.23, 1.23, {}},
        {"0.125", 0.125, 0.125, {}},
        {"1234.567", 1234.567, 1234.567, {}},
        {"12,345", 12.345, 12.345, {}},
        {",5", 0.5, 0.5, {}},
        {"1.234,5", 1234.5, 1234.5, {}},
        {"1,234.5", 1234.5, 1234.5, {}},
        {"1.234.567", 1234567, 1234567, {}},
        {"2147483648", 2147483648, 2147483648, {}},
    };
    for (auto& [text, amount, number, integer] : cases) {
        EXPECT_EQ(ReadAmount(text), amount) << text;
        EXPECT_EQ(ReadDouble(text), number) << text;
        EXPECT_EQ(ReadInteger(text), integer) << text;
    }
    for (auto text : {"1 250,50", "1O5,00", "12+8", "€75", "x58", "€", "-", ",", "1,2,3", "12.50,00", "31.12.2024",
                      "1e3", "12-", "100000000000000"})
        EXPECT_FALSE(ReadAmount(text) || ReadDouble(text) || ReadInteger(text)) << text;
}

TEST_F(Form, AFailureIsShownAndKeepsWhatWasTyped) {
    struct Failing : CTreeFormView {
        explicit Failing(CTreeEntry& entry) : CTreeFormView(entry, Dlg::Konto::Dialog) {
            Bind(
                5524, [](auto&) { return CString(); }, [](auto&, auto&) { throw std::runtime_error("No room"); });
        }
    } form(*m_account);
    ScriptedUser user;
    form.GetSheet().SetTextNotify(5524, "Giro");
    form.GetSheet().Get<QTabWidget>(5523)->setCurrentIndex(1);
    EXPECT_EQ(user.Said, std::vector<CString>{"No room"});
    EXPECT_EQ(form.GetSheet().GetPage(), 0);
    EXPECT_TRUE(form.IsModified());
}

TEST_F(Form, OnlyAPageThatIsTooLongScrolls) {
    m_form->resize(700, 320);
    const QScrollBar* bar = m_form->findChild<QScrollArea*>()->verticalScrollBar();
    for (const auto& [page, scrolls] : {std::pair{2, true}, {1, false}, {2, true}, {0, false}}) {
        m_form->GetSheet().SetPage(page);
        EXPECT_TRUE(QTest::qWaitFor([&] { return (bar->maximum() > 0) == scrolls; })) << page;
    }
}

TEST_F(Form, ReturnPressesOkUnlessItPicksAnOfferedName) {
    const ScopedValue active(g_Session.ActiveDocument, &m_document);
    for (const bool marked : {false, true}) {
        SetupDialog dialog(Dlg::Konto_suchen_und_ersetzen::Dialog);
        auto picker = dialog.Sheet.Get<ReferencePicker>(Dlg::Konto_suchen_und_ersetzen::Ersatztext);
        dialog.open();
        picker->setFocus();
        ASSERT_TRUE(QTest::qWaitFor([&] { return picker->hasFocus(); }));
        QTest::keyClicks(picker, QStringLiteral("1200"));
        ASSERT_TRUE(picker->GetList().isVisible());
        if (marked) QTest::keyClick(picker, Qt::Key_Down);
        QTest::keyClick(picker, Qt::Key_Return);
        EXPECT_EQ(dialog.result() == QDialog::Accepted, !marked);
        EXPECT_EQ(FromQt(picker->currentText()), marked ? "1200 Bank" : "1200");
    }
}

// Every form names only fields and pictures that exist. With GALLERY, it saves pictures to look at; DARK chooses that
// look.
TEST(Forms, AllOpen) {
    if (qEnvironmentVariableIsSet("GALLERY")) ApplyLook(qEnvironmentVariableIsSet("DARK") ? Look::Dark : Look::Light);
    for (auto type : EntryType::GetAll()) {
        if (type->Name.starts_with("Test") || type->IsAbstract()) continue;
        CTreeDocument document;
        auto entry = type->Create();
        entry->SetDocumentPointer(&document, &document.GetRootEntry());
        auto form = CTreeFormView::Create(*entry);
        EXPECT_FALSE(form->IsModified()) << type->Name;
        if (!qEnvironmentVariableIsSet("GALLERY")) continue;
        form->resize(720, 640);
        form->show();
        auto tabs = form->findChild<QTabWidget*>();
        for (int page = 0; page < (tabs ? tabs->count() : 1); ++page) {
            form->GetSheet().SetPage(page);
            QApplication::processEvents();
            form->grab().save(qEnvironmentVariable("GALLERY") +
                              QStringLiteral("/form-%1-%2.png").arg(QLatin1String(type->Name.c_str())).arg(page));
        }
    }
}
