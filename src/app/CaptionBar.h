// Says which filter the figures hold for. A filter changes every balance, so the bar is a band in the accent colour
// under the toolbars. Without a filter there is no band: the program's version stands at the end of the menu bar, where
// it costs no room.
#pragma once

#include <QToolBar>

#include "platform/CString.h"

class QLabel;
class QMenuBar;

class CaptionBar : public QToolBar {
public:
    // Shows today's date until SetFilter is called.
    explicit CaptionBar(QMenuBar& menus);

    // An empty filter: every booking counts, and the program's version is shown.
    void SetFilter(const CString& filter);
    QSize sizeHint() const override;
    // The band is there while there is a filter, whatever a stored layout says.
    void setVisible(bool on) override;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QLabel* m_version;
    QString m_filter;
};
