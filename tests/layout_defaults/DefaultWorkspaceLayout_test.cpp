#include "layout_defaults/DefaultWorkspaceLayout.h"

#include <gtest/gtest.h>

#include <QScopeGuard>
#include <QTemporaryDir>
#include <set>

#include "layout_defaults/Hex.h"
#include "layout_defaults/SeedTable.h"
#include "layout_defaults/ToolbarState.h"
#include "platform/Resources.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/toolbars.h"
#include "util/Options.h"
#include "util/Version.h"

namespace {

namespace fs = std::filesystem;
using Bytes = std::vector<uint8_t>;

struct Seeding : testing::Test {
    Seeding() { Settings::UseInstead(&Store); }
    ~Seeding() override { Settings::UseInstead(nullptr); }

    Bytes Block(int bar, const char* key) const { return Store.GetBytes(GetToolbarSection(bar), key); }

    QTemporaryDir Folder;
    const fs::path Home = Folder.path().toStdString();
    Settings Store{Home / "settings"};
};

void ExpectEnds(const Bytes& block, std::string_view front, std::string_view back) {
    const Bytes first = Hex(front), last = Hex(back);
    ASSERT_GE(block.size(), first.size() + last.size());
    EXPECT_EQ(Bytes(block.begin(), block.begin() + first.size()), first);
    EXPECT_EQ(Bytes(block.end() - last.size(), block.end()), last);
}

int CountDifferences(const Bytes& a, const Bytes& b) {
    int count = 0;
    for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) count += a[i] != b[i];
    return count;
}

}  // namespace

TEST_F(Seeding, FillsEmptySettingsOnce) {
    const std::vector<SeedRecord> records = GetSeedRecords();
    std::array<int, 3> ofKind{};
    std::set<CString> sections;
    for (const SeedRecord& record : records) {
        ++ofKind[record.Value.index()];
        sections.insert(record.Section);
    }
    EXPECT_EQ(ofKind, (std::array{715, 46, 118}));
    EXPECT_EQ(sections.size(), 138u);

    SeedDefaultWorkspaceLayout();
    ASSERT_TRUE(Store.Flush());
    Settings nextStart(Home / "settings");
    size_t values = 0;
    for (const CString& section : sections) values += nextStart.GetNames(section).size();
    EXPECT_EQ(values, 848u);

    // Any writing would bring the file back.
    fs::remove(Home / "settings");
    Settings::UseInstead(&nextStart);
    SeedDefaultWorkspaceLayout();
    nextStart.Flush();
    EXPECT_FALSE(fs::exists(Home / "settings"));
}

TEST_F(Seeding, WritesOnlyWhatCountsAsMissing) {
    const CString bar = GetToolbarSection(Toolbar::Edit);
    const struct {
        CString Section, Key;
        Settings::Value Before, After;
    } cases[] = {
        {"MainFrame", "ProjektTreeSizeX", 0, 0},
        {"Printer", "dmCopies", -99, 1},
        {"Printer", "dmOrientation", CString("2"), 1},
        {"COptions", "Wahrung", CString(), CString()},
        {"COptions", "Monatssaldo", CString("-99"), CString("N")},
        {bar, "Name", CString("-99 "), CString("-99 ")},
        {bar, "Buttons", Bytes(), Bytes()},
        {bar, "OriginalItems", Bytes{1}, Bytes{1}},
        {bar, "Unknown", 5, 5},
        {"BarState-Bar1", "Visible", 1, 1},
        {"BarState-Bar2", "BarID", -99, 274},
        {"BarState-Bar2", "Visible", 1, 0},
        {"BarState-SCBar-243", "Visible", 1, 0},
        {"BarState-SCBar-243", "sizeHorzCX", 500, 500},
        {"BarState-Summary", "Visible", 1, 0},
    };
    SeedDefaultWorkspaceLayout();
    for (const auto& c : cases) Store.Set(c.Section, c.Key, c.Before);
    Store.Remove(bar, "OrigResetItems");
    SeedDefaultWorkspaceLayout();
    for (const auto& c : cases) {
        const Settings::Value stored[] = {Store.GetInt(c.Section, c.Key, -1), Store.GetText(c.Section, c.Key, "?"),
                                          Store.GetBytes(c.Section, c.Key)};
        EXPECT_TRUE(stored[c.After.index()] == c.After) << c.Section << " " << c.Key;
    }
    EXPECT_EQ(Block(Toolbar::Edit, "OrigResetItems").size(), 339u);
}

TEST_F(Seeding, BlocksOfTheBars) {
    const struct {
        int Bar;
        size_t Buttons, Original, Reset;
    } lengths[] = {{1500, 7516, 7489, 864}, {1891, 262, 234, 234},     {1893, 201, 164, 164},
                   {1894, 205, 164, 164},   {1895, 266, 234, 234},     {1899, 367, 339, 339},
                   {1909, 159, 129, 129},   {59392, 1449, 1424, 1514}, {593980, 5432, 5359, 0}};
    SeedDefaultWorkspaceLayout();
    for (const auto& [bar, buttons, original, reset] : lengths) {
        SCOPED_TRACE(bar);
        const ButtonsValue value = DecodeButtonsValue(Block(bar, "Buttons"));
        EXPECT_EQ(Block(bar, "Buttons").size(), buttons);
        EXPECT_EQ(EncodeButtonsValue(value), Block(bar, "Buttons"));
        EXPECT_EQ(value.Name, Store.GetText(GetToolbarSection(bar), "Name"));
        for (const auto& [key, length] : {std::pair("OriginalItems", original), {"OrigResetItems", reset}}) {
            const Bytes list = Block(bar, key);
            EXPECT_EQ(list.size(), length) << key;
            EXPECT_EQ(list.empty() ? list : EncodeItemList(DecodeItemList(list)), list) << key;
        }
    }

    const auto differences = [&](int bar, const char* key) {
        return CountDifferences(EncodeItemList(DecodeButtonsValue(Block(bar, "Buttons")).Items), Block(bar, key));
    };
    EXPECT_EQ(differences(1500, "OriginalItems"), 330);
    EXPECT_EQ(differences(59392, "OriginalItems"), 71);
    EXPECT_EQ(differences(59392, "OrigResetItems"), 27);
    EXPECT_EQ(differences(1899, "OrigResetItems"), 0);
    ExpectEnds(Block(1500, "Buttons"), "00200000 01000000 0700 FFFF 0100 1600", "00000000 0A'Menüleiste' CC000000");
    ExpectEnds(Block(1909, "Buttons"), "00200000 00000000 0300", "0D'Kontostruktur' 39000000");
    ExpectEnds(Block(59392, "OrigResetItems"), "2900 FFFF 0100 1200 'CBCGPToolbarButton' 03E10000 00000000 00000000",
               "FFFF 0100 1000 'CCustomizeButton' 00000000 00000000 FFFFFFFF 15'Symbolleistenoptionen'"
               "00000000 00000000 01000000 00000000 01000000 00000000 00000000 01000000 0000");
}

TEST_F(Seeding, OtherBlocks) {
    SeedDefaultWorkspaceLayout();
    const Bytes docking = Store.GetBytes("Settings\\BCGPDockManager-150", "DockingCBAndSliders");
    EXPECT_EQ(docking.size(), 1291u);
    // The slider of the templates up to its pane, and the last group from its container on.
    ExpectEnds(docking,
               "00000000 0C000000 00000000 00400000 01000000 FFFFFFFF FFFFFFFF 76030000 5B000000 7A030000 A8020000"
               "01000000 02000010 04000000 01000000 F2FEFFFF 77030000 00000000 00000000 00000000 01000000 0E090000",
               "12090000 00000000 00000000 00000000 00000000 01000000 12090000 01000000 12090000"
               "00000000 00000000 00000000");
    const Bytes usage = Store.GetBytes(ToolbarParameters::Section, "CommandsUsage");
    EXPECT_EQ(usage.size(), 342u);
    ExpectEnds(usage, "00010000 2A00 6D070000 06000000", "A7170000 02000000");
    EXPECT_EQ(Store.GetBytes("Settings\\MDIClientArea-0", "MDITabsState").size(), 60u);
    EXPECT_EQ(Store.GetBytes("Settings\\BCGPControlBar-1296", "RectRecentFloat"),
              Hex("B1080000 CBFFFFFF 000A0000 8E020000"));
}

TEST_F(Seeding, EveryOptionIsSeededInTheFormInWhichItIsRead) {
    SeedDefaultWorkspaceLayout();
    Settings saved(Home / "saved");
    COptions options;
    options.Load();
    Settings::UseInstead(&saved);
    options.Save();
    for (const CString& name : saved.GetNames("COptions")) {
        EXPECT_TRUE(Store.Has("COptions", name)) << name;
        EXPECT_EQ(Store.GetInt("COptions", name, -1), saved.GetInt("COptions", name, -1)) << name;
    }
    EXPECT_EQ(options.Wahrung, "Euro");
    EXPECT_EQ(options.Verzogerungszeit, 0);
    EXPECT_NE(Store.GetText(LastVersion::Section, LastVersion::Name, GetProgramVersion()), GetProgramVersion());
}

TEST_F(Seeding, ProjectsAndVouchersLieInTheUsersDocuments) {
    const auto restore = qScopeGuard([home = qgetenv("HOME")] { qputenv("HOME", home); });
    qputenv("HOME", Folder.path().toUtf8());
    for (const fs::path& documents : {Home, Home / "Documents"}) {
        fs::create_directories(documents);
        Store.RemoveSection("COptions");
        SeedDefaultWorkspaceLayout();
        EXPECT_EQ(Store.GetText("COptions", "Verzeichnis_Projekte"), documents.string());
        EXPECT_EQ(Store.GetText("COptions", "Belegverzeichnis"), (documents / "Belege").string());
        EXPECT_TRUE(fs::is_empty(documents));
    }
}

TEST_F(Seeding, ResetBringsBackBarsAndPanesOnly) {
    const struct {
        CString Section, Key;
        int After;
    } cases[] = {{"BarState-Bar1", "XPos", -3},
                 {"Settings\\BCGPBaseControlBar-2318", "IsVisible", 1},
                 {ToolbarParameters::Section, ToolbarParameters::LargeIcons, 0},
                 {WindowPlacementSection, "ShowCmd", 77},
                 {"Settings", "ApplicationLook", 77},
                 {"MainFrame", "ProjektTreeSizeX", 77},
                 {"Printer", "dmCopies", 77},
                 {"COptions", "Sprache", 77}};
    for (const auto& c : cases) Store.Set(c.Section, c.Key, 77);
    WriteToolbarButtons(Toolbar::Standard, {{Cmd::Save}});
    WriteDefaultWorkspaceLayout();
    for (const auto& c : cases) EXPECT_EQ(Store.GetInt(c.Section, c.Key), c.After) << c.Key;
    EXPECT_EQ(Block(Toolbar::Standard, "Buttons").size(), 1449u);
}

TEST_F(Seeding, ToolbarsHaveTheCommandsOfTheirResources) {
    SeedDefaultWorkspaceLayout();
    for (ToolbarResource& toolbar : LoadToolbars()) {
        const auto buttons = ReadToolbarButtons(toolbar.Id);
        ASSERT_TRUE(buttons) << toolbar.Id;
        std::vector<int> commands;
        for (const ToolbarButton& button : *buttons) {
            if (!button.IsSeparator() && !button.Hidden) commands.push_back(button.Command);
        }
        std::erase(toolbar.Commands, 0);
        EXPECT_EQ(commands, toolbar.Commands);
        EXPECT_EQ(IsShippedVisible(toolbar.Id), toolbar.Id == Toolbar::Standard);
    }
}

TEST_F(Seeding, ButtonsAreReadAsWrittenOrNotAtAll) {
    const std::vector<ToolbarButton> buttons{{Cmd::Print, true}, {}, {Cmd::SaveAs}, {0, true}, {Cmd::Print}};
    EXPECT_FALSE(ReadToolbarButtons(Toolbar::Edit));
    WriteToolbarButtons(Toolbar::Edit, buttons);
    EXPECT_EQ(ReadToolbarButtons(Toolbar::Edit), buttons);

    SeedDefaultWorkspaceLayout();
    const Bytes seeded = Block(Toolbar::Standard, "Buttons");
    WriteToolbarButtons(Toolbar::Standard, ReadToolbarButtons(Toolbar::Standard).value());
    EXPECT_EQ(Block(Toolbar::Standard, "Buttons"), seeded);
    for (auto end = seeded.begin(); end != seeded.end(); ++end) {
        Store.Set(GetToolbarSection(Toolbar::Standard), "Buttons", Bytes(seeded.begin(), end));
        ASSERT_FALSE(ReadToolbarButtons(Toolbar::Standard)) << end - seeded.begin();
    }
}

TEST_F(Seeding, WindowPlacement) {
    EXPECT_FALSE(ReadSeededWindowPlacement());
    SeedDefaultWorkspaceLayout();
    EXPECT_FALSE(ReadSeededWindowPlacement()) << "nobody chose it";
    Store.Set(WindowPlacementSection, "MainWindowRect", Hex("14000000 1E000000 BC020000 26020000"));
    EXPECT_EQ(ReadSeededWindowPlacement().value().Rect, (LayoutRect{20, 30, 700, 550}));
    EXPECT_FALSE(ReadSeededWindowPlacement().value().Maximised);
    Store.Set(WindowPlacementSection, "ShowCmd", 3);
    EXPECT_TRUE(ReadSeededWindowPlacement().value().Maximised);
    for (const char* damaged : {"00000000 00000000 10000000 100000", "20000000 00000000 10000000 10000000",
                                "00000080 00000000 FFFFFF7F 10000000"}) {
        Store.Set(WindowPlacementSection, "MainWindowRect", Hex(damaged));
        EXPECT_FALSE(ReadSeededWindowPlacement()) << damaged;
    }
}

TEST(ShippedLayout, TwoOfTheFifteenPanesAreShown) {
    std::set<int> panes;
    std::vector<std::tuple<int, DockEdge, int>> shown;
    for (const auto& [edge, group] : GetShippedPaneGroups()) {
        for (const int pane : group) {
            const LayoutRect rect = GetShippedDockedRect(pane);
            EXPECT_TRUE(panes.insert(pane).second && rect.Height() > 0) << pane;
            if (IsShippedVisible(pane))
                shown.emplace_back(pane, edge, edge == DockEdge::Bottom ? rect.Height() : rect.Width());
        }
    }
    EXPECT_EQ(panes.size(), 15u);
    EXPECT_EQ(shown, (decltype(shown){{Pane::Muster, DockEdge::Right, 263},
                                      {Pane::von_Buchung_abhangige_Konten, DockEdge::Bottom, 143}}));
}
