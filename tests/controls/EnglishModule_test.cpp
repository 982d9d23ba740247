// The language module that the build makes, held against the built-in texts.
#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "controls/ControlSheet.h"
#include "platform/LanguageModule.h"
#include "platform/ModuleTexts.h"
#include "platform/ResourceNames.h"
#include "resources/menus.h"
#include "resources/strings/dates.h"

namespace {

struct English {
    English() {
        const QString file = QApplication::applicationDirPath() + QStringLiteral("/language/english.rcc");
        EXPECT_TRUE(LoadLanguageModule(file.toStdString()));
    }
    ~English() { UnloadLanguageModule(); }
};

bool IsDialog(std::string_view name) { return name.starts_with("Dlg::") && name.ends_with("::Dialog"); }

// Calls back with each menu and submenu.
void ForEachMenu(const std::function<void(const std::string& place, const std::vector<MenuItem>&)>& visit) {
    const std::function<void(const std::string&, const std::vector<MenuItem>&)> walk = [&](auto& place, auto& items) {
        visit(place, items);
        for (size_t i = 0; i < items.size(); ++i)
            if (!items[i].Items.empty()) walk(place + " " + std::to_string(i), items[i].Items);
    };
    for (const auto& [name, number] : GetResourceNames())
        if (name.starts_with("Menu::")) walk(std::string(name), LoadMenuResource(number).Items);
}

// Every text in force, by where it stands.
std::map<std::string, CString> LoadAllTexts() {
    std::map<std::string, CString> texts;
    for (const auto& [view, number] : GetResourceNames()) {
        const std::string name(view);
        if (name.starts_with("Str::")) texts[name] = LoadStr(StringId{number});
        if (name.starts_with("Cmd::")) texts[name] = LoadPrompt(number);
        if (!IsDialog(name)) continue;
        DialogResource dialog = LoadDialog(DialogId{number});
        dialog.Pages.push_back({{}, dialog.Controls});
        for (const auto& page : dialog.Pages)
            for (const ControlSpec& spec : page.Controls) texts[name + " " + std::to_string(spec.Id)] = spec.Text;
    }
    ForEachMenu([&](auto& place, auto& items) {
        for (size_t i = 0; i < items.size(); ++i) texts[place + " " + std::to_string(i)] = items[i].Text;
    });
    return texts;
}

std::vector<std::string> GetPlaceholders(const std::string& text) {
    static const std::regex placeholder("%( ?[sid]\\b|[1-9])");
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder), std::sregex_token_iterator()};
}

TEST(LanguageModule, ReplacesSingleTextsAndTellsOfLinesThatDoNothing) {
    const auto builtIn = LoadAllTexts();
    {
        const LanguageModule module("texts.txt",
                                    "strings\n  Yes Ja\n  No No\n  Maybe Vielleicht\n"
                                    "prompts\n  Save Sichert\\nSichern\n"
                                    "menus\n  ExportRun Los\n  NewBuchung Buchung\n"
                                    "menu Buchung\n  NewBuchung Unterbuchung\n  Save Sichern\n"
                                    "menu Main\n  >File>New Neu\n"
                                    "dialog Konto\n  5512 Umgekehrt\n  5522 Feld\n  77 Nichts\n");
        std::multiset<std::string> changed;
        for (const auto& [place, text] : LoadAllTexts())
            if (text != builtIn.at(place)) changed.insert(text);
        EXPECT_EQ(changed, (std::multiset<std::string>{"Ja", "Sichert\nSichern", "Los", "Buchung", "Buchung",
                                                       "Unterbuchung", "Neu", "Umgekehrt"}));
        EXPECT_EQ(GetIdleModuleTexts(), (std::vector<CString>{"dialog Konto 5522", "dialog Konto 77",
                                                              "menu Buchung Save", "strings Maybe", "strings No"}));
    }
    EXPECT_FALSE(LanguageModule("texts.txt", "strings\n  Yes Ja\n  Yes Jawohl\n").Loaded);
    EXPECT_EQ(LoadAllTexts(), builtIn);
}

TEST(EnglishModule, EachLineChangesATextAndKeepsItsPlaceholders) {
    const auto builtIn = LoadAllTexts();
    const English english;
    for (const auto& [place, text] : LoadAllTexts())
        EXPECT_EQ(GetPlaceholders(text), GetPlaceholders(builtIn.at(place))) << place;
    for (const CString& line : GetIdleModuleTexts()) ADD_FAILURE() << line.c_str() << " names nothing, or is a copy";
}

// Books must read the same, whichever language they were kept in.
TEST(EnglishModule, LeavesAloneWhatIsStoredOrCompared) {
    const std::regex kept(
        "Str::(Property.*|Separator.*|ReversalPrefix|OpeningBookingText|BatchDefaultName|ImportGroupName|DateFormat|"
        "ExampleProject)");
    const auto builtIn = LoadAllTexts();
    const English english;
    for (const auto& [place, text] : LoadAllTexts())
        EXPECT_TRUE(text == builtIn.at(place) || !std::regex_match(place, kept)) << place;
}

TEST(EnglishModule, GivesWayToWhatFilesHold) {
    const CString builtIn = LoadStr(Str::InvalidDate);
    const English english;
    EXPECT_NE(LoadStr(Str::InvalidDate), builtIn);
    const StoredWording wording;
    EXPECT_EQ(LoadStr(Str::InvalidDate), builtIn);
}

TEST(EnglishModule, HasNoAccessKeyTwiceInAMenu) {
    const English english;
    ForEachMenu([](auto& place, auto& items) {
        std::set<int> keys;
        for (const MenuItem& item : items) {
            const size_t at = item.Text.find('&');
            // These two items only hold the place of the list of bars.
            if (at == CString::npos || item.Command == Cmd::ToolbarList || item.Command == Cmd::CaptionBar) continue;
            EXPECT_TRUE(keys.insert(std::tolower(item.Text[at + 1])).second) << place << ": " << item.Text.c_str();
        }
    });
}

// A text that is too long for its place is not cut off: it stretches the whole form. Narrow forms have room for that.
TEST(EnglishModule, WidensNoForm) {
    auto measure = [] {
        std::map<std::string_view, int> widths;
        for (const auto& [name, number] : GetResourceNames())
            if (IsDialog(name)) widths[name] = ControlSheet(DialogId{number}).minimumSizeHint().width();
        return widths;
    };
    const auto builtIn = measure();
    const English english;
    for (const auto& [name, width] : measure()) EXPECT_LE(width, std::max(builtIn.at(name) * 1.05, 450.0)) << name;
}

}  // namespace
