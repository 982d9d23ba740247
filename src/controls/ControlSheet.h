// The controls of a dialog, by their numbers. Asking for a number that the dialog does not have is a logic_error.
#pragma once

#include <QTabWidget>
#include <functional>
#include <map>
#include <set>

#include "controls/ControlKinds.h"

class ControlSheet : public QWidget {
    Q_OBJECT

public:
    explicit ControlSheet(DialogId dialog, QWidget* parent = nullptr);

    // Empty when the dialog has no title.
    const CString& GetTitle() const { return m_title; }
    // The controls in their order.
    const std::vector<ControlSpec>& GetSpecs() const { return m_specs; }
    // Adds a control at run time; page -1 is the part above the tabs.
    QWidget* Add(const ControlSpec& spec, int page = -1);
    // The end of what the page holds, in dialog units: rows made at run time stand below.
    int GetBottom(int page) const;

    QWidget* Get(int id) const { return Find(id).Widget; }
    // Null when the control is of another kind.
    template <class T>
    T* Get(int id) const {
        return qobject_cast<T*>(Get(id));
    }
    // The edit of the control itself or, of a picker, the one inside; null for other kinds.
    CNotifyChangeEdit* GetEdit(int id) const;

    // Check boxes and radio buttons read "1" and "0", a choice the index of its item.
    CString GetText(int id) const;
    // What will be stored: the text as it reads once the control is left. Nothing when it should be a number or a date
    // and is none.
    std::optional<CString> GetValue(int id) const;
    // Refuses a control without a value, unless it is locked and can't be corrected.
    void CheckValue(int id);
    // Shows the message, puts the caret into the control, and throws.
    [[noreturn]] void Refuse(int id, const CString& message);
    void SetText(int id, const CString& text);
    // Like SetText, but what the user entered stays, and from now on is compared with this text.
    void Refill(int id, const CString& text);
    // Sets the text as if the user had entered it.
    void SetTextNotify(int id, const CString& text);
    bool IsChecked(int id) const { return GetText(id) == "1"; }
    // Whether the control shows something else than it was filled with, however that came there.
    bool IsEntered(int id) const;
    void SetEntered(int id, bool on);

    // A read-only control stays so, and a control that depends on a box still needs that box.
    void Enable(std::initializer_list<int> ids, bool on);
    void Show(std::initializer_list<int> ids, bool on);
    // These controls are there only while the check box is ticked.
    void ShowOnlyWith(int box, const std::vector<int>& controls);
    // Brings the control's page to the front and puts the caret into the control.
    void Focus(int id);
    // Puts the caret into the first field, or the focus on another control where there is no field. With a page: only
    // into a field of that page. False: there is nothing to put it into.
    bool FocusFirst(const QWidget* page = nullptr);

    int GetPage() const { return m_tabs ? m_tabs->currentIndex() : 0; }
    void SetPage(int page);
    // Asked before the user gets to another page; false keeps this one.
    std::function<bool()> OnLeavePage;

Q_SIGNALS:
    void PageShown(int page);
    void Entered(int id);
    // The user has clicked a check box, radio button or button.
    void Clicked(int id);
    // A picker's text is complete: from its list, or typed and left. Or an item of a choice was taken.
    void Chosen(int id);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void showEvent(QShowEvent* event) override;

private:
    struct Control {
        QWidget* Widget;
        const ControlAccess* Access;
        size_t Spec;
    };
    const Control& Find(int id) const;
    void AddPage(const DialogResource::Page& page);
    QWidget* AddControl(const ControlSpec& spec, int page);
    void OnPageChanged(int page);
    bool TakeBack(const QKeyEvent& key);
    void SetTabOrder();
    const ControlSpec& GetSpec(int id) const;
    // The first control that needs the box to be ticked, or not to be; null for none.
    const ControlSpec* FindOpenedBy(int box, bool on) const;
    bool IsEnabled(const ControlSpec& spec, size_t depth = 0) const;
    void UpdateEnabled(const ControlSpec& spec);
    // Updates all controls that depend on a box.
    void FollowBoxes();

    CString m_name, m_title;
    std::vector<ControlSpec> m_specs;
    std::map<int, Control> m_controls;
    std::map<int, CString> m_filled;
    std::set<int> m_disabled;  // by Enable
    QTabWidget* m_tabs = nullptr;
    std::vector<QWidget*> m_pages;
    int m_page = 0;
    // Controls that clicks have filled or closed. Tab skips them until the caret has been there.
    std::set<int> m_passed;
    // The edit that the last button has filled: the next Ctrl+Z undoes that.
    CNotifyChangeEdit* m_undoable = nullptr;
};
