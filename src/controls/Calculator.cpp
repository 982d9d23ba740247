#include "controls/Calculator.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QPushButton>
#include <cmath>
#include <utility>

#include "controls/Exchange.h"
#include "controls/QtText.h"
#include "util/Numbers.h"

static constexpr QChar Clear = u'C', Back = u'\x2190';

Calculator::Calculator(CNumEdit& edit)
    : QFrame(&edit, Qt::Popup), m_edit(edit), m_display(new QLabel), m_total(edit.GetNumber().value_or(0)) {
    setAttribute(Qt::WA_DeleteOnClose);
    setFrameShape(QFrame::StyledPanel);
    setAutoFillBackground(true);

    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(8, 8, 8, 8);
    grid->setSpacing(4);
    QFont font = m_display->font();
    font.setPointSizeF(font.pointSizeF() * 1.4);
    m_display->setFont(font);
    m_display->setAlignment(Qt::AlignRight);
    grid->addWidget(m_display, 0, 0, 1, 4);

    static constexpr QStringView Keys = u"C\x2190/*789-456+123=0.";
    for (int i = 0; i < Keys.size(); ++i) {
        const QChar key = Keys[i];
        const QString label = key == u'/'   ? QStringLiteral("÷")
                              : key == u'*' ? QStringLiteral("×")
                              : key == u'-' ? QStringLiteral("−")
                              : key == u'.' ? QString(QLatin1Char(GetLocaleDecimalSeparator()))
                                            : QString(key);
        auto* button = new QPushButton(label);
        button->setFocusPolicy(Qt::NoFocus);
        button->setFixedSize(40, 32);
        connect(button, &QPushButton::clicked, this, [this, key] { Press(key); });
        grid->addWidget(button, 1 + i / 4, i % 4);
    }
    auto* take = new QPushButton(QStringLiteral("OK"));
    take->setFocusPolicy(Qt::NoFocus);
    take->setMinimumHeight(32);
    take->setDefault(true);
    connect(take, &QPushButton::clicked, this, &QWidget::close);
    grid->addWidget(take, 5, 2, 1, 2);

    Show();
    adjustSize();
    move(edit.mapToGlobal(QPoint(edit.width() - width(), edit.height() + 2)));
    show();
}

void Calculator::keyPressEvent(QKeyEvent* event) {
    const int pressed = event->key();
    // A key that leads to another field or booking, or saves, closes the calculator and goes to the edit.
    if (pressed == Qt::Key_Tab || pressed == Qt::Key_Backtab || (pressed >= Qt::Key_F1 && pressed <= Qt::Key_F35) ||
        (event->modifiers() & Qt::ControlModifier && pressed != Qt::Key_Control)) {
        close();
        QCoreApplication::sendEvent(&m_edit, event);
        return;
    }
    switch (pressed) {
        case Qt::Key_Escape:
            m_isUsed = false;
            close();
            break;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            close();
            break;
        case Qt::Key_Backspace:
            Press(Back);
            break;
        case Qt::Key_Delete:
            Press(Clear);
            break;
        case Qt::Key_Comma:
            Press(u'.');
            break;
        default:
            if (event->text().size() == 1) Press(event->text().at(0).toUpper());
    }
}

void Calculator::closeEvent(QCloseEvent*) {
    if (!std::exchange(m_isUsed, false)) return;
    Calculate();
    m_edit.SetTextNotify(ShowDouble(m_total, m_edit.GetDecimals()));
}

void Calculator::Press(QChar key) {
    m_isUsed = true;
    if (key.isDigit() || (key == u'.' && !m_typed.contains(u'.'))) {
        if (m_typed.size() < 15) m_typed += key;
    } else if (key == Back) {
        m_typed.chop(1);
    } else if (key == Clear) {
        m_total = 0;
        m_step = u'=';
        m_typed.clear();
    } else if (QStringView(u"+-*/=").contains(key)) {
        Calculate();
        m_step = key;
    }
    Show();
}

void Calculator::Calculate() {
    if (m_typed.isEmpty()) return;
    const double number = m_typed.toDouble();
    m_typed.clear();
    switch (m_step.unicode()) {
        case u'+':
            m_total += number;
            break;
        case u'-':
            m_total -= number;
            break;
        case u'*':
            m_total *= number;
            break;
        case u'/':
            m_total /= number;
            break;
        default:
            m_total = number;
    }
    if (!std::isfinite(m_total)) m_total = 0;
}

void Calculator::Show() {
    m_display->setText(m_typed.isEmpty() ? ToQt(ShowDouble(m_total, m_edit.GetDecimals()))
                                         : QString(m_typed).replace(u'.', QLatin1Char(GetLocaleDecimalSeparator())));
}
