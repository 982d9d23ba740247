// A dialog from resources/dialogs/ whose controls are filled and read by the caller.
#pragma once

#include "controls/CDialogEx.h"
#include "controls/ControlSheet.h"
#include "controls/QtText.h"
#include "platform/Try.h"

class SetupDialog : public CDialogEx {
public:
    explicit SetupDialog(DialogId dialog) : CDialogEx({}), Sheet(*new ControlSheet(dialog)) {
        setWindowTitle(ToQt(Sheet.GetTitle()));
        Sheet.setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
        GetContents().addWidget(&Sheet);
    }

    ControlSheet& Sheet;
    std::function<void()> Check = [] {};  // refuses by ControlSheet::Refuse

protected:
    bool IsInputValid() override { return Try(Check); }
};
