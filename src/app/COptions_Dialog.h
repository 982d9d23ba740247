// The dialog of the options. Each control of resources/dialogs/Options.txt names its option.
#pragma once

#include "controls/SetupDialog.h"
#include "util/Options.h"

class COptions_Dialog : public SetupDialog {
public:
    // On OK, only the options that the user has changed are written.
    explicit COptions_Dialog(COptions& options);

protected:
    void InitValues() override;

private:
    void ApplyToOptions();

    COptions& m_options;
};
