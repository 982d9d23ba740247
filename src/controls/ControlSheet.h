// The controls of a dialog, by their numbers, as resources/dialogs/NUMBER.txt describes them. One line for each:
//
//     5524 edit Bezeichnung 72,40 280x13 wide "text"
//
// number, kind, the entry's field that it shows ("-" for none), place and size in dialog units, then in any order: wide
// (reaches to the right edge), tall (takes what is left of the height), readonly, mouse (the Tab key passes it by),
// tip=STRING, picture=NUMBER, and the text. "page STRING" begins a page of the tabs. Kinds:
//     label, group, note (a coloured remark)      edit, memo, date, datetime
//     number (two decimals), integer, amount (with a calculator)
//     check, radio, button                        picker:TYPE (an entry of that type by name), list (the form fills it)
#pragma once

#include <QTabWidget>
#include <functional>
#include <map>

#include "controls/DialogLayout.h"
#include "controls/ReferencePicker.h"
#include "platform/CString.h"

struct ControlSpec {
    int Id = 0;
    CString Kind = {}, Field = {}, Text = {};
    DialogLayout::Place Place = {};
    bool ReadOnly = false, MouseOnly = false;
    int Tip = 0, Picture = 0;
    ReferencePicker::Choices Choices = {};  // of a list that is made at run time
    ReferencePicker::Completion Completion = {};
};

class ControlSheet : public QWidget {
    Q_OBJECT

public:
    explicit ControlSheet(int dialog, QWidget* parent = nullptr);

    // The controls in their order.
    const std::vector<ControlSpec>& GetSpecs() const { return m_specs; }
    // One more, made at run time; page -1 is the part above the tabs.
    QWidget* Add(const ControlSpec& spec, int page = -1);
    // The end of what the page holds, in dialog units: rows made at run time stand below.
    int GetBottom(int page) const;

    template <class T = QWidget>
    T* Get(int id) const {
        auto found = m_controls.find(id);
        return found == m_controls.end() ? nullptr : qobject_cast<T*>(found->second);
    }
    // The edit of the control itself or, of a picker, the one inside; null for other kinds.
    CNotifyChangeEdit* GetEdit(int id) const;

    // Check boxes and radio buttons read "1" and "0".
    CString GetText(int id) const;
    // What is stored: the text as it reads once the control is left. Nothing when that is no number or no date.
    std::optional<CString> GetValue(int id) const;
    // Refuses a control without a value, unless it is locked and can't be corrected.
    void CheckValue(int id);
    // Tells the user, puts the caret into the control, and stops.
    [[noreturn]] void Refuse(int id, const CString& message);
    // Fills the control.
    void SetText(int id, const CString& text);
    // The same, but what the user entered stays; from now on it is compared with this text.
    void Refill(int id, const CString& text);
    // As if the user had entered it.
    void SetTextNotify(int id, const CString& text);
    bool IsChecked(int id) const { return GetText(id) == "1"; }
    // It shows something else than it was filled with, whichever way that came there.
    bool IsEntered(int id) const;
    void SetEntered(int id, bool on);

    // A control that is for reading only stays so.
    void Enable(std::initializer_list<int> ids, bool on);
    void Show(std::initializer_list<int> ids, bool on);
    // Brings its page to the front and puts the caret there.
    void Focus(int id);

    int GetPage() const { return m_tabs ? m_tabs->currentIndex() : 0; }
    void SetPage(int page);
    // Asked before the user gets to another page; false keeps this one.
    std::function<bool(int page)> OnLeavePage;

Q_SIGNALS:
    void Entered(int id);
    // A check box, radio button or button, by the user.
    void Clicked(int id);
    // A picker's text is complete: from its list, or typed and left.
    void Chosen(int id);

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    void Read(const CString& text);
    QWidget* Create(const ControlSpec& spec, QWidget* parent);
    void SetTabOrder();

    std::vector<ControlSpec> m_specs;
    std::map<int, QWidget*> m_controls;
    std::map<int, CString> m_filled;
    QTabWidget* m_tabs = nullptr;
    std::vector<QWidget*> m_pages;
    int m_page = 0;
};
