#include "controls/CPasswordEdit.h"

#include "platform/Resources.h"
#include "resources/strings/web.h"
#include "util/Passwords.h"

static bool FitsCodePage(const QString& text) {
    const std::string utf8 = text.toStdString();
    return ToUtf8(FromUtf8(utf8)) == utf8;
}

CPasswordEdit::CPasswordEdit(QWidget* parent) : CNotifyChangeEdit(parent) {
    setEchoMode(Password);
    disconnect(this, &QLineEdit::textEdited, this, &CNotifyChangeEdit::NotifyChange);
    connect(this, &QLineEdit::textEdited, this, [this] {
        // Wherever the caret was, and whichever way the change came: the stand-in goes as a whole.
        if (const QLatin1Char standIn(StandIn[0]); text().contains(standIn)) setText(text().remove(standIn));
        // Behind the mask nobody would see a character turn into "?": it stays, and is objected to.
        if (FitsCodePage(text())) NotifyChange();
    });
}

CString CPasswordEdit::GetObjection() const {
    if (!FitsCodePage(text())) return LoadStr(Str::PasswordLetterRefused);
    return CanHashPassword(GetText()) ? CString() : LoadStr(Str::PasswordRefused);
}
