#include "platform/Settings.h"

#include <QTemporaryDir>
#include <fstream>

#include "platform/Clock.h"

namespace {

struct SettingsTest : testing::Test {
    QTemporaryDir Folder;
    std::filesystem::path File = Folder.path().toStdString() + "/new/settings";
};

TEST_F(SettingsTest, KeepsKindsApartAcrossPrograms) {
    const std::vector<uint8_t> bytes = {0, 255, 10, 34};
    {
        Settings settings(File);
        settings.Set("Frame\\Layout", "Width", 7);
        settings.Set("Frame\\Layout", "Digits", CString("7"));
        settings.Set("Frame\\Layout", "Pläne", CString("a = \"b\"\r\n\\ä€"));
        settings.Set("Frame\\Layout", "Bars", bytes);
        settings.Set("Frame\\Layout", "Empty", CString());
    }
    const Settings settings(File);
    EXPECT_EQ(settings.GetInt("frame\\LAYOUT", "width"), 7);
    EXPECT_EQ(settings.GetInt("Frame\\Layout", "Digits", -1), -1);
    EXPECT_EQ(settings.GetText("Frame\\Layout", "Width", "none"), "none");
    EXPECT_EQ(settings.GetText("Frame\\Layout", "Pläne"), "a = \"b\"\r\n\\ä€");
    EXPECT_EQ(settings.GetBytes("Frame\\Layout", "Bars"), bytes);
    EXPECT_TRUE(settings.Has("Frame\\Layout", "Empty"));
    EXPECT_FALSE(settings.Has("Frame\\Layout", "Missing"));
}

TEST_F(SettingsTest, RemovesSectionsWithThoseBelow) {
    Settings settings(File);
    for (const char* section : {"Frame", "frame\\Bars\\1", "Frames"}) settings.Set(section, "x", 1);
    settings.RemoveSection("Frame");
    EXPECT_FALSE(settings.Has("Frame", "x") || settings.Has("Frame\\Bars\\1", "x"));
    EXPECT_EQ(settings.GetNames("Frames"), std::vector<CString>{"x"});
}

TEST_F(SettingsTest, WritesOncePerBurst) {
    ManualClock clock;
    Settings settings(File);
    settings.Set("A", "x", 1);
    clock.Advance(400);
    settings.Set("A", "x", 2);
    clock.Advance(400);
    EXPECT_FALSE(settings.IsFlushDue());
    clock.Advance(100);
    EXPECT_TRUE(settings.IsFlushDue());
    EXPECT_TRUE(settings.Flush());
    settings.Set("A", "x", 2);
    clock.Advance(1000);
    EXPECT_FALSE(settings.IsFlushDue());
}

TEST_F(SettingsTest, TwoProgramsKeepEachOthersChanges) {
    Settings first(File);
    first.Set("A", "x", 1);
    first.Set("A", "gone", 1);
    first.Flush();
    Settings second(File);
    first.Set("A", "x", 2);
    first.Flush();
    second.Set("A", "y", 3);
    second.RemoveSection("B");
    second.Remove("A", "gone");
    second.Flush();
    const Settings stored(File);
    EXPECT_EQ(stored.GetInt("A", "x"), 2);
    EXPECT_EQ(stored.GetNames("A"), (std::vector<CString>{"x", "y"}));
}

TEST_F(SettingsTest, PutsAsideWhatItCannotRead) {
    std::filesystem::create_directories(File.parent_path());
    std::ofstream(File) << "{\"A\": {\"x\": 1";
    Settings settings(File);
    settings.Set("A", "y", 2);
    EXPECT_TRUE(settings.Flush());
    EXPECT_TRUE(std::filesystem::exists(File.string() + ".unreadable"));
}

}  // namespace
