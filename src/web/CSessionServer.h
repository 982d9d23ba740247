// The entries of the web interface: a server with its folders of users and of sessions. Only files bring a server, in
// whichever list. They are kept and edited; CWebServer does not read them.
#pragma once

#include "platform/COleDateTime.h"
#include "tree/EntryReference.h"
#include "web/WebEntry.h"

class CWebUser : public WebEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Anmeldename; }
    bool IsOffered() const override { return !Anmeldename.Trimmed().empty(); }
    void OnInserted() override { CurrentSelectStr = GetTitle(); }
    void OnChanged(const CTreeEntry& before) override;
    // Stores the password's hash. Throws a CException for a password that is refused, and keeps the old one.
    void SetPasswort(const CString& clear);

    CString Nachname, Vorname, Anmeldename;
    CString Passwort;  // a hash, or empty
    bool Ist_Andminstrator = false;
    CString Automatisch_ausloggen = "1:00";
    CString CurrentSelectStr;  // the login name as it was last announced
};

class CWebUsers : public WebEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Name;
    ChildList<CWebUser> WebUsers;
};

class CWebSession : public WebEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override { return Benutzer.GetText() + "-" + Dokument; }

    CString Dokument, Sessionkennung, LastTempFilename;
    EntryReference<CWebUser> Benutzer;
    COleDateTime LetzterZugriff = COleDateTime::Invalid();
};

class CWebSessions : public WebEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Name;
    ChildList<CWebSession> WebSessions;
};

class CSessionServer : public WebEntry {
public:
    static const EntryType Type;
    CString GetCaption() const override;

    CString Name;
    ChildList<CWebUsers> WebUsers;
    ChildList<CWebSessions> WebSessions;
};
