#include "controls/DesktopUser.h"

#include <QApplication>
#include <QComboBox>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDesktopServices>
#include <QFileDialog>
#include <QFileInfo>
#include <QGridLayout>
#include <QMainWindow>
#include <QMessageBox>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

#include "controls/CFehlerFenster.h"
#include "controls/CProgressWnd.h"
#include "controls/QtText.h"
#include "resources/strings/frame.h"
#include "resources/strings/help.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Paths.h"
#include "util/Strings.h"

using namespace Qt::StringLiterals;

namespace {

CString FromDialog(const QString& path) { return FromRealPath(path.toStdString()); }
QString ToDialog(const CString& path) { return QString::fromStdString(ToRealPath(path).string()); }

CString TitleOr(const CString& caption) { return caption.IsEmpty() ? LoadStr(Str::ProgramName) : caption; }

int Show(QMessageBox::Icon icon, const CString& text, const CString& caption, QMessageBox::StandardButtons buttons,
         QMessageBox::StandardButton preset = QMessageBox::NoButton) {
    const CJobList::Hold hold(g_Jobs);
    QMessageBox box(icon, ToQt(TitleOr(caption)), ToQt(text), buttons, GetDialogParent());
    box.setTextFormat(Qt::PlainText);
    box.setDefaultButton(preset);
    // The box is wide enough for its title, which is often bold and shares its bar with a picture and buttons.
    constexpr int BesideTitle = 160;
    const int width = box.fontMetrics().horizontalAdvance(box.windowTitle()) * 5 / 4 + BesideTitle;
    if (auto grid = qobject_cast<QGridLayout*>(box.layout()))
        grid->addItem(new QSpacerItem(width, 0, QSizePolicy::Minimum, QSizePolicy::Fixed), 0, 0, 1, -1);
    return box.exec();
}

// ".pek" of "Project (*.pek)".
QString GetExtension(const QString& filter) { return filter.section(u'*', 1).section(u')', 0, 0).section(u' ', 0, 0); }

}  // namespace

QWidget* GetDialogParent() {
    // A list or menu that is open may close before the dialog does.
    QWidget* active = QApplication::activeWindow();
    while (active && active->windowType() == Qt::Popup)
        active = active->parentWidget() ? active->parentWidget()->window() : nullptr;
    if (active) return active;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (qobject_cast<QMainWindow*>(window) && window->isVisible()) return window;
    return nullptr;
}

void DesktopUser::ShowMessage(const CString& text, const CString& caption) {
    Show(QMessageBox::Information, text, caption, QMessageBox::Ok);
}

void DesktopUser::ShowError(const CString& text, const CString& title, bool countdown) {
    if (!m_errors.insert(text).second) return;
    const Unasked unasked;
    CFehlerFenster(text, TitleOr(title), countdown).DoModal();
    m_errors.erase(text);
}

DesktopUser::Answer DesktopUser::Ask(const CString& text, Buttons buttons, const CString& caption) {
    const QMessageBox::StandardButtons shown =
        buttons == Buttons::YesNo || buttons == Buttons::NoYes ? QMessageBox::Yes | QMessageBox::No
        : buttons == Buttons::OkCancel                         ? QMessageBox::Ok | QMessageBox::Cancel
                                       : QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel;
    switch (Show(QMessageBox::Question, text, caption, shown,
                 buttons == Buttons::NoYes ? QMessageBox::No : QMessageBox::NoButton)) {
        case QMessageBox::Yes:
        case QMessageBox::Ok:
            return Answer::Yes;
        case QMessageBox::No:
            return Answer::No;
        default:
            return Answer::Cancel;
    }
}

std::optional<CString> DesktopUser::ChooseFile(const FileQuestion& question) {
    const CJobList::Hold hold(g_Jobs);
    QFileDialog dialog(GetDialogParent(), ToQt(question.Title), ToDialog(question.Folder));
    QStringList filters;
    for (const CString& filter : question.Filters) filters << ToQt(filter);
    dialog.setNameFilters(filters);
    dialog.setFileMode(question.Save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    dialog.setAcceptMode(question.Save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    if (!question.Name.IsEmpty()) dialog.selectFile(ToQt(question.Name));
    // Qt's own dialog exchanges what follows the last dot before it tells that another type was chosen.
    const auto getName = [&] { return dialog.selectedFiles().value(0); };
    QString before;
    if (auto types = dialog.findChild<QComboBox*>(u"fileTypeCombo"_s))
        QObject::connect(types, &QComboBox::currentIndexChanged, &dialog, [&] { before = getName(); });
    // The extension is added below: the dialog's default suffix is left out where the name has any dot. So the dialog
    // does not know which file will be replaced, and can't ask about it either.
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    const bool isCompleted = question.Save && !question.Extension.IsEmpty();
    const auto findExtension = [&](const QString& name) {
        for (const QString& filter : filters)
            if (const QString known = GetExtension(filter); name.endsWith(known, Qt::CaseInsensitive)) return known;
        return QString();
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, [&](const QString& filter) {
        const QString name = before.isEmpty() ? getName() : before;
        if (!question.Save || name.isEmpty() || QFileInfo(name).isDir()) return;
        dialog.selectFile(isCompleted ? name.chopped(findExtension(name).size()) + GetExtension(filter) : name);
    });
    while (dialog.exec() == QDialog::Accepted && !getName().isEmpty()) {
        QString name = getName();
        // The dialogs of some desktops don't tell the chosen type.
        const QString type = dialog.selectedNameFilter();
        if (isCompleted && findExtension(name).isEmpty())
            name += GetExtension(type.isEmpty() ? filters.value(0) : type);
        const CString path = FromDialog(name);
        // The question comes unexpectedly: keys typed behind the name must not answer it.
        const Unasked unasked;
        if (!question.Save || !QFileInfo::exists(name) ||
            Ask(FormatStr(LoadStr(Str::AskReplaceFile), path), Buttons::NoYes, {}) == Answer::Yes)
            return path;
        dialog.selectFile(name);
    }
    return {};
}

std::optional<CString> DesktopUser::ChooseFolder(const CString& title, const CString& start) {
    const CJobList::Hold hold(g_Jobs);
    const QString folder = QFileDialog::getExistingDirectory(GetDialogParent(), ToQt(title), ToDialog(start));
    if (folder.isEmpty()) return {};
    return FromDialog(folder);
}

std::unique_ptr<Progress> DesktopUser::ShowProgress(const CString& title) {
    return std::make_unique<CProgressWnd>(title, GetDialogParent());
}

void DesktopUser::PumpMessages() {
    // While work waits for something, only a modal window takes input, usually the progress window.
    const CJobList::Hold hold(g_Jobs);
    QApplication::processEvents(QApplication::activeModalWidget() ? QEventLoop::AllEvents
                                                                  : QEventLoop::ExcludeUserInputEvents);
}

// The path may also be a web or mail address, unless a file has that name.
bool DesktopUser::OpenWithDesktop(const CString& path) {
    const QUrl address(ToQt(path));
    const bool isAddress =
        QStringList{u"http"_s, u"https"_s, u"mailto"_s}.contains(address.scheme()) && !FileExists(path);
    const QUrl url = isAddress ? address : QUrl::fromLocalFile(QFileInfo(ToDialog(path)).absoluteFilePath());
    // Qt starts the same opener, but does not check whether the opener finds a program.
    const QString program = QStandardPaths::findExecutable(u"xdg-open"_s);
    if (program.isEmpty()) return QDesktopServices::openUrl(url);
    // The opener has no parent: on some desktops it runs as long as the program that it has started, which must not end
    // with this one.
    auto opener = new QProcess;
    opener->setProcessChannelMode(QProcess::ForwardedChannels);
    opener->setStandardInputFile(QProcess::nullDevice());
    QObject::connect(opener, &QProcess::finished, opener, &QObject::deleteLater);
    opener->start(program, {url.toString(QUrl::FullyEncoded)});
    constexpr int TimeToFail = 1000, NoProgramFound = 3;
    if (opener->waitForFinished(TimeToFail)) return opener->exitCode() == 0;
    // The search for a program can take longer. Any other late failure comes from a program that has shown the file.
    QObject::connect(
        opener, &QProcess::finished, qApp,
        [path](int code, QProcess::ExitStatus status) {
            const Unasked unasked;
            if (status == QProcess::NormalExit && code == NoProgramFound)
                Current().ShowMessage(FormatStr(LoadStr(Str::DesktopCannotOpen), path));
        },
        Qt::QueuedConnection);
    return opener->state() == QProcess::Running;
}

void DesktopUser::ShowInFolder(const CString& path) {
    const QFileInfo file(ToDialog(path));
    const QString manager = QStringLiteral("org.freedesktop.FileManager1");
    auto call = QDBusMessage::createMethodCall(manager, QStringLiteral("/org/freedesktop/FileManager1"), manager,
                                               QStringLiteral("ShowItems"));
    call << QStringList(QUrl::fromLocalFile(file.absoluteFilePath()).toString(QUrl::FullyEncoded)) << QString();
    auto openFolder = [file] { QDesktopServices::openUrl(QUrl::fromLocalFile(file.absolutePath())); };
    const QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected()) return openFolder();
    // A file manager may take its time to start.
    auto answer = new QDBusPendingCallWatcher(bus.asyncCall(call), qApp);
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, answer, [answer, openFolder] {
        if (answer->isError()) openFolder();
        answer->deleteLater();
    });
}
