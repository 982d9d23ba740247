#include "util/FileAssociations.h"

#include "util/Files.h"
#include "util/Paths.h"

namespace {

TEST(FileAssociations, NameTheProgramOnce) {
    const std::filesystem::path data = ToRealPath(GetAppDataFolder());
    const std::filesystem::path entry = data / "applications/kalu-accounting.desktop";

    RegisterFileAssociations("/opt/my \"$100%\" \\books", data);
    // The desktop unescapes the line twice: first the text of the file, then the quoted word.
    EXPECT_NE(ReadWholeFile(entry).find("\nExec=\"/opt/my \\\\\"\\\\$100%%\\\\\" \\\\\\\\books\" %f\n"),
              std::string::npos);
    EXPECT_NE(ReadWholeFile(data / "mime/packages/kalu-accounting.xml").find("\"*.xpek\""), std::string::npos);

    const auto old = std::filesystem::file_time_type() + std::chrono::hours(1);
    std::filesystem::last_write_time(entry, old);
    RegisterFileAssociations("/opt/my \"$100%\" \\books", data);
    EXPECT_EQ(std::filesystem::last_write_time(entry), old);
    RegisterFileAssociations("/opt/other", data);
    EXPECT_NE(ReadWholeFile(entry).find("\"/opt/other\""), std::string::npos);
}

}  // namespace
