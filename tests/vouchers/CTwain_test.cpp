#include "vouchers/CTwain.h"

#include <QTemporaryDir>

#include "platform/UserInterface.h"
#include "util/Files.h"

// With SANE's test device: padded rows, and colour in three frames.
TEST(Twain, EveryKindOfFrameGivesTheSamePictureAndAJamGivesNone) {
    const QTemporaryDir temporary;
    const std::filesystem::path folder = temporary.path().toStdString();
    WriteFileSafely(folder / "dll.conf", "test\n");
    WriteFileSafely(folder / "test.conf", "resolution 50\nppl-loss 3\nthree-pass true\ntest-picture \"Solid white\"\n");
    qputenv("SANE_CONFIG_DIR", folder.c_str());
    ScriptedUser user;
    CTwain scanner(CTwain::FindSources().at(0).Name);
    std::vector<ScannedSheet> sheets;
    auto scan = [&] { sheets.clear(), scanner.Acquire([&](auto& sheet) { return sheets.push_back(sheet), true; }); };

    for (const char* mode : {"Gray", "Color"}) {
        for (const char* depth : {"1", "8", "16"}) {
            scanner.SetOption("mode", mode), scanner.SetOption("depth", depth);
            scan();
            ASSERT_EQ(sheets.size(), 1u);
            EXPECT_EQ(sheets[0].Samples, std::vector<uint8_t>(154 * 196 * (*mode == 'G' ? 1 : 3), 255))
                << mode << depth;
        }
    }

    scanner.SetOption("read-return-value", "SANE_STATUS_JAMMED");
    EXPECT_THROW(scan(), CException);
    EXPECT_TRUE(sheets.empty());
    EXPECT_THROW(CTwain("none:0"), CException);
}
