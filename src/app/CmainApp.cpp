#include "app/CmainApp.h"

#include <QStandardPaths>
#include <QWindow>
#include <clocale>

#include "app/CMainFrame.h"
#include "controls/DesktopUser.h"
#include "controls/QtText.h"
#include "layout_defaults/DefaultWorkspaceLayout.h"
#include "platform/Resources.h"
#include "platform/Settings.h"
#include "platform/Try.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "resources/strings/frame.h"
#include "tree/Session.h"
#include "util/CommandLine.h"
#include "util/FileAssociations.h"
#include "util/Files.h"
#include "util/Log.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/RecentFiles.h"

CmainApp::CmainApp(int& argc, char** argv) : QApplication(argc, argv) {
    // Amounts in files and formulas have a point, whatever the desktop's language.
    std::setlocale(LC_NUMERIC, "C");
    setApplicationName(QStringLiteral("kalu-accounting"));
    setWindowIcon(QIcon(QStringLiteral(":/resources/pictures/logo.svg")));

    std::vector<CString> words;
    for (const QString& word : arguments().mid(1)) words.push_back(FromRealPath(word.toStdString()));
    SetCommandLine(std::move(words));
}

// Without a log the program goes on.
static void TryLog(const CString& message) {
    Try([&] { WriteLog(message); });
}

int CmainApp::Run() {
    const DesktopUser user;
    g_Session.g_bNoUpdate = HasCommandLineSwitch("NOUPDATE");
    if (HasCommandLineSwitch("LOG")) StartLog();
    TryLog("Start program");
    SeedDefaultWorkspaceLayout();
    g_Options.Load();
    if (g_Options.Sprache == 1 && !LoadLanguageModule(ToRealPath(GetProgramDirectory() + "language/english.rcc")))
        UserInterface::Current().ShowMessage(LoadStr(Str::NoLanguageModule));
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    RegisterFileAssociations(applicationFilePath().toStdString(), data.toStdString());

    CMainFrame frame;
    frame.show();
    // Once the window stands: the project named on the command line, else the one used last.
    QTimer::singleShot(0, &frame, [&frame] {
        CString path;
        if (const std::vector<CString> recent = GetRecentFiles(); !GetCommandLineFilename(path) && !recent.empty())
            path = recent.front();
        if (!path.IsEmpty())
            frame.OpenDocumentFile(path);
        else if (FileExists(CNeues_Projekt().GetDatei()))
            frame.OpenExample();
    });
    const int result = exec();
    TryLog("Exit program");
    return result;
}

// Keys typed ahead of the program are addressed to the list that was open then, which would hand them to a field that
// the user has left since.
static bool IsKeyForClosedList(QObject* receiver, const QEvent& event) {
    if (event.type() != QEvent::KeyPress && event.type() != QEvent::KeyRelease) return false;
    const auto* window = qobject_cast<QWindow*>(receiver);
    return window && window->type() == Qt::Popup && !window->isVisible();
}

bool CmainApp::notify(QObject* receiver, QEvent* event) try {
    if (IsKeyForClosedList(receiver, *event) && focusWidget()) receiver = focusWidget()->window()->windowHandle();
    return QApplication::notify(receiver, event);
} catch (const std::exception& exception) {
    ShowException(exception);
    return false;
}
