// Acts in a modal dialog as the user would.
#pragma once

#include <QApplication>
#include <QPushButton>
#include <QTimer>

#include "controls/CQuestionDialog.h"

// Runs in the next dialog that opens.
inline void InNextDialog(std::function<void(QDialog&, ControlSheet&)> act) {
    QTimer::singleShot(0, qApp, [act] {
        auto dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
        act(*dialog, *dialog->findChild<ControlSheet*>());
    });
}

// Asks the question and answers it.
template <class Question>
bool Answer(Question& question, std::function<void(QDialog&, ControlSheet&)> act) {
    InNextDialog(act);
    return ShowDialog(question);
}

inline void Press(QDialog& dialog, const QString& text) {
    for (auto button : dialog.findChildren<QPushButton*>())
        if (button->text().remove(u'&') == text) return button->click();
    ADD_FAILURE() << text.toStdString();
}
