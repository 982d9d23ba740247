#include "tree/ProjectFile.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>
#include <csignal>
#include <fstream>

#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/EmergencyCopy.h"
#include "tree/TestEntries.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/RecentFiles.h"

using namespace std::string_literals;
using Answer = UserInterface::Answer;

namespace {

struct Project : CTreeDocument {
    Project() : CTreeDocument("Testprojekt") {}
    CTestprojekt& Root() const { return GetRoot<CTestprojekt>(); }
    const CString& Name() const { return Root().Bezeichnung; }
    void Rename(const CString& name) {
        ChangeEntry(Root(), [&] { Root().Bezeichnung = name; });
    }
};

class ProjectFile : public testing::Test {
protected:
    CString At(const CString& name) const { return CString(m_folder.path().toStdString()) + "/" + name; }
    std::string Read(const CString& name) const { return ReadWholeFile(At(name).c_str()); }
    bool Exists(const CString& name) const { return std::filesystem::exists(At(name).c_str()); }
    // A closed project whose root has this name.
    void Make(const CString& file, const CString& name) const {
        Project project;
        project.Rename(name);
        ASSERT_TRUE(project.OnSaveDocument(At(file)));
        project.OnCloseDocument();
    }
    // The name of the root in a file.
    CString NameIn(const CString& file) const {
        Project project;
        return project.ReadAsTemplate(At(file)) ? project.Name() : "";
    }

    QTemporaryDir m_folder;
    ScriptedUser m_user;
    ManualClock m_clock{COleDateTime(2022, 3, 10, 12, 0, 0)};
};

}  // namespace

TEST_F(ProjectFile, BinaryFileHasTheseBytes) {
    const std::string noon = "\0\0\0\0"s + "\0\0\0\0\xD0\xCA\xE5\x40"s;  // 10.3.2022 12:00
    const auto note = [&](const std::string& tag, char id, const std::string& type) {
        return tag + "\x02\0\0\0"s + id + "\0\0\0"s + "\0\0\0\0"s + "\0"s + noon + noon + noon + noon + type;
    };
    const std::string bytes = "\x01\0\0\0"s +                                                 // format
                              "\x01\0\0\0"s +                                                 // record of the root
                              note("\xFF\xFF\x01\0\x09\0CDataNote"s, 1, "\x0BTestprojekt") +  // class 1, object 2
                              "\x06Verein"s +                                                 //
                              "\xFF\xFF\0\0\x08\0CObArray"s + "\x01\0"s +                     // class 3, object 4
                              "\xFF\xFF\x01\0\x0C\0CTesteintrag"s +                           // class 5, object 6
                              "\x01\0\0\0"s +                                                 //
                              note("\x01\x80"s, 7, "\x0BTesteintrag") +                       //
                              "\x04K\xE4se"s + "\x01\0\0\0"s + "\xFE\xFF\xFF\xFF"s +
                              "\0\0\0\0\0\0\xF8\x3F"s +        // "Käse", yes, -2, 1.5
                              "\x02\0\0\0\0\0\0\0\0\0\0\0"s +  // no date
                              "\x03\x80"s + "\0\0"s;           // no children
    WriteFileSafely(At("x.pek").c_str(), bytes);

    Project project;
    ASSERT_TRUE(project.OnOpenDocument(At("x.pek")));
    EXPECT_FALSE(project.IsModified());
    EXPECT_EQ(project.Name(), "Verein");
    ASSERT_EQ(project.Root().Eintrage.GetCount(), 1u);
    EXPECT_EQ(project.FindEntryById(7), &project.Root().Eintrage[0]);
    EXPECT_EQ(project.Root().Eintrage[0].Bezeichnung, "Käse");
    ASSERT_TRUE(project.OnSaveDocument(At("y.pek")));
    EXPECT_EQ(Read("y.pek"), bytes);
    EXPECT_EQ(project.Root().Steps, (std::vector<CString>{"read", "opened", "saving", "saved"}));
}

TEST_F(ProjectFile, XmlFileHoldsTheRootInsideAnElement) {
    Make("x.xpek", "Käse");
    const std::string text = Read("x.xpek");
    EXPECT_TRUE(text.starts_with("<?xml version=\"1.0\" ?>\n<Root>\n    <Projekt TypeOf=\"Testprojekt\"")) << text;
    EXPECT_TRUE(text.ends_with("    </Projekt>\n</Root>\n")) << text;
    EXPECT_EQ(NameIn("x.xpek"), "Käse");
}

TEST_F(ProjectFile, ChangesSurviveAKilledProgram) {
    for (const CString extension : {"pek", "xpek"}) {
        SCOPED_TRACE(extension);
        const CString file = "x." + extension, copy = "x.tmp_" + extension;
        Make(file, "saved");
        if (const pid_t program = fork(); program == 0) {
            Project project;
            project.OnOpenDocument(At(file));
            project.Rename("typed");
            m_clock.Advance(30000);
            g_Jobs.ProcessDueJobs();
            raise(SIGKILL);
        } else {
            waitpid(program, nullptr, 0);
        }
        EXPECT_TRUE(EmergencyCopy::FindLeft(At(file)));
        EXPECT_EQ(NameIn(file), "saved");

        // The restored project counts as changed, and the copy stays until the project is saved.
        m_user.Answers = {Answer::Yes};
        {
            Project project;
            ASSERT_TRUE(project.OnOpenDocument(At(file)));
            EXPECT_EQ(project.Name(), "typed");
            EXPECT_EQ(project.GetPathName(), At(file));
            EXPECT_TRUE(project.IsModified());
            EXPECT_FALSE(EmergencyCopy::FindLeft(At(file)));  // the open project still uses the copy
        }
        ASSERT_TRUE(Exists(copy));
        m_user.Answers = {Answer::Yes};
        Project project;
        ASSERT_TRUE(project.OnOpenDocument(At(file)));
        ASSERT_TRUE(project.Save());
        EXPECT_FALSE(Exists(copy));
        EXPECT_EQ(NameIn(file), "typed");
    }
}

TEST_F(ProjectFile, AChangeIsSavedAlsoWhereWhatFollowsItFails) {
    Project project;
    project.Root().WhenChanged = [] { throw std::runtime_error("no folder"); };
    EXPECT_THROW(project.Rename("typed"), std::runtime_error);
    EXPECT_EQ(project.Name(), "typed");
    EXPECT_TRUE(project.IsModified());
}

TEST_F(ProjectFile, ARefusedCopyIsDeletedUnlessItComesFromElsewhere) {
    enum { Own, Theirs, Half };
    for (const auto copy : {Own, Theirs, Half}) {
        SCOPED_TRACE(copy);
        Make("x.pek", "saved");
        if (copy == Own) {
            Project killed;
            ASSERT_TRUE(killed.OnOpenDocument(At("x.pek")));
            killed.Rename("typed");
            killed.SaveForEmergency();
        } else {
            Make("x.tmp_pek", "typed");
        }
        if (copy == Half) std::filesystem::resize_file(At("x.tmp_pek").c_str(), 20);
        // Escape does not refuse the copy, which stays.
        m_user.Said.clear();
        m_user.Answers = {Answer::Cancel, copy == Half ? Answer::Yes : Answer::No};
        EXPECT_FALSE(Project().OnOpenDocument(At("x.pek")));
        EXPECT_TRUE(Exists("x.tmp_pek"));
        Project project;
        ASSERT_TRUE(project.OnOpenDocument(At("x.pek")));
        EXPECT_EQ(project.Name(), "saved");
        EXPECT_FALSE(project.IsModified());
        EXPECT_EQ(m_user.Said[0].Contains("from elsewhere"), copy != Own);
        EXPECT_EQ(m_user.Said.size(), copy == Half ? 3u : 2u);
        project.Rename("changed");
        project.SaveForEmergency();
        EXPECT_TRUE(project.Save());
        EXPECT_EQ(Exists("x.tmp_pek"), copy != Own);
        project.OnCloseDocument();
        // A copy that the user has refused is never used again.
        EXPECT_TRUE(copy == Half || NameIn("x.pek") == "changed");
    }
}

TEST_F(ProjectFile, EachProjectHasItsOwnCopyUntilItIsSavedOrClosed) {
    Make("a.pek", "a");
    Make("b.xpek", "b");
    Project a, b, unsaved;
    ASSERT_TRUE(a.OnOpenDocument(At("a.pek")) && b.OnOpenDocument(At("b.xpek")));
    for (Project* project : {&a, &b, &unsaved}) project->Rename("changed");
    m_clock.Advance(29999);
    g_Jobs.ProcessDueJobs();
    EXPECT_FALSE(Exists("a.tmp_pek"));
    m_clock.Advance(1);
    g_Jobs.ProcessDueJobs();
    EXPECT_TRUE(a.IsModified());
    EXPECT_TRUE(Exists("a.tmp_pek") && Exists("b.tmp_xpek"));

    ASSERT_TRUE(a.Save());
    EXPECT_FALSE(Exists("a.tmp_pek"));
    // A user who never pauses gets a copy within the minute.
    for (int i = 0; i < 3; ++i) {
        a.Rename(std::to_string(i));
        m_clock.Advance(20000);
        g_Jobs.ProcessDueJobs();
    }
    EXPECT_TRUE(Exists("a.tmp_pek"));
    b.OnCloseDocument();
    EXPECT_FALSE(Exists("b.tmp_xpek"));
    EXPECT_EQ(NameIn("b.xpek"), "b");
}

TEST_F(ProjectFile, WhatCantBeReadCompletelyIsRefusedAndStaysAsItIs) {
    Make("x.pek", "whole");
    Make("x.xpek", "whole");
    const std::string binary = Read("x.pek"), xml = Read("x.xpek");
    const struct {
        CString Name;
        std::string Bytes;
        CString Reason;
    } cases[] = {
        {"short.pek", binary.substr(0, binary.size() - 1), "ends too early"},
        {"empty.pek", "", "ends too early"},
        {"future.pek", "\x02" + binary.substr(1), "unknown format 2"},
        {"newer.pek", binary.substr(0, 4) + "\x63" + binary.substr(5), "unknown version 99"},
        {"longer.pek", binary + "x", "more than belongs"},
        {"short.xpek", xml.substr(0, xml.size() - 9), "Line"},
        {"other.xpek", "<Root>\n<Other/></Root>", "Projekt"},
    };
    for (const auto& [name, bytes, reason] : cases) {
        SCOPED_TRACE(name);
        WriteFileSafely(At(name).c_str(), bytes);
        m_user.Said.clear();
        Project project;
        EXPECT_FALSE(project.OnOpenDocument(At(name)));
        ASSERT_EQ(m_user.Said.size(), 1u);
        EXPECT_TRUE(m_user.Said[0].Contains(At(name)) && m_user.Said[0].Contains(reason)) << m_user.Said[0];
        EXPECT_TRUE(project.GetPathName().IsEmpty());
        project.OnCloseDocument();
        EXPECT_EQ(Read(name), bytes);
    }
}

TEST_F(ProjectFile, OnlyTheFirstSaveMakesTheBackup) {
    for (const CString extension : {"pek", "xpek"}) {
        const CString file = "x." + extension, backup = extension == "pek" ? "x.bak" : "x.xbak";
        Make(file, "first");
        // A save that was killed at its last step leaves the file under both names.
        if (extension == "pek") std::filesystem::create_hard_link(At(file).c_str(), At(backup).c_str());
        Project project;
        ASSERT_TRUE(project.OnOpenDocument(At(file)));
        for (const CString name : {"second", "third"}) {
            project.Rename(name);
            ASSERT_TRUE(project.Save());
            EXPECT_FALSE(project.IsModified());
            EXPECT_EQ(NameIn(file), name);
            std::filesystem::copy(At(backup).c_str(), At("backup." + extension).c_str(),
                                  std::filesystem::copy_options::overwrite_existing);
            EXPECT_EQ(NameIn("backup." + extension), "first");
            EXPECT_FALSE(Exists(backup + "~"));
        }
    }
}

TEST_F(ProjectFile, ANameInOtherLettersIsAnotherProject) {
    Make("verein.pek", "theirs");
    Make("verein.pek", "theirs, changed");
    Make("verein.tmp_pek", "theirs, typed");
    Project project;
    project.Rename("mine");
    ASSERT_TRUE(project.OnSaveDocument(At("Verein.pek")) && project.OnSaveDocument(At("Verein.pek")));
    project.OnCloseDocument();
    ASSERT_TRUE(project.OnOpenDocument(At("Verein.pek")));
    EXPECT_EQ(project.Name(), "mine");
    EXPECT_EQ(NameIn("verein.pek"), "theirs, changed");
    EXPECT_EQ(NameIn("verein.bak"), "theirs");
    EXPECT_EQ(NameIn("verein.tmp_pek"), "theirs, typed");
}

TEST_F(ProjectFile, ABackupIsNoPartOfItsProjectOnceItIsOpened) {
    for (const CString name : {"x.bak", "x.xbak", "x.tmp_pek", "x.tmp_xpek"}) {
        SCOPED_TRACE(name);
        for (const CString other : {"x.bak", "x.xbak", "x.tmp_pek", "x.tmp_xpek"}) Make(other, "old");
        m_user.Said.clear();
        Project project;
        ASSERT_TRUE(project.OnOpenDocument(At(name)));
        project.Rename("new");
        EXPECT_TRUE(project.Save());
        project.OnCloseDocument();
        EXPECT_TRUE(m_user.Said.empty());
        for (const CString other : {"x.bak", "x.xbak", "x.tmp_pek", "x.tmp_xpek"})
            EXPECT_EQ(NameIn(other), other == name ? "new" : "old");
    }
}

TEST_F(ProjectFile, AFailedSaveLeavesTheOldFileAndSaysSo) {
    Make("x.pek", "old");
    const std::string bytes = Read("x.pek");
    Project project;
    ASSERT_TRUE(project.OnOpenDocument(At("x.pek")));
    project.Rename("new");
    // No backup can take the place of a folder.
    std::filesystem::create_directories(At("x.bak/y").c_str());
    EXPECT_FALSE(project.Save());
    EXPECT_EQ(m_user.Said.size(), 1u);
    EXPECT_TRUE(project.IsModified());
    EXPECT_EQ(Read("x.pek"), bytes);
    // The failed save leaves no files behind.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(At("").c_str()), {}), 2);
}

TEST_F(ProjectFile, AnOpenProjectIsLocked) {
    for (const CString file : {"x.pek", "x.xpek"}) {
        SCOPED_TRACE(file);
        Make(file, "mine");
        Project first;
        ASSERT_TRUE(first.OnOpenDocument(At(file)));
        const auto isRefused = [&] {
            m_user.Said.clear();
            Project second, third;
            return !second.OnOpenDocument(At(file)) && !third.OnSaveDocument(At(file)) && m_user.Said.size() == 2;
        };
        EXPECT_TRUE(isRefused());
        first.Rename("changed");
        ASSERT_TRUE(first.Save());
        EXPECT_TRUE(isRefused());
        ASSERT_TRUE(first.SaveCopy(At(file)));
        EXPECT_TRUE(isRefused());
        EXPECT_EQ(NameIn(file), "changed");
        first.OnCloseDocument();
        EXPECT_FALSE(isRefused());
    }
}

TEST_F(ProjectFile, NoFileHoldsMoreThanCanBeReadBack) {
    Project project;
    ASSERT_TRUE(project.OnSaveDocument(At("x.xpek")));
    CTreeEntry* entry = &project.Root();
    int depth = 0;
    while (depth < 90 || project.OnSaveDocument(At("x.xpek"))) {
        ASSERT_LT(++depth, 1000);
        entry = InsertNew<CTesteintrag>(*entry);
        ChangeEntry(*entry, [&] { static_cast<CTesteintrag*>(entry)->Bezeichnung = "deep"; });
    }
    EXPECT_GT(depth, 91);
    EXPECT_TRUE(m_user.Said.back().Contains("too deep"));
    Project back;
    EXPECT_TRUE(back.ReadAsTemplate(At("x.xpek")));
    while (project.OnSaveDocument(At("x.pek"))) {
        ASSERT_LT(depth += 100, 2000);
        for (int i = 0; i < 100; ++i) entry = InsertNew<CTesteintrag>(*entry);
    }
    EXPECT_TRUE(back.ReadAsTemplate(At("x.pek")));
}

TEST_F(ProjectFile, ClosingAsksForChangesAndForAName) {
    Make("pattern.pek", "pattern");
    Project project;
    EXPECT_TRUE(project.SaveModified());
    EXPECT_EQ(project.GetTitle(), "Without name");
    ASSERT_TRUE(project.ReadAsTemplate(At("pattern.pek")));

    m_user.Answers = {Answer::Cancel, Answer::No, Answer::Yes, Answer::Yes};
    m_user.Files = {std::nullopt, At("new.xpek")};
    EXPECT_FALSE(project.SaveModified());
    EXPECT_EQ(m_user.Said, std::vector<CString>{"Save changes to pattern 1?"});
    EXPECT_TRUE(project.SaveModified());
    EXPECT_FALSE(project.SaveModified());
    EXPECT_TRUE(project.SaveModified());
    EXPECT_EQ(project.GetPathName(), At("new.xpek"));
    EXPECT_EQ(GetRecentFiles().front(), At("new.xpek"));
    EXPECT_EQ(NameIn("pattern.pek"), "pattern");
}

TEST_F(ProjectFile, ACopyLeavesTheProjectAsItWas) {
    Make("x.pek", "saved");
    Project project;
    ASSERT_TRUE(project.OnOpenDocument(At("x.pek")));
    project.Rename("changed");
    ASSERT_TRUE(project.SaveCopy(At("copy.xpek")));
    EXPECT_EQ(NameIn("copy.xpek"), "changed");
    EXPECT_EQ(project.GetPathName(), At("x.pek"));
    EXPECT_TRUE(project.IsModified());
    EXPECT_EQ(NameIn("x.pek"), "saved");
}

TEST_F(ProjectFile, APipeIsNoProject) {
    for (const CString name : {"pipe.pek", "pipe.xpek"}) {
        ASSERT_EQ(mkfifo(At(name).c_str(), 0600), 0);
        Project project;
        EXPECT_FALSE(project.OnOpenDocument(At(name)) || project.ReadAsTemplate(At(name)) ||
                     project.OnSaveDocument(At(name)));
    }
    EXPECT_EQ(m_user.Said.size(), 6u);
}

// The two folders stand for two computers, and the files in "theirs" are copied over ours.
TEST_F(ProjectFile, WhatSomebodyElseHasSavedIsReplacedOnRequestAlone) {
    std::filesystem::create_directory(At("theirs").c_str());
    Make("theirs/x.pek", "theirs");
    const auto copyInto = [&] { std::ofstream(At("x.pek"), std::ios::binary) << Read("theirs/x.pek"); };
    const auto copyOver = [&] { WriteFileSafely(At("x.pek").c_str(), Read("theirs/x.pek")); };
    const auto getTime = [&](const char* name) { return std::filesystem::last_write_time(At(name).c_str()); };
    const auto getBackup = [&] {
        WriteFileSafely(At("backup.pek").c_str(), Read("x.bak"));
        return NameIn("backup.pek");
    };
    for (const std::function<void()>& synchronise : {std::function<void()>(copyInto), {copyOver}}) {
        for (const bool savedBefore : {false, true}) {
            Make("x.pek", "old");
            Project project;
            ASSERT_TRUE(project.OnOpenDocument(At("x.pek")));
            project.Rename("mine");
            EXPECT_TRUE(!savedBefore || project.Save());
            synchronise();
            project.Rename("mine too");

            m_user.Said.clear();
            m_user.Answers = {Answer::No, Answer::Yes};
            EXPECT_FALSE(project.Save());
            ASSERT_EQ(m_user.Said.size(), 1u);
            EXPECT_TRUE(m_user.Said[0].Contains("Another version")) << m_user.Said[0];
            EXPECT_TRUE(project.IsModified());
            EXPECT_EQ(NameIn("x.pek"), "theirs");
            EXPECT_TRUE(project.Save());
            EXPECT_EQ(NameIn("x.pek"), "mine too");
            EXPECT_EQ(getBackup(), "theirs");

            // The same contents at another time need no question, nor does a missing file.
            std::filesystem::last_write_time(At("x.pek").c_str(), getTime("x.pek") + std::chrono::hours(1));
            EXPECT_TRUE(project.Save());
            std::filesystem::remove(At("x.pek").c_str());
            EXPECT_TRUE(project.Save());
            EXPECT_EQ(m_user.Said.size(), 2u);
            project.OnCloseDocument();
        }
    }

    // Nor does a restored copy replace, without a question, what was saved before or after the copy was made. A copy
    // from elsewhere always asks.
    enum { Before, After, Elsewhere, Moved };
    for (const auto theirs : {Before, After, Elsewhere, Moved}) {
        SCOPED_TRACE(theirs);
        Make("x.pek", "old");
        {
            Project killed;
            ASSERT_TRUE(killed.OnOpenDocument(At("x.pek")));
            killed.Rename("mine");
            if (theirs == Before) copyOver();
            if (theirs != Elsewhere) killed.SaveForEmergency();
        }
        if (theirs == After) copyOver();
        if (theirs == Elsewhere) Make("x.tmp_pek", "mine");
        std::filesystem::create_directory(At("moved").c_str());
        const CString file = theirs == Moved ? "moved/x.pek" : "x.pek";
        for (const char* name : {"x.pek", "x.tmp_pek"})
            if (theirs == Moved) std::filesystem::rename(At(name).c_str(), At(CString("moved/") + name).c_str());
        Project project;
        m_user.Answers = {Answer::Yes, Answer::No};
        ASSERT_TRUE(project.OnOpenDocument(At(file)));
        EXPECT_EQ(project.Name(), "mine");
        EXPECT_EQ(project.Save(), theirs == Moved);
        EXPECT_EQ(NameIn(file), theirs == Moved ? "mine" : theirs == Elsewhere ? "old" : "theirs");
        project.OnCloseDocument();
        EXPECT_EQ(std::filesystem::remove(At("x.tmp_pek").c_str()), theirs == Elsewhere);
    }

    // A copy may be all that is left.
    Make("x.tmp_pek", "restored");
    std::filesystem::remove(At("x.pek").c_str());
    Project project;
    m_user.Answers = {Answer::Yes};
    EXPECT_TRUE(project.OnOpenDocument(At("x.pek")) && project.Save());
    EXPECT_EQ(NameIn("x.pek"), "restored");
}

TEST_F(ProjectFile, ANameMayHoldDots) {
    Make("Books 1.2026", "old");
    Project project;
    ASSERT_TRUE(project.OnOpenDocument(At("Books 1.2026")));
    EXPECT_EQ(GetFileQuestion(project, ".xpek").Name, "Books 1.2026.xpek");
    ASSERT_TRUE(project.OnSaveDocument(At("Books 2.XPEK")));
    EXPECT_EQ(GetFileQuestion(project, ".pek").Name, "Books 2.pek");
}
