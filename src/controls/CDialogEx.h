// A modal dialog with OK and Cancel below its contents.
#pragma once

#include <QDialog>
#include <QDialogButtonBox>
#include <QVBoxLayout>

#include "platform/CString.h"

class CDialogEx : public QDialog {
    Q_OBJECT

public:
    enum Result { Ok = 1, Cancel = 2 };

    explicit CDialogEx(const CString& title, QWidget* parent = nullptr);

    // Fills the controls, shows the dialog and waits for the answer.
    Result DoModal();
    // The size of the dialog when it opens: between what its contents need at least and at most.
    QSize GetPreferredSize() const;

protected:
    virtual void InitValues() {}
    // Called on OK. A dialog that returns false has told the user why, and stays open.
    virtual bool IsInputValid() { return true; }
    void accept() override;

    // Derived dialogs put their controls in here.
    QVBoxLayout& GetContents() { return *m_contents; }
    QDialogButtonBox& GetButtons() { return *m_buttons; }

private:
    QVBoxLayout* m_contents;
    QDialogButtonBox* m_buttons;
};
