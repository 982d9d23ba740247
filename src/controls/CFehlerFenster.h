// The error window: when and why an operation stopped. With a countdown in its title it closes by itself.
#pragma once

#include "controls/CDialogEx.h"

class CFehlerFenster : public CDialogEx {
    Q_OBJECT

public:
    CFehlerFenster(const CString& description, const CString& title, bool countdown, QWidget* parent = nullptr);

private:
    void timerEvent(QTimerEvent* event) override;
    void ShowCount();

    QString m_title;
    int m_count = 5;
};
