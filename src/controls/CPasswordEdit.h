// A masked edit. A password that is set can't be shown again, so a stand-in holds its place until something is entered.
#pragma once

#include "controls/Edits.h"

class CPasswordEdit : public CNotifyChangeEdit {
public:
    // Of a character that no key types.
    static constexpr char StandIn[] = "\1\1\1\1\1\1\1\1";

    explicit CPasswordEdit(QWidget* parent = nullptr);
    // With the stand-in or with nothing: that is what undoing leads back to.
    void Fill(const CString& text);
    CString GetObjection() const override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    // The base undoes a masked text by emptying it, which would remove the password.
    void Undo();
    void OnEdited();
    bool IsStorable() const;
    CString m_filled;
};
