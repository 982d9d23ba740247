#include <QApplication>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>

#include "OwnSettings.h"
#include "app/CMainFrame.h"
#include "app/ProjectWindow.h"
#include "bookings/COrdner_Buchungen.h"
#include "controls/ControlSheet.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "tree/CTreeDocument.h"
#include "util/Files.h"

using namespace Qt::StringLiterals;

TEST(NeuesProjekt, FromTheMenuToItsFile) {
    QTemporaryDir folder;
    OwnSettings settings;
    ScriptedUser user;
    {
        CMainFrame frame;
        frame.show();
        EXPECT_FALSE(frame.GetCommandState(Cmd::ConvertToXml).IsEnabled());
        // Binary, then in XML.
        for (const bool xml : {false, true}) {
            const CString path = (folder.path() + (xml ? u"/b.xpek"_s : u"/a.pek"_s)).toStdString();
            user.Files = {path};
            QTimer::singleShot(0, [&] {
                auto dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
                auto& sheet = *dialog->findChild<ControlSheet*>();
                EXPECT_EQ(sheet.GetText(1000), "Example");
                // The dialog is filled in with the keyboard alone.
                ASSERT_TRUE(QTest::qWaitForWindowActive(dialog));
                QTest::keyClick(dialog->focusWidget(), Qt::Key_A, Qt::ControlModifier);
                QTest::keyClicks(dialog->focusWidget(), u"Start with a empty project"_s);
                QTest::keyClick(dialog->focusWidget(), Qt::Key_Tab);
                if (xml) QTest::keyClick(dialog->focusWidget(), Qt::Key_Space);
                QTest::keyClick(dialog->focusWidget(), Qt::Key_Return);
            });
            frame.SendCommand(Cmd::NewProject);
            auto& document = frame.GetActiveProject()->GetDocument();
            EXPECT_EQ(document.GetPathName(), path);
            EXPECT_EQ(document.GetRoot<CProjekt>().Ordner_Buchungen.GetCount(), 1u);
            EXPECT_EQ(ReadWholeFile(path.c_str()).starts_with("<?xml"), xml);
            EXPECT_EQ(frame.GetCommandState(Cmd::ConvertToXml).IsEnabled(), !xml);
            if (xml) continue;

            const CString copy = (folder.path() + u"/c.xpek"_s).toStdString();
            user.Files = {copy};
            frame.SendCommand(Cmd::ConvertToXml);
            EXPECT_TRUE(ReadWholeFile(copy.c_str()).starts_with("<?xml"));
            EXPECT_EQ(document.GetPathName(), path);
        }
    }
    EXPECT_EQ(user.Said.size(), 3u) << "asked for names only";
}
