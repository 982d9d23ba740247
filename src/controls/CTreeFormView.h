// The form of the selected entry. Its controls stand in resources/dialogs/, with the fields that they show; a kind of
// entry whose form does nothing more needs only one line:
//
//     const RegisterForm<> g_form(CKonto::Type, Dlg::Konto::Dialog);
//
// Typed text reaches the entry when the user leaves it, a check box or an entry picked from a list at once. A reload
// never overwrites what was entered since.
//
// A form that opened editable writes until it is left or its entry gets locked, also when what it wrote has taken the
// entry out of the filter.
#pragma once

#include <QLabel>
#include <memory>
#include <set>
#include <source_location>

#include "controls/CommandTarget.h"
#include "controls/ControlSheet.h"
#include "platform/Try.h"
#include "tree/Changes.h"
#include "tree/WeakEntry.h"

class EntryType;

class CTreeFormView : public QWidget, public ICommandTarget {
    Q_OBJECT

public:
    // The form of this kind of entry, filled. A kind without one gets a form that has only a title.
    static std::unique_ptr<CTreeFormView> Create(CTreeEntry& entry);

    CTreeFormView(CTreeEntry& entry, DialogId dialog);

    // Null once the entry is gone.
    CTreeEntry* GetEntry() const { return m_entry.get(); }
    // Something was entered that has not reached the entry.
    bool IsModified() const;
    // Runs the checks before the entry is left. False when a value was refused: the user has been told, and the caret
    // is in its control.
    bool IsInputValid();
    // Hands what was entered to the entry. False: a value was refused, as in IsInputValid.
    bool Commit();
    // Like Commit, but without the last checks, for an entry that is not left yet.
    bool HandOver();
    // Shows the entry as it is now, locked or not, but keeps what the user entered since.
    void Reload();
    // Call it before the entry is deleted: nothing is checked or written any more.
    void DropInput() { m_dropped = true; }
    // A choice in this control also stores what else was entered. Values that can't be read yet stay in their fields.
    void StoreAllWith(int id) { m_storingAll.insert(id); }
    // A copy of the entry with what is being typed. It is not in the tree, but knows the entry's project and parent.
    std::unique_ptr<CTreeEntry> GetPreview() const;
    // Called after each commit, also when there was nothing to hand over.
    virtual void OnCommitted() {}
    // The entry as it was before what the user has entered since the last call; null when that changed nothing.
    std::unique_ptr<CTreeEntry> TakeBefore() { return std::move(m_before); }

    // Called when the entry does not know the command: most forms have no commands of their own.
    bool OnCommand(int /*command*/) override { return false; }
    bool OnUpdateCommandUI(CCmdUI& /*state*/) override { return false; }

    ControlSheet& GetSheet() const { return *m_sheet; }
    bool IsBlank(int id) const { return m_sheet->GetText(id).Trimmed().empty(); }
    // The value of a number edit, as it will be stored. Refuses a text that is no number.
    double GetNumber(int id);
    // The value of a date edit; not valid when the edit holds no date.
    COleDateTime GetDate(int id) const;

Q_SIGNALS:
    // The user is typing: what the tree shows may look different.
    void Typed();

protected:
    // Called once, before the first filling: for bindings, and rows made at run time.
    virtual void SetUp() {}
    virtual CString GetTitle() const;
    // Called after each filling and each input: sets what is enabled and shown.
    virtual void UpdateControls() {}
    virtual void OnEntered(int /*id*/) {}
    // Called when what the user entered has changed the entry.
    virtual void OnWritten() {}
    // Called when a button is pressed. Exceptions are shown to the user.
    virtual void OnButton(int /*id*/) {}
    // The checks of IsInputValid: calls Refuse for a value that can't stay.
    virtual void CheckInput() {}

    // What a control shows and writes, where it is not simply a field.
    using Getter = std::function<CString(const CTreeEntry& entry)>;
    using Setter = std::function<void(CTreeEntry& entry, const CString& text)>;
    void Bind(int id, Getter get, Setter set = {});
    template <class T, class G, class S>
    void Bind(int id, G get, S set) {
        Bind(
            id, [get](const CTreeEntry& e) { return CString(get(static_cast<const T&>(e))); },
            [set](CTreeEntry& e, const CString& text) { set(static_cast<T&>(e), text); });
    }
    template <class T, class G>
    void Bind(int id, G get) {
        Bind(id, [get](const CTreeEntry& e) { return CString(get(static_cast<const T&>(e))); });
    }

    // A choice in this control reaches the entry with the next commit, as typed text does.
    void WaitForCommit(int id) { m_waiting.insert(id); }

    [[noreturn]] void Refuse(int id, const CString& message) { m_sheet->Refuse(id, message); }
    // Writes what was entered, without the last checks. Throws when something is refused.
    void Store();
    // The same for this control alone.
    void StoreOne(int id);
    bool IsEditable() const { return m_editable; }
    // Enables controls of an entry that may be edited; otherwise they stay locked.
    void Enable(std::initializer_list<int> ids, bool on) { m_sheet->Enable(ids, on && m_editable); }

private:
    void TakeBackKeys();
    void mousePressEvent(QMouseEvent*) override;

    struct Binding {
        int Id;
        Getter Get;
        Setter Set;
    };
    void BindFields();
    void Fill();
    void SetEditable(bool on);
    void FollowLock();
    void CheckValues();
    using Which = std::function<bool(const Binding&)>;
    std::unique_ptr<CTreeEntry> GetPreview(const Which& which) const;
    void Write(const Which& which);
    void WriteAtOnce(int id);
    void AfterEntering(int id);

    WeakEntry<> m_entry;
    std::unique_ptr<CTreeEntry> m_before;
    DialogId m_dialog;
    std::vector<Binding> m_bindings;
    ControlSheet* m_sheet;
    QLabel* m_picture;
    QLabel* m_title;
    bool m_editable = true, m_dropped = false, m_storing = false;
    bool m_locked;       // the entry was not IsEditierbar when the form last looked
    int m_lockedBy = 0;  // the control that has locked it: the user can take that back while the form is open
    std::set<int> m_waiting, m_storingAll;
};

namespace detail {
using FormFactory = std::function<std::unique_ptr<CTreeFormView>(CTreeEntry&)>;
void RegisterForm(const EntryType& type, FormFactory create, const std::source_location& where);
}  // namespace detail

// Gives a kind of entry its form: one object in the file that has it.
template <class Form = CTreeFormView>
struct RegisterForm {
    RegisterForm(const EntryType& type, DialogId dialog, std::source_location where = std::source_location::current()) {
        detail::RegisterForm(
            type, [dialog](CTreeEntry& entry) { return std::make_unique<Form>(entry, dialog); }, where);
    }
};
