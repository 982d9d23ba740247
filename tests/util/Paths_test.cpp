#include "util/Paths.h"

#include <QTemporaryDir>
#include <fstream>

#include "util/CDirectory.h"

TEST(Paths, AFolderAndANameAreJoined) {
    const struct {
        CString Folder, Name, Result;
    } cases[] = {
        {"c:\\Janu", "\\abc.def", "c:\\abc.def"},
        // Both separators are understood, and the folder's own is kept.
        {"/opt/x/", "Example.pek", "/opt/x/Example.pek"},
        {"/home/x", "2022\\März\\a.pdf", "/home/x/2022/März/a.pdf"},
        {"C:\\Belege", "2022/a.pdf", "C:\\Belege\\2022\\a.pdf"},
        {"C:\\Belege", "/home/x/a.pdf", "/home/x/a.pdf"},
        {"/home", "../../a.pdf", "/a.pdf"},
        {"a", "../../b", "../b"},
        {"a", "..", "."},
        {"/home/x", "Kasse 12:30.pdf", "/home/x/Kasse 12:30.pdf"},
        {"/home/x", "https://example.org/a", "https://example.org/a"},
    };
    for (const auto& [folder, name, result] : cases)
        EXPECT_EQ(BuildFilename(folder, name), result) << folder << " + " << name;
}

TEST(Paths, APathFallsIntoItsParts) {
    const struct {
        CString Path, Drive, Folder, Name, Extension;
    } cases[] = {
        {"\\\\Server\\Freigabe\\Datei.txt", "", "\\\\Server\\Freigabe\\", "Datei", ".txt"},
        {"c:a.b.txt", "c:", "", "a.b", ".txt"},
        {"/home/x.y/Datei", "", "/home/x.y/", "Datei", ""},
        {"C:\\Daten\\.profile", "C:", "\\Daten\\", "", ".profile"},
    };
    for (const auto& [path, drive, folder, name, extension] : cases) {
        const PathParts parts = SplitPath(path);
        EXPECT_EQ(parts.Drive, drive);
        EXPECT_EQ(parts.Folder, folder);
        EXPECT_EQ(parts.Name, name);
        EXPECT_EQ(parts.Extension, extension);
    }
    EXPECT_EQ(GetFileTitle("C:\\Daten\\.profile"), ".profile");
    EXPECT_EQ(GetFileExtension("C:\\Daten\\.profile"), "");
    EXPECT_EQ(ChangeExtension("/x/a.b.txt", ".p.d.f"), "/x/a.b.pdf");
    EXPECT_EQ(ChangeExtension("/x/a.txt", ""), "/x/a");
    EXPECT_EQ(ReplaceExtension("/x/a.txt", ""), "/x/a.");
    EXPECT_EQ(GetLastFolderName("C:\\Ordner\\Unterordner\\Datei.txt"), "Unterordner");
    EXPECT_EQ(GetLastFolderName("Datei.txt"), "");
}

TEST(Paths, FoldersKnowTheirParentsAndEachOther) {
    const struct {
        CDirectory Path;
        CString Name, Parent, Normalized;
    } folders[] = {
        {"x:\\Test\\MeinVerzeichnis\\", "MeinVerzeichnis", "x:\\Test", "x:\\Test\\MeinVerzeichnis"},
        {"x:\\Test\\..\\MeinVerzeichnis\\", "MeinVerzeichnis", "x:", "x:\\MeinVerzeichnis"},
        {"x:\\Test\\.\\.\\Belege.2022\\", "Belege.2022", "x:\\Test", "x:\\Test\\Belege.2022"},
        {"x:\\A\\B\\C\\..\\..\\MeinVerzeichnis", "MeinVerzeichnis", "x:\\A", "x:\\A\\MeinVerzeichnis"},
        {"x:\\A\\B\\C\\D\\..", "C", "x:\\A\\B", "x:\\A\\B\\C"},
        {"/home/x", "x", "/home", "/home/x"},
        {"/home", "home", "/", "/home"},
        {"/", "/", "", "/"},
        {"\\\\PC1\\A", "A", "\\\\PC1", "\\\\PC1\\A"},
    };
    for (const auto& [path, name, parent, normalized] : folders) {
        EXPECT_EQ(path.GetName(), name);
        EXPECT_EQ(path.GetParent(), parent);
        EXPECT_EQ(path.Normalize(), normalized);
    }
    const struct {
        CDirectory From, To;
        CString Result;
    } relations[] = {
        {"/home/x/Projekt", "/home/x/Belege", "../Belege"},
    };
    for (const auto& [from, to, result] : relations) EXPECT_EQ(from.RelativePath(to), result);
}

TEST(Paths, StoredPathsFindRealFiles) {
    const QTemporaryDir temporary;
    const std::filesystem::path root = temporary.path().toStdString();
    const CString folder = FromRealPath(root);
    std::filesystem::create_directories(root / ToRealText("Büro/März"));
    const std::filesystem::path file = root / ToRealText("Büro/März/Konto.PDF");
    std::ofstream(file) << "x";
    for (const char* path : {"Büro\\März\\Konto.PDF", "büro/MÄRZ\\konto.pdf"})
        EXPECT_EQ(ToRealPath(BuildFilename(folder, path)), file);
    // The part of the path that does not exist yet keeps its name, in the folder that does.
    EXPECT_EQ(ToRealPath(folder + "\\BÜRO\\Neu\\a.pdf"), root / ToRealText("Büro/Neu/a.pdf"));
    EXPECT_EQ(ToRealPath("C:\\Daten\\a.pdf"), "/C:/Daten/a.pdf");
}

TEST(Paths, EveryRealNameSurvivesAsText) {
    const std::pair<const char*, CString> cases[] = {
        {"\xC3\xA4\xE2\x82\xAC.txt", "ä€.txt"},
        {"\xCE\xA9.txt", "&#937;.txt"},
        {"a\\b", "a&#92;b"},
        {"&#937;&", "&#38;#937;&"},
    };
    for (const auto& [real, text] : cases) {
        EXPECT_EQ(FromRealPath(real), text);
        EXPECT_EQ(ToRealPath(text), real);
    }
    for (const CString text : {"&#47;", "&#0;", "&#55296;", "&#x;", "&#65"}) EXPECT_EQ(ToRealPath(text), text.c_str());
}
