// Hours and minutes, written as "hh:mm" when the edit is left.
#pragma once

#include "controls/Edits.h"
#include "controls/Exchange.h"
#include "platform/Resources.h"
#include "resources/strings/web.h"

class CTimeEdit : public CFigureEdit {
public:
    using CFigureEdit::CFigureEdit;
    CString GetObjection() const override {
        const bool isTime = GetText().Trimmed().empty() || !ReadTime(GetText(), {}).empty();
        return isTime ? CString() : LoadStr(Str::TimeWanted);
    }

protected:
    CString Tidied(const CString& text) const override { return ReadTime(text, text); }
};
