#include "vouchers/Vorschau.h"

#include <QTemporaryDir>
#include <QUrl>

#include "platform/Resources.h"
#include "resources/strings/document_view.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/Programs.h"
#include "util/Strings.h"
#include "vouchers/Belegverwendung.h"
#include "vouchers/Mail.h"

namespace fs = std::filesystem;

namespace {

constexpr std::chrono::seconds LongestConversion{60};

// The folder is for this user alone, and gone when the program ends.
fs::path GetPrivateFolder() {
    static const QTemporaryDir folder;
    if (!folder.isValid()) throw CException(FromUtf8(folder.errorString().toStdString()));
    return folder.path().toStdString();
}

// Converts a copy, so that no lock file is left beside the voucher. LibreOffice's exit code says nothing: only the
// result counts.
std::string RunLibreOfficeConversion(const fs::path& document) {
    const fs::path folder = GetPrivateFolder() / "conversion";
    // Under a locale that is not UTF-8, or not installed, LibreOffice finds no file with an umlaut in its name.
    const fs::path copy = folder / ("document" + document.extension().native());
    fs::remove_all(folder);
    fs::create_directory(folder);
    fs::copy_file(document, copy);
    // With the user's own profile, soffice would hand the work to a running LibreOffice, and come back at once.
    const QUrl profile = QUrl::fromLocalFile(QString::fromStdString(GetPrivateFolder() / "profile"));
    const ProgramStart run =
        RunProgramWithProgress({"soffice", "-env:UserInstallation=" + profile.toEncoded().toStdString(), "--headless",
                                "--convert-to", "pdf", "--outdir", FromRealPath(folder), FromRealPath(copy)},
                               FromRealPath(folder), LoadStr(Str::PreparingPreview), LongestConversion,
                               FormatStr(LoadStr(Str::CallingConverter), "LibreOffice"));
    const fs::path result = fs::path(copy).replace_extension(".pdf");
    return !run.Cancelled && !run.TimedOut && fs::exists(result) ? ReadWholeFile(result) : std::string();
}

struct Converter {
    const char* Sources;
    const char* Target;
    std::string (*Run)(const fs::path& document);  // empty when it fails

    bool Takes(const fs::path& file) const {
        return CString(Sources).Contains("[" + CFilename(FromRealPath(file.filename())).GetExtension() + "]");
    }
    fs::path GetPreview(const fs::path& document) const {
        return document.parent_path() / ("Preview_" + document.stem().native() + Target);
    }
    // z.docx and z.xlsx would have the same preview.
    bool IsShared(const fs::path& document) const {
        for (auto& other : fs::directory_iterator(document.parent_path()))
            if (other.path().stem() == document.stem() && other.path() != document && Takes(other)) return true;
        return false;
    }
};

constexpr Converter Converters[] = {
    {"[.ods][.odt][.doc][.docx][.xls][.xlsx]", ".pdf", RunLibreOfficeConversion},
    {"[.msg]", ".html", [](const fs::path& document) { return MailAsHtml(ReadWholeFile(document)); }},
};

bool IsUpToDate(const fs::path& preview, fs::file_time_type time) {
    using std::chrono::seconds;
    return fs::is_regular_file(preview) && floor<seconds>(fs::last_write_time(preview)) == floor<seconds>(time);
}

// Where the document's folder can't be written, the preview is shown from the private one. The same holds where a file
// of the preview's name is the voucher of a booking, which must stay as it is.
fs::path Keep(const fs::path& preview, const std::string& bytes, fs::file_time_type time) {
    try {
        if (!fs::is_symlink(preview) && Belegverwendung::FindUsers(FromRealPath(preview)).empty()) {
            WriteFileSafely(preview, bytes, [&](const fs::path& written) { fs::last_write_time(written, time); });
            return preview;
        }
    } catch (const std::exception&) {
    }
    const fs::path instead = GetPrivateFolder() / "preview" / ("Preview" + preview.extension().native());
    fs::create_directory(instead.parent_path());
    WriteFileSafely(instead, bytes);
    return instead;
}

std::optional<fs::path> FindOrMakePreview(const fs::path& document) {
    const auto time = fs::last_write_time(document);
    for (auto& converter : Converters)
        if (const fs::path preview = converter.GetPreview(document);
            IsUpToDate(preview, time) && !converter.IsShared(document))
            return preview;
    for (auto& converter : Converters)
        if (converter.Takes(document))
            if (const std::string bytes = converter.Run(document); !bytes.empty())
                return Keep(converter.GetPreview(document), bytes, time);
    return {};
}

}  // namespace

bool PreparePreview(CFilename& file) {
    if (GetPathType(file) != PathFile) return false;
    if (file.HasExtension("pdf") || file.HasExtension("html")) return true;
    try {
        const auto preview = FindOrMakePreview(fs::absolute(ToRealPath(file)));
        if (preview) file = FromRealPath(*preview);
        return preview.has_value();
    } catch (const fs::filesystem_error&) {
    } catch (const CFileException&) {
    }
    return false;
}
