#include "controls/CPasswordEdit.h"

#include <QKeyEvent>
#include <QMenu>

#include "controls/QtText.h"
#include "platform/Resources.h"
#include "resources/strings/web.h"
#include "util/Passwords.h"

CPasswordEdit::CPasswordEdit(QWidget* parent) : CNotifyChangeEdit(parent) {
    setEchoMode(Password);
    disconnect(this, &QLineEdit::textEdited, this, &CNotifyChangeEdit::NotifyChange);
    connect(this, &QLineEdit::textEdited, this, &CPasswordEdit::OnEdited);
}

void CPasswordEdit::Fill(const CString& text) { SetText(m_filled = text); }

void CPasswordEdit::Undo() {
    if (GetText() == m_filled) return;
    // OnEdited would take the stand-in away again, so this only notifies.
    setText(ToQt(m_filled));
    NotifyChange();
}

void CPasswordEdit::OnEdited() {
    // Any change removes the whole stand-in, wherever the caret was.
    if (const QChar standIn = QLatin1Char(StandIn[0]); text().contains(standIn)) setText(text().remove(standIn));
    // A letter that can't be stored would become "?", unseen behind the mask. It stays, and GetObjection refuses it.
    if (IsStorable()) NotifyChange();
}

bool CPasswordEdit::IsStorable() const {
    const QString typed = text().remove(u'\r');
    return AsStored(typed) == typed;
}

CString CPasswordEdit::GetObjection() const {
    if (!IsStorable()) return LoadStr(Str::PasswordLetterRefused);
    return CanHashPassword(GetText()) ? CString() : LoadStr(Str::PasswordRefused);
}

void CPasswordEdit::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Undo)) return Undo();
    CNotifyChangeEdit::keyPressEvent(event);
}

void CPasswordEdit::contextMenuEvent(QContextMenuEvent* event) {
    auto menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    if (!isReadOnly()) {
        auto undo = menu->actions().constFirst();
        undo->disconnect(this);
        undo->setEnabled(GetText() != m_filled);
        connect(undo, &QAction::triggered, this, &CPasswordEdit::Undo);
    }
    menu->popup(event->globalPos());
}
