// The calculator of an amount. Like one on the desk, it calculates step by step.
#pragma once

#include <QFrame>
#include <QLabel>

#include "controls/Edits.h"

class Calculator : public QFrame {
    Q_OBJECT

public:
    // Opens under the edit with its number. Once something was typed, the result goes into the edit however the
    // calculator closes, except by Esc. Tab goes on to the next field.
    explicit Calculator(CNumEdit& edit);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    void Press(QChar key);
    // Finishes the step that waited for its second number.
    void Calculate();
    void Show();

    CNumEdit& m_edit;
    QLabel* m_display;
    bool m_isUsed = false;
    double m_total;
    QChar m_step = u'=';
    // The number that is being typed, with a decimal point; empty while the display shows the total.
    QString m_typed;
};
