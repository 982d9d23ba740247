#include "web/CSessionServer.h"

#include "platform/Resources.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/strings/web.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"
#include "util/Dates.h"
#include "util/Passwords.h"
#include "util/Strings.h"

namespace {

struct OwnMenu {
    int Menu, Copy, Delete, Paste;
};

// The beginning of the table, which is the same for all five kinds of entries.
template <class T>
Describe<T> DescribeWebEntry(const CString& name, OwnMenu own) {
    Describe<T> table(name);
    // clang-format off
    table.field("CurrentVersion_" + name, &T::CurrentVersion).notInXml().notInRecord()
        .field("StoreVersion_" + name, &T::StoreVersion).notInXml().notInRecord()
        .command(own.Copy, CopyToClipboard)
        .command(own.Delete, DeleteWithConfirm)
        .command(own.Paste, [](T& entry) { PasteData(entry, Clipboard::Current().Get()); })
        .menu(own.Menu).clipboardFormat(name).noTexts().noNoteInRecord().typeOfOnlyUnderOtherTags();
    // clang-format on
    return table;
}

// For kinds whose first version has no place for children. That version is still written while there are none, so that
// older versions of the program can read the file.
template <class T>
Describe<T> DescribeWebParent(const CString& name, OwnMenu own) {
    auto table = DescribeWebEntry<T>(name, own);
    table.GetTable().NeedsNewest = [](const void* o) { return EntryTable::ObjectAt<const T>(o)->HasChildren(false); };
    return table;
}

// Older files hold the password in the clear.
void HashReadPassword(CWebUser& user, int /*version*/) {
    if (IsPasswordHash(user.Passwort)) return;
    const CString clear = std::exchange(user.Passwort, {});
    // A password that can't be hashed is no reason to refuse the books.
    if (CanHashPassword(clear))
        user.SetPasswort(clear);
    else
        UserInterface::Current().ShowMessage(FormatStr(LoadStr(Str::PasswordLeftOut), user.Anmeldename));
}

}  // namespace

// clang-format off
const EntryType CWebUser::Type = DescribeWebEntry<CWebUser>("WebUser",
        {Menu::WebUser, Cmd::WebUserCopy, Cmd::WebUserDelete, Cmd::WebUserPaste})
    .field("CurrentSelectStr", &CWebUser::CurrentSelectStr).notInXml().notInRecord()
    .field("Nachname", &CWebUser::Nachname)
    .field("Vorname", &CWebUser::Vorname)
    .field("Anmeldename", &CWebUser::Anmeldename)
    // The hash has a name of its own, so that no property and no placeholder gives it out.
    .field("Hash", &CWebUser::Passwort).fileName("Passwort").notInProperties()
    .field("Ist Andminstrator", &CWebUser::Ist_Andminstrator).placeholder()
    .field("Automatisch ausloggen", &CWebUser::Automatisch_ausloggen)
    .property("Passwort", [](const CWebUser&) { return ""; }, std::mem_fn(&CWebUser::SetPasswort))
    .property("Ist Andminstrator", [](const CWebUser& user) { return user.Ist_Andminstrator ? "1" : "0"; },
        [](CWebUser& user, const CString& text) { user.Ist_Andminstrator = IsYes(text); })
    .record(1, "Nachname, Vorname, Anmeldename, Passwort, Ist_Andminstrator, Automatisch_ausloggen")
    .afterRead(HashReadPassword).yesLetters("1YJy").named();

const EntryType CWebUsers::Type = DescribeWebParent<CWebUsers>("WebUsers",
        {Menu::WebUsers, Cmd::WebUsersCopy, Cmd::WebUsersDelete, Cmd::WebUsersPaste})
    .field("Name", &CWebUsers::Name)
    .children("WebUsers", &CWebUsers::WebUsers).newCommand(Cmd::NewWebUser).newAtEnd()
    .record(1, "Name")
    .record(2).like(1).add("WebUsers");

const EntryType CWebSession::Type = DescribeWebEntry<CWebSession>("WebSession",
        {Menu::WebSession, Cmd::WebSessionCopy, Cmd::WebSessionDelete, Cmd::WebSessionPaste})
    .field("LastTempFilename", &CWebSession::LastTempFilename).notInXml().notInRecord()
    .field("Dokument", &CWebSession::Dokument)
    .field("Sessionkennung", &CWebSession::Sessionkennung)
    .field("Benutzer", &CWebSession::Benutzer)
    .field("LetzterZugriff", &CWebSession::LetzterZugriff).withTime()
    .property("LetzterZugriff", [](const CWebSession& session) { return DateTimeStr(session.LetzterZugriff); },
        [](CWebSession& session, const CString& text) { session.LetzterZugriff = ParseDateTimeStr(text); })
    .record(1, "Dokument, Sessionkennung, Benutzer, LetzterZugriff");

const EntryType CWebSessions::Type = DescribeWebEntry<CWebSessions>("WebSessions",
        {Menu::WebSessions, Cmd::WebSessionsCopy, Cmd::WebSessionsDelete, Cmd::WebSessionsPaste})
    .field("Name", &CWebSessions::Name)
    .children("WebSession", &CWebSessions::WebSessions).newCommand(Cmd::NewWebSession)
    .record(1, "Name, WebSession");

const EntryType CSessionServer::Type = DescribeWebParent<CSessionServer>("SessionServer",
        {Menu::SessionServer, Cmd::SessionServerCopy, Cmd::SessionServerDelete, Cmd::SessionServerPaste})
    .field("Name", &CSessionServer::Name)
    .children("WebUsers", &CSessionServer::WebUsers).newCommand(Cmd::NewWebUsers)
    .children("WebSessions", &CSessionServer::WebSessions).newCommand(Cmd::NewWebSessions)
    .record(1, "Name")
    .record(2).like(1).add("WebUsers, WebSessions")
    .inAnyList();
// clang-format on

void CWebUser::OnChanged(const CTreeEntry& before) {
    WebEntry::OnChanged(before);
    CurrentSelectStr = GetTitle().Trimmed();
}

void CWebUser::SetPasswort(const CString& clear) { Passwort = HashPassword(clear); }

CString CWebUsers::GetCaption() const { return LoadStr(Str::WebUsersCaption); }

CString CWebSessions::GetCaption() const { return LoadStr(Str::WebSessionsCaption); }

CString CSessionServer::GetCaption() const { return LoadStr(Str::WebServerCaption); }
