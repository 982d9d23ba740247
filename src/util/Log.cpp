#include "util/Log.h"

#include <atomic>
#include <fstream>
#include <mutex>

#include "platform/Clock.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace {

std::atomic<bool> g_logging = false;
std::mutex g_mutex;

}  // namespace

void StartLog() {
    g_logging = true;
    std::error_code ignored;
    std::filesystem::remove(ToRealPath(BuildFilename(GetProgramDirectory(), "log.txt")), ignored);
}

void StopLog() { g_logging = false; }

void WriteLog(const CString& message) {
    if (!g_logging) return;
    const std::lock_guard lock(g_mutex);

    CString line = message;
    line.Replace("\r", "\\r");
    line.Replace("\t", "\\t");
    line.Replace("\n", "\\n");

    const COleDateTime now = GetCurrentTime();
    CString day = DateKeyStr(now);
    day.insert(6, "_").insert(4, "_");
    const CString folder = BuildFilename(GetAppDataFolder(), "KaluAccounting/");
    const CString path = BuildFilename(folder, "log" + day + ".txt");
    CreateDirectoryPath(folder);

    // The first line of a day tells the date too.
    const CString time = FileExists(path) ? TimeStr(now) : DateTimeStr(now);
    std::ofstream file(ToRealPath(path), std::ios::app | std::ios::binary);
    file << time << ' ' << line << "\r\n" << std::flush;
    if (!file) throw CFileException("Can't write the log file " + path);
}
