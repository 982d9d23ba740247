// Empty settings that take the place of the user's for as long as they live.
#pragma once

#include <QTemporaryDir>

#include "platform/Settings.h"

// A base, so that it is there before the settings and goes after them.
struct SettingsFolder {
    const QTemporaryDir Folder;
};

struct OwnSettings : private SettingsFolder, Settings {
    OwnSettings() : Settings(Folder.path().toStdString() + "/settings") { UseInstead(this); }
    ~OwnSettings() { UseInstead(nullptr); }
};
