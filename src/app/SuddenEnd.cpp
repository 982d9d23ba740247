#include "app/SuddenEnd.h"

#include <fcntl.h>
#include <unistd.h>

#include <QApplication>
#include <QDialog>
#include <QSocketNotifier>
#include <QTimer>
#include <csignal>
#include <iostream>

#include "app/CMainFrame.h"
#include "app/ProjectWindow.h"
#include "platform/Settings.h"
#include "tree/CTreeDocument.h"

namespace {

int g_signals[2];  // a pipe: the handler may do no more than write

void NoteSignal(int signal) {
    const int error = errno;
    const char number = static_cast<char>(signal);
    static_cast<void>(!write(g_signals[1], &number, 1));
    errno = error;
}

bool IsInBulkChange(const ProjectWindow* project) { return project->GetDocument().IsInBulkChange(); }

void SaveCopies() {
    if (!g_pMainFrame) return;
    for (const ProjectWindow* project : g_pMainFrame->GetProjects()) {
        // Half of an operation would look like books in order. The copy from before it stays.
        if (IsInBulkChange(project)) continue;
        try {
            project->GetDocument().SaveForEmergency();
        } catch (const std::exception& error) {
            std::cerr << "No copy of " << ToUtf8(project->GetName()) << ": " << error.what() << std::endl;
        }
    }
    Settings::User().Flush();
}

void End(int signal) {
    if (g_pMainFrame && std::ranges::any_of(g_pMainFrame->GetProjects(), IsInBulkChange)) {
        // Long work ends where the user would cancel it.
        if (auto dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget())) dialog->reject();
        return QTimer::singleShot(50, qApp, [signal] { End(signal); });
    }
    SaveCopies();
    // The process that waits for the program learns which signal has ended it.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

// Without its display Qt leaves the program by "exit", with all windows still there. "exit" first destroys the objects
// of the thread, such as this one. An "atexit" function would run after the destruction of static values that were
// first used later, such as the pattern that reads a typed amount.
struct SavesAtExit {
    ~SavesAtExit() { SaveCopies(); }
};

}  // namespace

void PrepareForSuddenEnd() {
    if (pipe2(g_signals, O_CLOEXEC | O_NONBLOCK) != 0) return;
    auto notifier = new QSocketNotifier(g_signals[0], QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [notifier] {
        char number = 0;
        if (read(g_signals[0], &number, 1) != 1) return;
        notifier->setEnabled(false);
        End(number);
    });
    for (const int signal : {SIGHUP, SIGINT, SIGTERM})
        // A signal that was ignored from the start stays so: that is what "nohup" wants.
        if (std::signal(signal, NoteSignal) == SIG_IGN) std::signal(signal, SIG_IGN);
    // A display or terminal that goes while something is written to it would end the program at once. Not SIG_IGN:
    // other programs would inherit it.
    std::signal(SIGPIPE, [](int) {});
    static thread_local const SavesAtExit saves;
}
