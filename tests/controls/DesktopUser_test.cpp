#include "controls/DesktopUser.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <fstream>

#include "controls/CProgressWnd.h"
#include "controls/TypingGuard.h"
#include "platform/Exceptions.h"

using Answer = UserInterface::Answer;
using Buttons = UserInterface::Buttons;

// Presses the key in the next window that waits for an answer, and keeps the text of that window.
class Press {
public:
    explicit Press(Qt::Key key) {
        QTimer::singleShot(0, qApp, [this, key] {
            QWidget* window = QApplication::activeModalWidget();
            ASSERT_TRUE(window);
            for (auto* label : window->findChildren<QLabel*>()) Text += label->text() + u' ';
            for (auto* memo : window->findChildren<QPlainTextEdit*>()) Text += memo->toPlainText();
            QTest::keyClick(window->focusWidget() ? window->focusWidget() : window, key);
        });
    }
    QString Text;
};

TEST(DesktopUser, QuestionsCanBeAnsweredByKey) {
    DesktopUser user;
    const struct {
        Buttons Shown;
        Qt::Key Key;
        Answer Expected;
    } cases[] = {
        {Buttons::YesNo, Qt::Key_Return, Answer::Yes},       {Buttons::YesNo, Qt::Key_Escape, Answer::No},
        {Buttons::YesNoCancel, Qt::Key_Return, Answer::Yes}, {Buttons::YesNoCancel, Qt::Key_Escape, Answer::Cancel},
        {Buttons::OkCancel, Qt::Key_Return, Answer::Yes},    {Buttons::OkCancel, Qt::Key_Escape, Answer::Cancel},
        {Buttons::NoYes, Qt::Key_Return, Answer::No},        {Buttons::NoYes, Qt::Key_Space, Answer::No},
    };
    for (const auto& [shown, key, expected] : cases) {
        const Press press(key);
        EXPECT_EQ(user.Ask("<b>Löschen?", shown, {}), expected);
        EXPECT_TRUE(press.Text.contains(QStringLiteral("<b>Löschen?")));
    }
}

TEST(DesktopUser, AFileGetsTheEndingOfItsTypeUnlessItHasOne) {
    const QTemporaryDir folder;
    const std::filesystem::path root = folder.path().toStdString();
    std::ofstream(root / "Taken 1.2026.pek") << "old";
    DesktopUser user;
    const std::vector<CString> project{"Project (*.pek)", "XML project (*.xpek)"}, report{"PDF (*.pdf)"},
        text{"Text file (*.txt)", "All files (*)"};
    const struct {
        std::vector<CString> Filters;
        const char* Extension;
        const char* Typed;
        int Type;  // chosen after typing
        const char* Expected;
    } cases[] = {
        {project, ".pek", "SV Musterstadt e.V.", 0, "SV Musterstadt e.V..pek"},
        {project, ".pek", "Verein 1.2026", 0, "Verein 1.2026.pek"},
        {project, ".pek", "Verein 1.2026", 1, "Verein 1.2026.xpek"},
        {project, ".pek", "Verein 1.2026.pek", 1, "Verein 1.2026.xpek"},
        {project, ".pek", "Verein.XPEK", 0, "Verein.XPEK"},
        {report, ".pdf", "Saldenliste 31.12.2026", 0, "Saldenliste 31.12.2026.pdf"},
        {text, "", "Export 1.2026", 0, "Export 1.2026"},
        {text, "", "Export", 0, "Export"},
        {text, "", "Export.dat", 1, "Export.dat"},
        // The file exists: the user refuses to replace it, and types another name.
        {project, ".pek", "Taken 1.2026", 0, "Free.pek"},
    };
    for (auto& [filters, extension, typed, type, expected] : cases) {
        SCOPED_TRACE(typed);
        CString asked;
        QString next = QString::fromUtf8(typed);
        QTimer poll;
        QObject::connect(&poll, &QTimer::timeout, [&, type = type] {
            QWidget* window = QApplication::activeModalWidget();
            if (auto box = qobject_cast<QMessageBox*>(window)) {
                asked = box->text().toStdString();
                return QTest::keyClick(box, Qt::Key_Escape);
            }
            auto dialog = qobject_cast<QFileDialog*>(window);
            if (!dialog) return;
            dialog->findChild<QLineEdit*>()->setText(std::exchange(next, QStringLiteral("Free")));
            if (auto types = dialog->findChild<QComboBox*>(QStringLiteral("fileTypeCombo")); type > 0) {
                types->setFocus();
                QTest::keyClick(types, Qt::Key_Down);
            }
            QMetaObject::invokeMethod(dialog, "accept");
        });
        poll.start(10);
        UserInterface::FileQuestion question;
        question.Save = true;
        question.Folder = root.string();
        question.Filters = filters;
        question.Extension = extension;
        EXPECT_EQ(user.ChooseFile(question), CString((root / expected).string()));
        EXPECT_EQ(asked.Contains("Taken 1.2026.pek"), CString(typed).starts_with("Taken")) << asked;
    }
}

TEST(DesktopUser, WhatStoppedAnOperationIsShown) {
    DesktopUser user;
    const Press press(Qt::Key_Return);
    ShowException(CException("No paper"));
    EXPECT_TRUE(press.Text.endsWith(QStringLiteral("No paper")));
    // A CUserException opens no window. Here, a window would wait for ever.
    ShowException(CUserException("told already"));
}

TEST(DesktopUser, WhatIsTypedBehindTheNameReplacesNoFile) {
    const TypingGuard guard;
    const QTemporaryDir folder;
    std::ofstream(folder.path().toStdString() + "/books.pek") << "precious";
    QTimer::singleShot(0, qApp, [] {
        QWidget* dialog = QApplication::activeModalWidget();
        QTimer::singleShot(0, dialog, [dialog] {
            QWidget* question = QApplication::activeModalWidget();
            ASSERT_NE(question, dialog);
            QTest::keyClick(question, Qt::Key_Y);
            QTest::qWait(TypingGuard::Rest + 200);
            ASSERT_TRUE(question->isVisible());
            QTimer::singleShot(100, dialog, [dialog] { QTest::keyClick(dialog, Qt::Key_Escape); });
            QTest::keyClick(question, Qt::Key_Escape);
        });
        QTest::keyClick(dialog, Qt::Key_Return);
    });
    UserInterface::FileQuestion question;
    question.Save = true;
    question.Folder = folder.path().toStdString();
    question.Name = "books.pek";
    question.Extension = ".pek";
    EXPECT_FALSE(DesktopUser().ChooseFile(question));
}

TEST(DesktopUser, WhatTheDesktopCannotOpenIsNoticed) {
    const QTemporaryDir folder;
    const std::filesystem::path opener = folder.path().toStdString() + "/xdg-open";
    std::ofstream(opener)
        << "#!/bin/sh\ncase $1 in https://a.example/?b=1|mailto:a@b.example|file:///a%20%23.pdf|file:///*/--help) ;; "
           "*.slow) /bin/sleep 1.5; exit 3;; *) exit 3; esac";
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    const QByteArray before = qgetenv("PATH");
    qputenv("PATH", folder.path().toUtf8());
    DesktopUser user;
    for (auto known : {"https://a.example/?b=1", "mailto:a@b.example", "/a #.pdf", "--help"})
        EXPECT_TRUE(user.OpenWithDesktop(known)) << known;
    EXPECT_FALSE(user.OpenWithDesktop("/a.unknown"));
    ScriptedUser told;
    EXPECT_TRUE(user.OpenWithDesktop("/a.slow"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !told.Said.empty() && told.Said.back().Contains("/a.slow"); }));
    qputenv("PATH", before);
}

TEST(DesktopUser, ProgressShowsOnlyForLongWorkAndCanBeCancelled) {
    DesktopUser user;
    const auto progress = user.ShowProgress("Saving");
    auto& window = static_cast<CProgressWnd&>(*progress);
    progress->SetRange(4);
    progress->StepIt();
    EXPECT_FALSE(window.isVisible());
    QTest::qSleep(400);
    progress->SetText("accounts");
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(window.windowTitle(), QStringLiteral("Saving [25%]"));
    EXPECT_FALSE(progress->IsCancelled());
    QTest::keyClick(&window, Qt::Key_Escape);
    EXPECT_TRUE(progress->IsCancelled());
}
