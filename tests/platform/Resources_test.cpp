#include "platform/Resources.h"

#include <QDir>
#include <QLibraryInfo>
#include <QProcess>
#include <QTemporaryDir>
#include <fstream>
#include <sstream>

namespace {

// A language module of a few lines, packed as the real ones are.
struct LanguageModule {
    LanguageModule(const std::string& strings, const std::string& menus) {
        const std::string folder = Folder.path().toStdString() + "/";
        std::ofstream(folder + "strings.txt") << strings;
        std::ofstream(folder + "menus.txt") << menus;
        std::ofstream(folder + "module.qrc") << "<RCC><qresource prefix=\"/resources\">"
                                                "<file alias=\"strings/all.txt\">strings.txt</file>"
                                                "<file>menus.txt</file></qresource></RCC>";
        File = folder + "module.rcc";
        QProcess::execute(QLibraryInfo::path(QLibraryInfo::LibraryExecutablesPath) + QStringLiteral("/rcc"),
                          {QStringLiteral("--binary"), Folder.filePath(QStringLiteral("module.qrc")),
                           QStringLiteral("-o"), QString::fromStdString(File)});
        Loaded = LoadLanguageModule(File);
    }
    ~LanguageModule() { UnloadLanguageModule(); }

    QTemporaryDir Folder;
    std::string File;
    bool Loaded = false;
};

TEST(Resources, LanguageModuleIsLookedUpFirst) {
    EXPECT_EQ(LoadStringResource(19086), "Su");
    {
        const LanguageModule module("19086 S\xC3\xB6\n\n9000001  a\\tb\\n\\\\n \r\nno number\n", "");
        ASSERT_TRUE(module.Loaded);
        EXPECT_EQ(LoadStringResource(19086), "Sö");
        EXPECT_EQ(LoadStringResource(9000001), " a\tb\n\\n ");
        EXPECT_EQ(LoadStringResource(19087), "Mo");
        EXPECT_EQ(ReadResource("menus.txt"), "");
        // A file that is no module leaves the program's own texts.
        EXPECT_FALSE(LoadLanguageModule(module.Folder.path().toStdString() + "/strings.txt"));
        EXPECT_EQ(LoadStringResource(19086), "Su");
    }
    EXPECT_EQ(LoadStringResource(9000001), "");
    EXPECT_NE(ReadResource("menus.txt").value_or(""), "");
    EXPECT_FALSE(ReadResource("missing.txt"));
}

std::string ToText(const std::vector<MenuItem>& items) {
    std::string text;
    for (const MenuItem& item : items) {
        text += item.IsSeparator() ? "-" : item.Text;
        if (item.Command) text += "=" + std::to_string(item.Command);
        if (!item.Items.empty()) text += "(" + ToText(item.Items) + ")";
        text += " ";
    }
    return text;
}

TEST(Resources, Menus) {
    const LanguageModule module("",
                                "menu 9000001\n"
                                "    1 &New\\tCtrl+N\n"
                                "    > More\n"
                                "        2 Two\n"
                                "        > Deep\n"
                                "            3 Three\n"
                                "        - \n"
                                "        4 Four\n"
                                "    -\n"
                                "                5 Five\n"
                                "menu 9000002\n"
                                "    6 Six\n");
    EXPECT_EQ(ToText(LoadMenuResource(9000001).Items), "&New\tCtrl+N=1 More(Two=2 Deep(Three=3 ) - Four=4 ) - Five=5 ");
    EXPECT_EQ(ToText(LoadMenuResource(9000002).Items), "Six=6 ");
    EXPECT_TRUE(LoadMenuResource(9000003).Items.empty());
}

// Each file is written by itself: the same number in two of them would hide a text.
TEST(Resources, EveryStringHasItsOwnNumber) {
    std::map<std::string, std::string> lineOfNumber;
    const QDir folder(QStringLiteral(":/resources/strings"));
    for (const QString& name : folder.entryList(QDir::Files)) {
        std::istringstream text(*ReadResource("strings/" + CString(name.toStdString())));
        for (std::string line; std::getline(text, line);) {
            if (line.empty()) continue;
            const std::string number = line.substr(0, line.find(' '));
            const auto [before, isNew] = lineOfNumber.emplace(number, line);
            EXPECT_TRUE(isNew) << before->second << " / " << line << " in " << name.toStdString();
            EXPECT_GT(std::atoi(number.c_str()), 0) << line;
        }
    }
}

}  // namespace
