// Shows an HTML file that may come from anybody: without scripts, with nothing but what lies in and below its own
// folder, and with links that lead nowhere.
#pragma once

#include <QWidget>
#include <filesystem>

class CWebViewer : public QWidget {
public:
    virtual void Navigate(const std::filesystem::path& file) = 0;
    virtual void Clear() = 0;
};
