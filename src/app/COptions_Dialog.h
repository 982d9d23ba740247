// The dialog of the options. Each control of resources/dialogs/Options.txt names its option.
#pragma once

#include "controls/SetupDialog.h"
#include "util/Options.h"

class COptions_Dialog : public SetupDialog {
public:
    // They are written on OK, and only those that the user changed.
    explicit COptions_Dialog(COptions& options);

protected:
    void InitValues() override;

private:
    void ApplyToOptions();

    COptions& m_options;
};
