// A masked edit. A password that is set can't be shown again, so a stand-in holds its place until something is entered.
#pragma once

#include "controls/Edits.h"

class CPasswordEdit : public CNotifyChangeEdit {
public:
    // The stand-in consists of a character that no key types.
    static constexpr char StandIn[] = "\1\1\1\1\1\1\1\1";

    explicit CPasswordEdit(QWidget* parent = nullptr);
    // Fills the edit with the stand-in or with nothing. Undoing leads back to this text.
    void Fill(const CString& text);
    CString GetObjection() const override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    // The base class undoes a masked text by emptying it, which would remove the password.
    void Undo();
    void OnEdited();
    bool IsStorable() const;
    CString m_filled;
};
