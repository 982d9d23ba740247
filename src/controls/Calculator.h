// The calculator of an amount. It works as one on the desk does, step by step.
#pragma once

#include <QFrame>
#include <QLabel>

#include "controls/Edits.h"

class Calculator : public QFrame {
    Q_OBJECT

public:
    // Opens under the edit with its number. OK, Return and Tab put the result there, and Tab goes on; Esc leaves it
    // alone.
    explicit Calculator(CNumEdit& edit);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    void Press(QChar key);
    // Finishes the step that waited for its second number.
    void Calculate();
    void Take();
    void Show();

    CNumEdit& m_edit;
    QLabel* m_display;
    double m_total;
    QChar m_step = u'=';
    // The number that is being typed, with a decimal point; empty while the display shows the total.
    QString m_typed;
};
