// The kinds of controls that dialogs are made of. Each is one row of the table in ControlKinds.cpp.
#pragma once

#include "controls/DialogResource.h"

class ControlSheet;

// How the sheet talks to the widgets of a kind. Groups and tabs need no more than these defaults.
class ControlAccess {
public:
    virtual CString GetText(QWidget&) const { return {}; }
    virtual void SetText(QWidget&, const CString&) const {}
    virtual void Enable(QWidget& control, const ControlSpec&, bool on) const { control.setEnabled(on); }
    // Lets the sheet signal what the user does.
    virtual void Connect(QWidget&, ControlSheet&, int /*id*/) const {}
    // The edit that takes the typing, if there is one.
    virtual CNotifyChangeEdit* GetEdit(QWidget&) const { return nullptr; }

protected:
    ~ControlAccess() = default;
};

struct ControlKind {
    enum Role {
        Frame,   // stands around or beside the other controls, and is never locked
        Input,   // holds a value
        Action,  // does something; the Tab key gets there after the inputs
    };
    const char* Name;
    Role Is;
    const ControlAccess& Access;
    // The argument is what stands behind the colon, as in "picker:Konto".
    QWidget* (*Create)(const ControlSpec& spec, const CString& argument, QWidget* parent);

    // An unknown kind is a logic_error.
    static const ControlKind& Of(const ControlSpec& spec);
    static QWidget* CreateFor(const ControlSpec& spec, QWidget* parent);
};
