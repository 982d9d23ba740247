// Shows how far long work has come. Nothing else runs meanwhile: other windows take no input, and jobs wait. Keys other
// than Escape wait too.
#pragma once

#include <QDialog>
#include <QElapsedTimer>
#include <QLabel>
#include <QProgressBar>

#include "platform/UserInterface.h"
#include "util/Jobs.h"

class CProgressWnd : public QDialog, public Progress {
    Q_OBJECT

public:
    explicit CProgressWnd(const CString& title, QWidget* parent = nullptr);

    void SetRange(int steps) override;
    // SetText, StepIt and SetPos show the window once the work takes longer than a moment.
    void SetText(const CString& text) override;
    void StepIt() override { SetPos(m_position + 1); }
    void SetPos(int position);
    // The user cancels by Esc, the button, or closing the window.
    bool IsCancelled() const override { return m_cancelled; }

    void reject() override { m_cancelled = true; }

private:
    // Shows what has changed, and lets the windows draw and react. Not at every step: that would slow the work down.
    void PeekAndPump();

    const QString m_title;
    QLabel* m_label;
    QProgressBar* m_bar;
    CString m_text;
    int m_position = 0;
    bool m_cancelled = false;
    QElapsedTimer m_started, m_pumped;
    CJobList::Hold m_hold;
};
