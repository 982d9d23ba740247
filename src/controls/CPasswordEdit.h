// A masked edit. A password that is set can't be shown again, so a stand-in holds its place until something is entered.
#pragma once

#include "controls/Edits.h"

class CPasswordEdit : public CNotifyChangeEdit {
public:
    // Of a character that no key types.
    static constexpr char StandIn[] = "\1\1\1\1\1\1\1\1";

    explicit CPasswordEdit(QWidget* parent = nullptr);
    CString GetObjection() const override;
};
