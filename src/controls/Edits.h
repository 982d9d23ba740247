// The edits of the forms.
#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QToolButton>
#include <optional>

#include "platform/CString.h"

// The property of a widget that the user only looks at: when it gets the focus, the edit before keeps its text and
// mark.
constexpr char OnlyLookedAt[] = "OnlyLookedAt";

class CNotifyChangeEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit CNotifyChangeEdit(QWidget* parent = nullptr);

    CString GetText() const;
    // Fills the edit from the entry.
    void SetText(const CString& text);
    // Sets the text as if the user had typed it.
    void SetTextNotify(const CString& text);
    // Call it when the text was changed by the user, but not by typing.
    void NotifyChange();
    // The text as it reads once the edit is left.
    CString GetValue() const { return Tidied(GetText()); }
    // What to tell the user about a text that is no value of this kind; empty for one that is.
    virtual CString GetObjection() const { return {}; }
    // Whether the user has left such a text here. The edit shows that by its colour.
    bool IsDoubtful() const { return m_doubtful; }

public Q_SLOTS:
    // Replaces the slot of QLineEdit, also for the frame's command: a copied entry is not pasted as a text.
    void paste();

Q_SIGNALS:
    // The user or a button changed the text.
    void NewValue(const CString& before, const CString& now);

protected:
    // How the text reads once the edit is left.
    virtual CString Tidied(const CString& text) const { return text; }
    // What up, down and the wheel make of the text; nothing for an edit without steps.
    virtual std::optional<CString> Stepped(int /*steps*/) const { return {}; }

    bool event(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;

private:
    void Tidy();
    void Doubt(bool on);
    void Step(int steps);
    CString m_before;
    bool m_doubtful = false;
};

// An edit of several lines.
class CMemoEdit : public QPlainTextEdit {
    Q_OBJECT

public:
    explicit CMemoEdit(QWidget* parent = nullptr);

    CString GetText() const;
    void SetText(const CString& text);
    void SetTextNotify(const CString& text);
    // Marks a text of one line, so that typing replaces it. In a longer text the caret goes to the end: one key must
    // not delete several lines.
    void SelectForTyping();

Q_SIGNALS:
    void NewValue(const CString& before, const CString& now);

protected:
    void changeEvent(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    // These two functions handle what is pasted or dropped.
    bool canInsertFromMimeData(const QMimeData* source) const override;
    void insertFromMimeData(const QMimeData* source) override;

private:
    void Changed();
    CString m_before;
};

// A number, a date or an account, which is typed anew rather than corrected: the first click marks it, as Tab does, and
// only the next one sets the caret.
class CFigureEdit : public CNotifyChangeEdit {
    Q_OBJECT

public:
    using CNotifyChangeEdit::CNotifyChangeEdit;

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    bool m_isFirstClick = true;  // whether the next click is the first one
};

// A number, written with its decimals when the edit is left. Whole numbers need 0 decimals.
class CNumEdit : public CFigureEdit {
    Q_OBJECT

public:
    explicit CNumEdit(QWidget* parent = nullptr, int decimals = 2);
    void SetDecimals(int decimals) { m_decimals = decimals; }
    int GetDecimals() const { return m_decimals; }
    std::optional<double> GetNumber() const { return Read(GetText()); }
    CString GetObjection() const override;

protected:
    virtual std::optional<double> Read(const CString& text) const;
    CString Tidied(const CString& text) const override;

private:
    int m_decimals;
};

// An amount, with a calculator behind a button.
class CEditMitRechner : public CNumEdit {
    Q_OBJECT

public:
    explicit CEditMitRechner(QWidget* parent = nullptr);

protected:
    std::optional<double> Read(const CString& text) const override;
};

// A formula, with its result at the right end.
class CFormelEdit : public CNotifyChangeEdit {
    Q_OBJECT

public:
    explicit CFormelEdit(QWidget* parent = nullptr);
    // An empty result is not shown.
    void ShowResult(const CString& result);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void PlaceResult();
    QLabel* m_result;
};

// A date. Up, down and the wheel go on or back by a day.
class CDateEdit : public CFigureEdit {
    Q_OBJECT

public:
    using CFigureEdit::CFigureEdit;
    CString GetObjection() const override;

    // The text that stands for "no date"; none where a date is needed.
    std::optional<CString> NoDate = CString();

protected:
    CString Tidied(const CString& text) const override;
    std::optional<CString> Stepped(int days) const override;
};

class CDateTimeEdit : public CFigureEdit {
    Q_OBJECT

public:
    using CFigureEdit::CFigureEdit;
    CString GetObjection() const override;

protected:
    CString Tidied(const CString& text) const override;
    std::optional<CString> Stepped(int days) const override;
};

// The "…" button of an edit that holds a folder.
class CDirectorySelection : public QToolButton {
    Q_OBJECT

public:
    explicit CDirectorySelection(CNotifyChangeEdit* edit, QWidget* parent = nullptr);
};
