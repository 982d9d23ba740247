#include "controls/CProgressWnd.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QVBoxLayout>

#include "controls/QtText.h"

static constexpr int Moment = 300, BetweenPumps = 50;

CProgressWnd::CProgressWnd(const CString& title, QWidget* parent)
    : QDialog(parent), m_title(ToQt(title)), m_text(new QLabel), m_bar(new QProgressBar), m_hold(g_Jobs) {
    setWindowTitle(m_title);
    setWindowModality(Qt::ApplicationModal);
    m_text->setFixedWidth(420);
    m_bar->setTextVisible(false);
    m_bar->setFixedHeight(12);
    auto* buttons = new QDialogButtonBox(QDialogButtonBox::Cancel);
    connect(buttons, &QDialogButtonBox::rejected, this, &CProgressWnd::reject);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(m_text);
    layout->addWidget(m_bar);
    layout->addWidget(buttons);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    m_started.start();
    m_pumped.start();
}

void CProgressWnd::SetRange(int steps) {
    m_bar->setRange(0, std::max(steps, 1));
    m_bar->setValue(0);
}

void CProgressWnd::SetText(const CString& text) {
    m_text->setText(m_text->fontMetrics().elidedText(ToQt(text), Qt::ElideRight, m_text->width()));
    PeekAndPump();
}

void CProgressWnd::SetPos(int position) {
    m_bar->setValue(std::min(position, m_bar->maximum()));
    const qint64 percent = 100ll * m_bar->value() / m_bar->maximum();
    const QString title = m_title + QStringLiteral(" [%1%]").arg(percent);
    if (windowTitle() != title) setWindowTitle(title);
    PeekAndPump();
}

void CProgressWnd::PeekAndPump() {
    if (m_started.elapsed() < Moment || (isVisible() && m_pumped.elapsed() < BetweenPumps)) return;
    show();
    QApplication::processEvents();
    m_pumped.start();
}
