#include "util/Files.h"

#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QTemporaryDir>
#include <csignal>
#include <set>

#include "platform/Clock.h"
#include "platform/UserInterface.h"
#include "util/CFilename.h"
#include "util/Jobs.h"
#include "util/Paths.h"
#include "util/TextFiles.h"

namespace fs = std::filesystem;

struct FilesTest : testing::Test {
    QTemporaryDir Temporary;
    const fs::path Root = Temporary.path().toStdString();
    CFileOperation Operation;
    ScriptedUser User;

    CString At(const CString& path) const { return BuildFilename(FromRealPath(Root), path); }
    void Put(const CString& path, std::string_view content) {
        fs::create_directories((Root / ToRealText(path)).parent_path());
        WriteFileSafely(Root / ToRealText(path), content);
    }
    std::string Get(const CString& path) const { return ReadWholeFile(Root / ToRealText(path)); }
    void Protect(const CString& path) { chmod(At(path).c_str(), 0444); }
    std::set<std::string> List() const {
        std::set<std::string> names;
        for (const auto& entry : fs::recursive_directory_iterator(Root))
            names.insert(entry.path().lexically_relative(Root));
        return names;
    }
    using Names = std::set<std::string>;
};

TEST_F(FilesTest, CopyNamesCountUp) {
    const std::pair<CString, CString> cases[] = {
        {"/x/a.txt", "/x/Copy of a.txt"},
        {"/x/Copy of a.txt", "/x/Copy (1) of a.txt"},
        {"C:\\Copy (9) of a.txt", "C:\\Copy (10) of a.txt"},
        {"Copy (9 of a.txt", "Copy of Copy (9 of a.txt"},
        {"My Copy notes.txt", "Copy of My Copy notes.txt"},
    };
    for (const auto& [path, copy] : cases) EXPECT_EQ(MakeCopyName(path), copy);
}

TEST_F(FilesTest, FilesAreCopiedToFreeNamesOrReplaced) {
    Put("a.txt", "new");
    Put("b.txt", "old");
    Put("Ordner/a.txt", "old");
    EXPECT_TRUE(Operation.TryCopy(At("a.txt"), At("b.txt")));
    EXPECT_TRUE(Operation.TryCopy(At("a.txt"), At("Ordner")));
    EXPECT_EQ(Get("b.txt") + Get("Copy of b.txt"), "oldnew");
    EXPECT_EQ(Get("Ordner/a.txt") + Get("Ordner/Copy of a.txt"), "oldnew");

    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("b.txt")));
    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("c.txt")));
    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("a.txt")));
    EXPECT_EQ(Get("a.txt") + Get("b.txt") + Get("c.txt"), "newnewnew");
    EXPECT_EQ(List(),
              (Names{"a.txt", "b.txt", "c.txt", "Copy of b.txt", "Ordner", "Ordner/a.txt", "Ordner/Copy of a.txt"}));
}

TEST_F(FilesTest, AReadOnlyTargetIsReplacedOnlyWhenTheUserAgrees) {
    Put("a.txt", "new");
    Put("b.txt", "old");
    Protect("b.txt");
    User.Answers = {UserInterface::Answer::No, UserInterface::Answer::Cancel, UserInterface::Answer::Yes};
    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("b.txt")));
    EXPECT_EQ(Get("b.txt") + Get("Copy of b.txt"), "oldnew");
    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("b.txt")));
    EXPECT_EQ(Get("b.txt") + Get("Copy (1) of b.txt"), "oldnew");
    EXPECT_TRUE(Operation.Copy(At("a.txt"), At("b.txt")));
    EXPECT_EQ(Get("b.txt"), "new");
    EXPECT_EQ(User.Said, std::vector<CString>(3, "b.txt is read olny. Do you want delete it?"));
}

TEST_F(FilesTest, AFolderIsCopiedWithItsContentAlsoIntoItself) {
    Put("A/x.txt", "x");
    Put("A/B/y.txt", "y");
    EXPECT_TRUE(Operation.TryCopy(At("A"), At("A/B")));
    EXPECT_EQ(Get("A/B/A/x.txt") + Get("A/B/A/B/y.txt"), "xy");
    const Names before = List();
    EXPECT_TRUE(Operation.TryCopy(At("A/"), At("")));  // there already
    EXPECT_EQ(List(), before);
}

TEST_F(FilesTest, ACopyThatCopiesNothingSaysWhy) {
    Put("Ordner/a.txt", "a");
    Put("b.txt", "b");
    const struct {
        CString From, To, Status;
    } cases[] = {
        {"missing.txt", "c.txt", At("missing.txt") + " not found"},
        {"Ordner", "b.txt", "Wrong operation"},
        {"Ordner", "missing", At("missing") + " not found"},
        {"b.txt", "missing/b.txt", At("missing/b.txt") + " not found"},
    };
    for (const auto& [from, to, status] : cases) {
        EXPECT_FALSE(Operation.Copy(At(from), At(to)));
        EXPECT_EQ(Operation.StatusText, status);
        EXPECT_EQ(Operation.StatusCode, 0);
    }
}

TEST_F(FilesTest, DeletingTakesFoldersButNeverWhatALinkLeadsTo) {
    Put("A/B/x.txt", "x");
    Put("Keep/y.txt", "y");
    fs::create_symlink(Root / "Keep", Root / "A/link");
    fs::create_symlink(Root / "Keep", Root / "link");
    EXPECT_TRUE(Operation.Delete(At("A")));
    EXPECT_TRUE(Operation.Delete(At("link") + "/"));
    EXPECT_EQ(List(), (Names{"Keep", "Keep/y.txt"}));
    for (const CString& path : {CString(), CString("/"), CString("\\"), At("Keep") + "/..", At("missing")}) {
        EXPECT_FALSE(Operation.Delete(path)) << path;
        EXPECT_NE(Operation.StatusCode, 0);
    }
    EXPECT_EQ(List(), (Names{"Keep", "Keep/y.txt"}));
}

TEST_F(FilesTest, AReadOnlyFileThatTheUserKeepsStaysWithItsFolder) {
    for (const auto answer : {UserInterface::Answer::No, UserInterface::Answer::Cancel}) {
        Put("A/a.txt", "a");
        Put("A/B/b.txt", "b");
        Protect("A/B/b.txt");
        User.Answers = {answer};
        EXPECT_TRUE(Operation.Delete(At("A")));
        EXPECT_TRUE(Operation.Cancelled);
        EXPECT_TRUE(FileExists(At("A/B/b.txt")));
        Operation.AskReadOnly = false;
        EXPECT_TRUE(Operation.Delete(At("A")));
        EXPECT_FALSE(FileExists(At("A")));
        Operation.AskReadOnly = true;
    }
}

TEST_F(FilesTest, AFileIsReplacedWholeOrNotAtAll) {
    Put("Ordner/a.txt", "old");
    fs::create_symlink("Ordner/a.txt", Root / "link");
    chmod(At("Ordner/a.txt").c_str(), 0640);
    EXPECT_THROW(WriteFileSafely(Root / "link", "new", [](const fs::path&) { throw CException("stop"); }),
                 CFileException);
    EXPECT_EQ(Get("Ordner/a.txt"), "old");
    WriteFileSafely(Root / "link", "new", [&](const fs::path& written) {
        EXPECT_EQ(ReadWholeFile(written), "new");
        EXPECT_EQ(Get("Ordner/a.txt"), "old");
    });
    EXPECT_EQ(Get("Ordner/a.txt"), "new");
    EXPECT_EQ(fs::status(Root / "link").permissions(), fs::perms(0640));
    Protect("Ordner/a.txt");
    EXPECT_THROW(WriteFileSafely(Root / "link", "newer"), CFileException);
    EXPECT_THROW(WriteFileSafely(Root / "missing/a.txt", "a"), CFileException);
    EXPECT_THROW(ReadWholeFile(Root), CFileException);
    EXPECT_EQ(List(), (Names{"Ordner", "Ordner/a.txt", "link"}));
}

TEST_F(FilesTest, WhatAKilledSaveLeftGoesWithTheNextOne) {
    Put(".kalu-backup", "the user's own");
    if (const pid_t program = fork(); program == 0)
        WriteFileSafely(Root / "a.txt", "lost", [](const fs::path&) { raise(SIGKILL); });
    else
        waitpid(program, nullptr, 0);
    ASSERT_EQ(List().size(), 2u);
    // The file of a save that is still going on is left alone.
    WriteFileSafely(Root / "b.txt", "slow", [&](const fs::path&) { Put("c.txt", "meanwhile"); });
    EXPECT_EQ(List(), (Names{".kalu-backup", "b.txt", "c.txt"}));
}

TEST_F(FilesTest, AMoveNeverOverwrites) {
    Put("a.txt", "a");
    Put("b.txt", "b");
    EXPECT_THROW(MoveFileOrThrow(At("a.txt"), At("b.txt")), CFExeption);
    EXPECT_TRUE(Operation.TryMoveFile(At("a.txt"), At("c.txt")));
    EXPECT_TRUE(Operation.TryMoveFile(At("c.txt"), At("C.txt")));
    EXPECT_EQ(Get("b.txt") + Get("C.txt"), "ba");
    EXPECT_EQ(List(), (Names{"b.txt", "C.txt"}));
}

TEST_F(FilesTest, FoldersAreCreatedAndKindsTold) {
    EXPECT_TRUE(CreateDirectoryPath(At("Belege\\Jahr.2022/März")));
    EXPECT_EQ(GetPathType(At("belege/jahr.2022/märz")), PathFolder);
    Put("a.txt", "a");
    EXPECT_EQ(GetPathType(At("a.txt")), PathFile);
    EXPECT_EQ(GetPathType(At("missing/a.txt")), PathMissing);
    EXPECT_FALSE(CreateDirectoryPath(At("a.txt/b")));
    for (const CString extension : {"txt", ".txt"}) {
        const CFilename file = GetTempFilename(extension);
        EXPECT_TRUE(file.ends_with(".txt") && !file.Contains("..") && file.Exists());
        file.Delete();
        EXPECT_FALSE(file.Exists());
    }
}

TEST_F(FilesTest, AFilenameKnowsItsPartsAndWhichFileIsNewer) {
    CFilename name = "C:\\Daten\\Beleg.PDF";
    for (const CString extension : {"pdf", "PDF", ".pdf"}) EXPECT_TRUE(name.HasExtension(extension));
    EXPECT_EQ(name.GetExtension(), ".pdf");
    name.SetTitle("Neu");
    EXPECT_EQ(name, "C:\\Daten\\Neu.pdf");

    Put("a.txt", "a");
    const CFilename file = At("a.txt"), copy = At("b.txt");
    EXPECT_TRUE(file.IsNewerThan(copy));
    EXPECT_FALSE(copy.IsNewerThan(file));
    EXPECT_TRUE(file.IsNewerThan(At("?.txt")));
    fs::last_write_time(Root / "a.txt", fs::last_write_time(Root / "a.txt") - std::chrono::hours(1));
    file.CopyTo(copy);
    EXPECT_FALSE(file.IsNewerThan(copy));  // a copy is as old as the file
    Put("b.txt", "changed");
    file.CopyTo(copy, true);
    EXPECT_EQ(Get("b.txt"), "changed");
}

TEST_F(FilesTest, WildcardsCountInTheLastName) {
    for (const char* name : {"Belege/März [1].pdf", "Belege/&#937;.txt", "Was?/a*"}) Put(name, "");
    for (const char* path :
         {"Belege/*", "belege\\*.PDF", "Belege/M?rz [1].*", "Belege/?.txt", "B*e", "Was?/a*", "Was?/??"})
        EXPECT_TRUE(FileExists(At(path))) << path;
    for (const char* path : {"Belege/*.tif", "Belege/*.pd", "Belege/??.txt", "Belege/*[12].pdf", "B*/*.pdf", "Fehlt/*"})
        EXPECT_FALSE(FileExists(At(path))) << path;
}

TEST_F(FilesTest, WhatIsNoRegularFileIsRefusedAtOnce) {
    ASSERT_EQ(mkfifo((Root / "pipe").c_str(), 0600), 0);
    for (const fs::path& path : {Root / "pipe", fs::path("/dev/zero"), Root}) {
        EXPECT_THROW(ReadWholeFile(path), CFileException) << path;
        CString text;
        EXPECT_FALSE(ReadTextFileEx(FromRealPath(path), text)) << path;
    }
}

TEST_F(FilesTest, TextFilesOfAnyEncodingAreRead) {
    using namespace std::string_literals;
    const CString longLine(10'000, 'x');
    const struct {
        std::string Bytes;
        int CodePage;
        CString Text;
    } cases[] = {
        {"", 0, ""},
        {"a\r\nb\n\nc", 0, "a\r\nb\r\n\r\nc\r\n"},
        {longLine, 0, longLine + "\r\n"},
        {"\xE4\x80", 0, "ä€\r\n"},
        {"\xC3\xA4\xCE\xA9\n", 0, "ä#\r\n"},
        {"\xC3\xA4\xE4", 0, "Ã¤ä\r\n"},
        {"\xC3\xA4\xE4", Utf8CodePage, "ää\r\n"},
        {"\xEF\xBB\xBF\xC3\xA4", 0, "ä\r\n"},
        {"\xFF\xFE\xE4\0\r\0\n\0\xAC\x20\xA9\x03"s, 0, "ä\r\n€#\r\n"},
        {"\xC3\xA4", 1252, "Ã¤\r\n"},
        {"\x84\xE1\xC9", 850, "äß#\r\n"},
        {std::string(longLine + "\xA4"), 28605, longLine + "€\r\n"},
        {"\xC1\x25\xC2", 37, "A\r\nB\r\n"},
        {"a\x81z", 1258, "a#z\r\n"},
        {"a\x82", 932, "a#\r\n"},
        {"\xEF\xBB\xBF\xC3\xA4", 850, "ä\r\n"},
    };
    for (const auto& [bytes, codePage, expected] : cases) {
        Put("a.txt", bytes);
        CString text = "before";
        EXPECT_TRUE(ReadTextFileEx(At("a.txt"), text, codePage));
        EXPECT_EQ(text, expected);
    }
    CString text;
    EXPECT_FALSE(ReadTextFileEx(At("missing.txt"), text));
    Put("a.txt", "a");
    EXPECT_FALSE(ReadTextFileEx(At("a.txt"), text, 4711));
    Put("a.txt", "a\r\nb\n\rc\rd\r\n\re");
    EXPECT_TRUE(ReadTextFile(At("a.txt"), text));
    EXPECT_EQ(text, "a\nb\nc\nd\ne");
    EXPECT_TRUE(CFilename(At("a.txt")).WriteText("a\nb\r\n"));
    EXPECT_EQ(Get("a.txt"), "a\r\nb\r\n");
}
