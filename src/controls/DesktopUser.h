// Messages, questions and progress as windows on the desktop.
#pragma once

#include <QWidget>
#include <set>

#include "platform/UserInterface.h"

class DesktopUser : public UserInterface {
public:
    DesktopUser() { Install(this); }
    ~DesktopUser() override { Install(nullptr); }

    void ShowMessage(const CString& text, const CString& caption) override;
    void ShowError(const CString& text, const CString& title, bool countdown) override;
    Answer Ask(const CString& text, Buttons buttons, const CString& caption) override;
    std::optional<CString> ChooseFile(const FileQuestion& question) override;
    std::optional<CString> ChooseFolder(const CString& title, const CString& start) override;
    std::unique_ptr<Progress> ShowProgress(const CString& title) override;
    void PumpMessages() override;
    bool OpenWithDesktop(const CString& path) override;
    void ShowInFolder(const CString& path) override;

private:
    // The errors whose windows are open: one that comes up while windows are drawn would come up again below its own
    // window.
    std::set<CString> m_errors;
};

// The window that a new dialog belongs to.
QWidget* GetDialogParent();
