// For the benchmarks that need windows or fonts.
#pragma once

#include <QApplication>
#include <QTemporaryDir>
#include <clocale>

// The application gets settings of its own, and no display.
inline void StartApplication() {
    if (qApp) return;
    static const QTemporaryDir home;
    qputenv("XDG_CONFIG_HOME", home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static int count = 1;
    static char name[] = "bench", *words[] = {name, nullptr};
    new QApplication(count, words);
    std::setlocale(LC_NUMERIC, "C");
}
