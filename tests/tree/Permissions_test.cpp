#include "tree/Permissions.h"

#include <QTemporaryDir>
#include <filesystem>

#include "platform/UserInterface.h"

TEST(Permissions, AnAnswerHoldsForExactlyThisActionOfThisFileAndGoesAlongWhenItIsSaved) {
    using enum UserInterface::Answer;
    ScriptedUser user;
    const OutsideAction write{OutsideAction::Writes, "/out.txt", "send"},
        erase{OutsideAction::ReadsAndDeletes, "/in", ""};
    Permissions made;
    made.Grant(write);
    made.OnSaved("/permissions/a.pek");
    user.Answers = {No};
    EXPECT_FALSE(made.Ask(erase));
    made.OnSaved("/permissions/b.pek");

    Permissions opened;
    opened.OnOpened("/permissions/b.pek");
    EXPECT_TRUE(opened.Ask(write));
    EXPECT_FALSE(opened.Ask(erase));
    EXPECT_TRUE(opened.Ask({OutsideAction::Reads, "/in", ""}));
    EXPECT_EQ(user.Said.size(), 1u);

    EXPECT_FALSE(opened.Ask({OutsideAction::Writes, "/out.txt", "Send"}));
    EXPECT_FALSE(opened.Ask({OutsideAction::Writes, "/Out.txt", "send"}));
    opened.OnOpened("/permissions/B.pek");
    EXPECT_FALSE(opened.Ask(write));
    EXPECT_EQ(user.Said.size(), 4u);
}

TEST(Permissions, ALinkShowsWhereItLeadsAndIsAskedForAnew) {
    ScriptedUser user;
    const QTemporaryDir folder;
    const std::string link = folder.path().toStdString() + "/out.csv";
    const OutsideAction action{OutsideAction::Writes, link, ""};
    Permissions permissions;
    permissions.Grant(action);
    std::filesystem::create_symlink("not-there-yet", link);
    EXPECT_FALSE(permissions.Ask(action));
    EXPECT_TRUE(user.Said.at(0).Contains("/not-there-yet\n"));
}
