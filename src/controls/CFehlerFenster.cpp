#include "controls/CFehlerFenster.h"

#include <QDialogButtonBox>
#include <QFormLayout>

#include "controls/Edits.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
#include "util/Dates.h"

CFehlerFenster::CFehlerFenster(const CString& description, const CString& title, bool countdown, QWidget* parent)
    : CDialogEx(title, parent), m_title(ToQt(title)) {
    auto* time = new CNotifyChangeEdit;
    time->SetText(DateTimeStr(GetCurrentTime()));
    time->setReadOnly(true);
    auto* text = new CMemoEdit;
    text->SetText(description);
    text->setReadOnly(true);
    text->setMinimumSize(420, 4 * fontMetrics().height());
    setMaximumHeight(20 * fontMetrics().height());
    auto* form = new QFormLayout;
    form->addRow(QStringLiteral("Time:"), time);
    form->addRow(QStringLiteral("Description:"), text);
    GetContents().addLayout(form);
    GetButtons().setStandardButtons(QDialogButtonBox::Ok);
    GetButtons().button(QDialogButtonBox::Ok)->setFocus();
    if (!countdown) return;
    ShowCount();
    startTimer(1000);
}

void CFehlerFenster::ShowCount() { setWindowTitle(QStringLiteral("%1 ").arg(m_count, 2, 10, QChar(u'0')) + m_title); }

void CFehlerFenster::timerEvent(QTimerEvent*) {
    if (m_count < 0) return accept();
    ShowCount();
    --m_count;
}
