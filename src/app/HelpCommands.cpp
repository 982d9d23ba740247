// The help menu: the help itself, the maker's addresses, and which program this is.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/HelpWindow.h"
#include "controls/Keys.h"
#include "controls/Look.h"
#include "controls/SetupDialog.h"
#include "resources/dialogs/Aboutbox.h"
#include "resources/menus.h"
#include "resources/strings/help.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/Strings.h"
#include "util/Version.h"

namespace {

void Open(const CString& target) {
    auto& user = UserInterface::Current();
    if (!user.OpenWithDesktop(target)) user.ShowMessage(FormatStr(LoadStr(Str::DesktopCannotOpen), target));
}

// An address that names no scheme gets this one.
void OpenAddress(StringId id, const CString& scheme, StringId missing) {
    const CString address = LoadStr(id).Trimmed();
    if (address.empty()) return UserInterface::Current().ShowMessage(LoadStr(missing));
    Open(address.starts_with(scheme) || address.Find("://") >= 0 ? address : scheme + address);
}

void OpenHomepage() { OpenAddress(Str::WebAddress, "https://", Str::NoWebAddress); }

void ShowHelp() {
    if (const CString file = BuildFilename(GetProgramDirectory(), LoadStr(Str::HelpFile));
        GetPathType(file) == PathFile)
        return Open(file);
    auto window = g_pMainFrame->findChild<HelpWindow*>();
    if (!window) {
        window = new HelpWindow(g_pMainFrame);
        QObject::connect(window, &HelpWindow::LinkClicked, window,
                         [](const QUrl& link) { Open(FromQt(link.toString(QUrl::FullyEncoded))); });
    }
    window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
    window->show();
    window->raise();
    BringKeysTo(*window);
}

class CAboutbox_Dialog : public SetupDialog {
public:
    CAboutbox_Dialog() : SetupDialog(Dlg::Aboutbox::Dialog) {
        using namespace Dlg::Aboutbox;
        GetButtons().setStandardButtons(QDialogButtonBox::Ok);
        QFont bold = font();
        bold.setBold(true);
        Sheet.Get(Name)->setFont(bold);
        Sheet.SetText(Version, GetProgramVersion());
        Sheet.SetText(Datum, GetBuildDateText());
        const bool lightLook = GetColors().Window.lightness() > GetColors().Ink.lightness();
        if (lightLook)
            for (const int id : {Version, Datum}) SetBkColor(*Sheet.Get(id), QColor(255, 255, 225));
    }
};

const FrameCommands g_commands({
    {Cmd::ContextHelp, ShowHelp},
    {Cmd::Contact, [] { OpenAddress(Str::MailAddress, "mailto:", Str::NoMailAddress); }},
    {Cmd::Homepage, OpenHomepage},
    {Cmd::OnTheInternet, OpenHomepage},
    {Cmd::About, [] { CAboutbox_Dialog().DoModal(); }},
});

}  // namespace
