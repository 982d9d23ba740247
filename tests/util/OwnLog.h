// For a test that starts the log: an empty data folder of its own, and the log is off again afterwards.
#pragma once

#include <QTemporaryDir>
#include <filesystem>

#include "util/Log.h"

struct OwnLog {
    OwnLog() { qputenv("XDG_DATA_HOME", Data.path().toUtf8()); }
    ~OwnLog() { StopLog(), qputenv("XDG_DATA_HOME", Before); }

    const QByteArray Before = qgetenv("XDG_DATA_HOME");
    const QTemporaryDir Data;
    const std::filesystem::path Folder = Data.path().toStdString() + "/KaluAccounting";
};
