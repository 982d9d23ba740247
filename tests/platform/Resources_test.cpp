#include "platform/Resources.h"

#include "platform/LanguageModule.h"
#include "resources/menus.h"
#include "resources/strings/dates.h"

namespace {

TEST(Resources, LanguageModuleIsLookedUpFirst) {
    EXPECT_EQ(LoadStr(Str::Sunday), "Su");
    {
        const LanguageModule module(LanguageModule::Files{
            {"strings/all.txt", "19086 S\xC3\xB6\n\n9000001=New  a\\tb\\n\\\\n \r\nno number\n57603 Sichert\n"},
            {"menus.txt", ""}});
        ASSERT_TRUE(module.Loaded);
        EXPECT_EQ(LoadStr(Str::Sunday), "Sö");
        EXPECT_EQ(LoadStr(StringId{9000001}), " a\tb\n\\n ");
        EXPECT_EQ(LoadStr(Str::Monday), "Mo");
        EXPECT_EQ(LoadPrompt(Cmd::Save), "Sichert");
        EXPECT_EQ(LoadPrompt(Cmd::Print), "\nPrint");
        EXPECT_EQ(ReadResource("menus.txt"), "");
        // A file that is no module leaves the program's own texts.
        EXPECT_FALSE(LoadLanguageModule(module.Folder.path().toStdString() + "/all.txt"));
        EXPECT_EQ(LoadStr(Str::Sunday), "Su");
    }
    EXPECT_THROW(LoadStr(StringId{9000001}), std::logic_error);
    EXPECT_NE(ReadResource("menus.txt").value_or(""), "");
    EXPECT_FALSE(ReadResource("missing.txt"));
    EXPECT_FALSE(LanguageModule("menus.txt", "menu 1\n    NoSuchCommand Text\n").Loaded);
}

TEST(Resources, ADamagedModuleStopsNothing) {
    // The text is long enough to be packed.
    const LanguageModule module("texts.txt", "strings\n  Sunday So\n" + std::string(400, '#'));
    const auto file = module.Folder.path().toStdString() + "/module.rcc";
    const std::string whole = (std::stringstream() << std::ifstream(file).rdbuf()).str();
    auto load = [&](const std::string& bytes) {
        UnloadLanguageModule();
        std::ofstream(file) << bytes;
        const bool loaded = LoadLanguageModule(file);
        EXPECT_EQ(LoadStr(Str::Monday), "Mo");
        EXPECT_TRUE(ReadResource("menus.txt"));
        return loaded;
    };
    const auto handler = qInstallMessageHandler([](QtMsgType, const QMessageLogContext&, const QString&) {});
    for (size_t at = 0; at < whole.size(); ++at) {
        EXPECT_FALSE(load(whole.substr(0, at))) << at;
        load(whole.substr(0, at) + '\x7F' + whole.substr(at + 1));
    }
    qInstallMessageHandler(handler);
    // The texts in force do not depend on the file, which a build writes anew.
    ASSERT_TRUE(load(whole));
    std::filesystem::resize_file(file, 0);
    EXPECT_TRUE(ReadResource("texts.txt").value_or("").starts_with("strings"));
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
    const LanguageModule module("menus.txt",
                                "menu 9000001=First\n"
                                "    1=One &New\\tCtrl+N\n"
                                "    > More\n"
                                "        2 Two\n"
                                "        > Deep\n"
                                "            3 Three\n"
                                "        - \n"
                                "        4 Four\n"
                                "    -\n"
                                "                5 Five\n"
                                "menu 9000002\n"
                                "    Copy Six\n");
    EXPECT_EQ(ToText(LoadMenuResource(9000001).Items), "&New\tCtrl+N=1 More(Two=2 Deep(Three=3 ) - Four=4 ) - Five=5 ");
    EXPECT_EQ(ToText(LoadMenuResource(9000002).Items), "Six=2001 ");
    EXPECT_THROW(LoadMenuResource(9000003), std::logic_error);
}

}  // namespace
