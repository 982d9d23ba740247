// Shows an HTML file that may come from anybody: without scripts, with nothing but what lies in and below its own
// folder, and with links that lead nowhere.
#pragma once

#include <QWidget>
#include <filesystem>

class QWebEngineView;

class CWebViewer : public QWidget {
public:
    // Starts the web engine, which takes a moment.
    explicit CWebViewer(QWidget* parent = nullptr);
    ~CWebViewer() override;

    void Navigate(const std::filesystem::path& file);
    void Clear();

private:
    class Guard;
    std::unique_ptr<Guard> m_guard;
    QWebEngineView* m_view;
};
