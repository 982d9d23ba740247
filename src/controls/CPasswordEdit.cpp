#include "controls/CPasswordEdit.h"

#include "platform/Resources.h"
#include "resources/strings/web.h"
#include "util/Passwords.h"

CPasswordEdit::CPasswordEdit(QWidget* parent) : CNotifyChangeEdit(parent) {
    setEchoMode(Password);
    // Wherever the caret was, and whichever way the change came: the stand-in goes as a whole.
    connect(this, &CNotifyChangeEdit::NewValue, this, [this] {
        if (CString text = GetText(); text.Remove(StandIn[0])) SetTextNotify(text);
    });
}

CString CPasswordEdit::GetObjection() const {
    return CanHashPassword(GetText()) ? CString() : LoadStr(Str::PasswordRefused);
}
