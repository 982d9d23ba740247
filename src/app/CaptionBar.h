// Says what the figures hold for. A filter changes every balance, so it is a band in the accent colour under the
// toolbars. Without one there is no band: the program's version stands at the end of the menu bar, where it costs no
// room.
#pragma once

#include <QToolBar>

#include "platform/CString.h"

class QLabel;
class QMenuBar;

class CaptionBar : public QToolBar {
public:
    // Shows today's date until a project says what holds.
    explicit CaptionBar(QMenuBar& menus);

    // Empty: every booking counts, and the program is named.
    void SetFilter(const CString& filter);
    QSize sizeHint() const override;
    // Whatever a stored layout says: it is there while there is a filter.
    void setVisible(bool on) override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QLabel* m_version;
    QString m_filter;
};
