#include "app/CmainApp.h"

#include <fontconfig/fontconfig.h>

#include <QStandardPaths>
#include <clocale>

#include "app/CMainFrame.h"
#include "app/SuddenEnd.h"
#include "controls/DesktopUser.h"
#include "controls/Keys.h"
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
    // Reading the list of fonts takes long, and the first widget with a text needs it. So a thread begins with it now.
    m_fonts = std::jthread(FcInit);
    setApplicationName(QStringLiteral("kalu-accounting"));
    RouteKeys();
    // GNOME's own file dialog gets its keys past RouteKeys, and loses the first letters of a name.
    setAttribute(Qt::AA_DontUseNativeDialogs);
    setWindowIcon(QIcon(QStringLiteral(":/resources/pictures/logo.svg")));

    std::vector<CString> words;
    for (const QString& word : arguments().mid(1)) words.push_back(FromRealPath(word.toStdString()));
    SetCommandLine(std::move(words));
}

// The program goes on when the log can't be written.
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
    const bool isModuleMissing =
        g_Options.Sprache == 1 && !LoadLanguageModule(ToRealPath(GetProgramDirectory() + "language/english.rcc"));

    CMainFrame frame;
    PrepareForSuddenEnd();
    frame.show();
    // Once the window stands: the project named on the command line, else the one used last.
    QTimer::singleShot(0, &frame, [&frame, isModuleMissing] {
        if (isModuleMissing) UserInterface::Current().ShowMessage(LoadStr(Str::NoLanguageModule));
        CString path;
        if (const std::vector<CString> recent = GetRecentFiles(); !GetCommandLineFilename(path) && !recent.empty())
            path = recent.front();
        if (!path.IsEmpty()) frame.OpenDocumentFile(path);
        frame.RestoreOthers(path);
        if (path.IsEmpty() && !frame.GetActiveProject() && FileExists(CNeues_Projekt().GetDatei())) frame.OpenExample();
        const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
        RegisterFileAssociations(applicationFilePath().toStdString(), data.toStdString());
    });
    const int result = exec();
    TryLog("Exit program");
    return result;
}

bool CmainApp::notify(QObject* receiver, QEvent* event) try {
    return QApplication::notify(receiver, event);
} catch (const std::exception& exception) {
    ShowException(exception);
    return false;
}
