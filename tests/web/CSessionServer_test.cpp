#include <gtest/gtest.h>

#include "platform/CArchive.h"
#include "resources/menus.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Paste.h"
#include "tree/Session.h"
#include "tree/Stored.h"
#include "tree/ToXml.h"
#include "util/Guards.h"
#include "web/Webprojekt.h"

using namespace std::string_literals;

namespace {

class SessionServer : public testing::Test, protected Webprojekt {
protected:
    static void Rename(CWebUser& user, const CString& name) {
        ChangeEntry(user, [&] { user.Anmeldename = name; });
    }
    static std::string GetRecord(const CTreeEntry& entry) {
        return *entry.CreateDataSource()->GetData(entry.GetType().Name);
    }
    template <class T>
    static std::unique_ptr<T> Read(const std::string& record) {
        auto entry = std::make_unique<T>();
        CArchive archive(record);
        entry->Serialize(archive);
        return entry;
    }
};

TEST_F(SessionServer, IsKeptByBothFiles) {
    EXPECT_TRUE(HasPassword(Kasse, "geheim"));
    const CString xml = ToXml(Server, "SessionServer");
    EXPECT_EQ(xml, R"(<SessionServer><Name>Verein</Name><WebUsers><Name>Vorstand</Name>)"
                   R"(<WebUsers TypeOf="WebUser" Ist_Andminstrator="Y"><Nachname>Meier</Nachname>)"
                   R"(<Anmeldename>kasse</Anmeldename><Passwort>)" +
                       Kasse.Passwort +
                       R"(</Passwort></WebUsers></WebUsers><WebSessions>)"
                       R"(<WebSession LetzterZugriff="02.01.2026 13:14:15"><Dokument>Bericht.pdf</Dokument>)"
                       R"(<Sessionkennung>4711</Sessionkennung><Benutzer>kasse</Benutzer></WebSession>)"
                       R"(</WebSessions></SessionServer>)");
    InBothFormats(Document, [&](CTreeDocument& read) {
        CString found;
        ForEach<CSessionServer>(read.GetRootEntry(), [&](auto& server) { found += ToXml(server, "SessionServer"); });
        EXPECT_EQ(found, xml);
    });
}

TEST_F(SessionServer, WritesTheSecondVersionExactlyWhenThereAreChildren) {
    const ScopedValue noUpdate(g_Session.g_bNoUpdate, true);
    const std::string empty = "\1\0\0\0\1N"s;
    const auto server = Read<CSessionServer>(empty);
    server->SetProperty("StoreVersion_SessionServer", "7");
    EXPECT_EQ(GetRecord(*server), empty);

    server->WebUsers.Attach(*server, 0, Read<CWebUsers>(empty));
    const std::string full =
        "\2\0\0\0\1N\xff\xff\0\0\x08\0CObArray\1\0\xff\xff\1\0\x09\0CWebUsers"s + empty + "\1\x80\0\0"s;
    EXPECT_EQ(GetRecord(*server), full);
    const auto again = Read<CSessionServer>(full);
    again->WebUsers.Clear();
    EXPECT_EQ(GetRecord(*again), empty);

    Session.LetzterZugriff = COleDateTime(2.5);
    EXPECT_EQ(GetRecord(Session), "\1\0\0\0\x0b"s + "Bericht.pdf\4" + "4711\5kasse\0\0\0\0\0\0\0\0\0\0\4\x40"s);
}

TEST_F(SessionServer, HashesEveryPasswordThatIsNoWholeHashYet) {
    auto read = [](const CString& password) {
        CArchive text;
        text << password;
        return Read<CWebUser>("\1\0\0\0\1N\1V\1A"s + text.TakeBytes() + "\1\0\0\0\0042:30"s);
    };
    const CString hash = Kasse.Passwort;
    for (const CString& clear : {CString("Käse"), CString("$y$geheim"), hash.Left(hash.GetLength() - 1), hash + "$"})
        EXPECT_TRUE(HasPassword(*read(clear), ToUtf8(clear))) << clear;
    EXPECT_EQ(read(hash)->Passwort, hash);
    EXPECT_NE(read("geheim")->Passwort, hash);
    EXPECT_EQ(ToXml(*read(""), "WebUser"),
              R"(<WebUser Ist_Andminstrator="Y"><Nachname>N</Nachname><Vorname>V</Vorname><Anmeldename>A</Anmeldename>)"
              R"(<Automatisch_ausloggen>2:30</Automatisch_ausloggen></WebUser>)");
    EXPECT_TRUE(User.Said.empty());

    const CString tooLong(256, 'ä');
    EXPECT_EQ(read(tooLong)->Passwort, "");
    EXPECT_EQ(User.Said.size(), 1u);
    EXPECT_THROW(Kasse.SetProperty("Passwort", tooLong), CException);
    EXPECT_EQ(Kasse.Passwort, hash);
    Kasse.SetProperty("Passwort", hash);
    EXPECT_TRUE(HasPassword(Kasse, hash));
}

TEST_F(SessionServer, GivesOutAllButThePassword) {
    for (auto name : {"Passwort", "Key Passwort", "Hash", "Key Hash"}) EXPECT_EQ(Kasse.GetProperty(name), "") << name;
    Kasse.SetProperty("CurrentVersion_WebUser", "3x");
    CString text = "[Passwort]|[Ist Andminstrator]|[Automatisch ausloggen]|[CurrentVersion_WebUser]|[LetzterZugriff]";
    Kasse.ReplaceFields(text), Session.ReplaceFields(text);
    EXPECT_EQ(text, "|1|1:00|3|02.01.2026 13:14:15");
    Kasse.SetProperty("Ist Andminstrator", "2");
    EXPECT_EQ(Kasse.GetProperty("Ist Andminstrator"), "0");
    Session.SetProperty("LetzterZugriff", "3.4.2026 5:06:07");
    EXPECT_EQ(Session.LetzterZugriff, COleDateTime(2026, 4, 3, 5, 6, 7));
    EXPECT_FALSE(Kasse.CreateDataSource()->IsDataAvailable(COleDataObject::RichText));
}

TEST_F(SessionServer, LetsSessionsFollowTheirOwnUserOnly) {
    Sessions.OnCommand(Cmd::NewWebSession), Users.OnCommand(Cmd::NewWebUser);
    Rename(*Users.WebUsers.Last(), "anna");
    Rename(Kasse, " kasse2 ");
    EXPECT_EQ(Sessions.WebSessions[0].GetCaption(), "-");
    EXPECT_EQ(Session.GetCaption(), "kasse2-Bericht.pdf");
    Rename(Kasse, ""), Rename(Kasse, "kasse3");

    User.Answers = {UserInterface::Answer::Yes};
    Kasse.OnCommand(Cmd::WebUserDelete);
    EXPECT_EQ(Session.Benutzer.Get(Session), nullptr);
    EXPECT_EQ(Session.GetCaption(), "kasse3-Bericht.pdf");
}

TEST_F(SessionServer, IsCopiedAndPastedByItsOwnCommandsOnly) {
    Users.OnCommand(Cmd::WebUsersCopy);
    for (int command : {Cmd::Copy, Cmd::Paste, Cmd::Delete}) EXPECT_FALSE(Kasse.OnCommand(command));
    Users.OnCommand(Cmd::WebUsersPaste);
    ASSERT_EQ(Server.WebUsers.GetCount(), 2u);
    EXPECT_EQ(ToXml(Server.WebUsers[1], "x"), ToXml(Users, "x"));

    Sessions.OnCommand(Cmd::WebSessionsCopy);
    Server.OnCommand(Cmd::SessionServerPaste);
    ASSERT_EQ(Server.WebSessions.IndexOf(Sessions), 1);
    EXPECT_EQ(ToXml(Server.WebSessions[0], "x"), ToXml(Sessions, "x"));
}

}  // namespace
