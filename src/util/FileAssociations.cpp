#include "util/FileAssociations.h"

#include "platform/Resources.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/Programs.h"

namespace {

constexpr std::string_view MimeTypes = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="application/x-kalu-accounting-pek">
    <comment>Kalu-Buchhaltung-pek-Buchhaltungs-Projekt</comment>
    <glob pattern="*.pek"/>
  </mime-type>
  <mime-type type="application/x-kalu-accounting-xpek">
    <comment>Kalu-Buchhaltung-xpek-Buchhaltungs-XML-Projekt</comment>
    <sub-class-of type="application/xml"/>
    <glob pattern="*.xpek"/>
  </mime-type>
</mime-info>
)";

constexpr std::string_view DesktopEntry = R"([Desktop Entry]
Type=Application
Name=Kalu-accounting
Icon=kalu-accounting
Terminal=false
Categories=Office;Finance;
MimeType=application/x-kalu-accounting-pek;application/x-kalu-accounting-xpek;
)";

// A word of the entry's command line: quoted, and its backslashes escaped once more as in every text of the file.
std::string QuoteForExec(const std::string& word) {
    std::string quoted = "\"";
    for (char character : word) {
        if (character == '\\')
            quoted += "\\\\\\\\";
        else if (character == '"' || character == '`' || character == '$')
            quoted.append("\\\\").append(1, character);
        else if (character == '%')
            quoted += "%%";
        else
            quoted += character;
    }
    return quoted + "\"";
}

bool WriteIfDifferent(const std::filesystem::path& path, const std::string& text) {
    if (std::filesystem::exists(path) && ReadWholeFile(path) == text) return false;
    std::filesystem::create_directories(path.parent_path());
    WriteFileSafely(path, text);
    return true;
}

}  // namespace

void RegisterFileAssociations(const std::filesystem::path& program, const std::filesystem::path& dataFolder) try {
    const std::filesystem::path mime = dataFolder / "mime", applications = dataFolder / "applications";
    std::string entry(DesktopEntry);
    entry.append("Exec=").append(QuoteForExec(program.string())).append(" %f\n");
    WriteIfDifferent(dataFolder / "icons/hicolor/scalable/apps/kalu-accounting.svg",
                     ReadResource("pictures/logo.svg").value());
    // The desktop looks at its own summaries of these folders.
    if (WriteIfDifferent(mime / "packages/kalu-accounting.xml", std::string(MimeTypes)))
        RunProgram({"update-mime-database", FromRealPath(mime)}, {}, true);
    if (WriteIfDifferent(applications / "kalu-accounting.desktop", entry))
        RunProgram({"update-desktop-database", FromRealPath(applications)}, {}, true);
} catch (const std::exception&) {
    // The program works without; it tries again at the next start.
}
