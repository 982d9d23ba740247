// The strip under the toolbars. A filter changes every balance, so with one it is a band in the accent colour; without,
// it is one quiet line.
#pragma once

#include <QToolBar>

#include "platform/CString.h"

class CaptionBar : public QToolBar {
public:
    // Shows today's date until a project says what holds.
    CaptionBar();

    // Empty: every booking counts, and the bar names the program.
    void SetFilter(const CString& filter);
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    void Show(const CString& text, bool isFilter);

    QString m_text;
    bool m_isFilter = false;
};
