// The program: what must be there before the main frame, and what is left behind at the end.
#pragma once

#include <QApplication>
#include <thread>

class CmainApp : public QApplication {
    Q_OBJECT

public:
    CmainApp(int& argc, char** argv);
    // Shows the main frame and runs until it is closed.
    int Run();

    // An exception that a window lets through is shown.
    bool notify(QObject* receiver, QEvent* event) override;

private:
    std::jthread m_fonts;
};
