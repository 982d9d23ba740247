// The help: the README, which is compiled in with its pictures.
#pragma once

#include <QTextBrowser>

class HelpWindow : public QTextBrowser {
    Q_OBJECT

public:
    // A window of its own beside the owner. It follows no link by itself: see anchorClicked.
    explicit HelpWindow(QWidget* owner);

    QVariant loadResource(int type, const QUrl& name) override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
