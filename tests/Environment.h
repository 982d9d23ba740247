// What every test program sets up first: German settings and time, and folders of its own in the place of the user's.
#pragma once

#include <QTemporaryDir>

#include "platform/Regional.h"

struct TestEnvironment {
    TestEnvironment() {
        qputenv("XDG_CONFIG_HOME", (Home.path() + QStringLiteral("/config")).toUtf8());
        qputenv("XDG_DATA_HOME", (Home.path() + QStringLiteral("/data")).toUtf8());
        qputenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3");
        SetRegionalSettings(RegionalSettings::German());
    }
    QTemporaryDir Home;
};
