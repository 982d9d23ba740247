#include "vouchers/CTwain.h"

#include <sane/sane.h>

#include <QTemporaryDir>

#include "platform/UserInterface.h"
#include "util/Files.h"

// The tests scan with SANE's test device, which sends padded rows, and colour in three frames.
class Twain : public testing::Test {
protected:
    Twain() {
        const std::filesystem::path folder = m_folder.path().toStdString();
        WriteFileSafely(folder / "dll.conf", "test\n");
        WriteFileSafely(folder / "test.conf",
                        "resolution 50\nppl-loss 3\nthree-pass true\ntest-picture \"Solid white\"\n");
        qputenv("SANE_CONFIG_DIR", folder.c_str());
    }

private:
    const QTemporaryDir m_folder;
    ScriptedUser m_user;
};

TEST_F(Twain, EveryKindOfFrameGivesTheSamePictureAndAJamGivesNone) {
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

// The driver's reader is cancelled at any moment, from its start to its end. A reader that held a lock then would keep
// the next one from starting.
TEST_F(Twain, NoCancelledScanHoldsUpTheNext) {
    CTwain::FindSources();
    SANE_Handle scanner;
    ASSERT_EQ(sane_open("test:0", &scanner), SANE_STATUS_GOOD);
    for (int i = 0; i < 500; ++i) {
        ASSERT_EQ(sane_start(scanner), SANE_STATUS_GOOD);
        if (i % 2) usleep(i % 200);
        sane_cancel(scanner);
    }
    sane_close(scanner);
}
