#include "controls/CProgressWnd.h"

#include <xcb/xcb.h>

#include <QApplication>
#include <QDialogButtonBox>
#include <QVBoxLayout>

#include "controls/QtText.h"

static constexpr int Moment = 300, BetweenPumps = 50;

static bool IsDisplayGone() {
    if (QGuiApplication::platformName() != u"xcb") return false;
    return xcb_connection_has_error(qApp->nativeInterface<QNativeInterface::QX11Application>()->connection()) != 0;
}

CProgressWnd::CProgressWnd(const CString& title, QWidget* parent)
    : QDialog(parent), m_title(ToQt(title)), m_label(new QLabel), m_bar(new QProgressBar), m_hold(g_Jobs) {
    setWindowTitle(m_title);
    setWindowModality(Qt::ApplicationModal);
    m_label->setTextFormat(Qt::PlainText);
    m_label->setFixedWidth(420);
    m_bar->setTextVisible(false);
    m_bar->setFixedHeight(12);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::rejected, this, &CProgressWnd::reject);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_label);
    layout->addWidget(m_bar);
    layout->addWidget(buttons);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    SetRange(1);
    m_started.start();
    m_pumped.start();
}

void CProgressWnd::SetRange(int steps) {
    m_bar->setRange(0, steps);
    m_position = 0;
}

void CProgressWnd::SetText(const CString& text) {
    m_text = text;
    PeekAndPump();
}

void CProgressWnd::SetPos(int position) {
    m_position = position;
    PeekAndPump();
}

void CProgressWnd::PeekAndPump() {
    if (m_started.elapsed() < Moment || m_pumped.elapsed() < BetweenPumps) return;
    // Once the display is gone, Qt ends the program at the next event. The work would be left half done, and no
    // emergency copy holds that half.
    if (IsDisplayGone()) return reject();
    m_label->setText(m_label->fontMetrics().elidedText(ToQt(m_text), Qt::ElideMiddle, m_label->width()));
    m_bar->setValue(std::min(m_position, m_bar->maximum()));
    if (m_bar->maximum() > 0)
        setWindowTitle(QStringLiteral("%1 [%2%]").arg(m_title).arg(100ll * m_bar->value() / m_bar->maximum()));
    show();
    QApplication::processEvents();
    m_pumped.start();
}
