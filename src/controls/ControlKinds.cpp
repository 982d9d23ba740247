#include "controls/ControlKinds.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <QToolTip>
#include <stdexcept>

#include "controls/CPasswordEdit.h"
#include "controls/CTimeEdit.h"
#include "controls/ControlSheet.h"
#include "controls/Exchange.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "tree/EntryType.h"

namespace {

// The ways to talk to a widget

template <class Widget>
struct AccessTo : ControlAccess {
    static Widget& As(QWidget& control) { return static_cast<Widget&>(control); }
};

const struct : ControlAccess {
} g_nothing;

const struct : AccessTo<QLabel> {
    CString GetText(QWidget& label) const override { return FromQt(As(label).text()); }
    void SetText(QWidget& label, const CString& text) const override { As(label).setText(ToQt(text)); }
} g_label;

template <class Edit>
struct EditAccess : AccessTo<Edit> {
    CString GetText(QWidget& edit) const override { return this->As(edit).GetText(); }
    void SetText(QWidget& edit, const CString& text) const override {
        // The caret of an edit that shows this text already stays where it is.
        if (GetText(edit) != text) this->As(edit).SetText(text);
    }
    // A locked edit is read-only, not disabled: its text can still be read and copied.
    void Enable(QWidget& edit, const ControlSpec& spec, bool on) const override {
        this->As(edit).setReadOnly(!on || spec.ReadOnly);
    }
    void Connect(QWidget& edit, ControlSheet& sheet, int id) const override {
        QObject::connect(&this->As(edit), &Edit::NewValue, &sheet, [&sheet, id] { Q_EMIT sheet.Entered(id); });
    }
};

const EditAccess<CMemoEdit> g_memo;

const struct : EditAccess<CNotifyChangeEdit> {
    void Enable(QWidget& edit, const ControlSpec& spec, bool on) const override {
        EditAccess::Enable(edit, spec, on);
        // The Tab key skips a read-only edit.
        if (!spec.MouseOnly) edit.setFocusPolicy(As(edit).isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
    }
    CNotifyChangeEdit* GetEdit(QWidget& edit) const override { return &As(edit); }
} g_edit;

const struct : decltype(g_edit) {
    void SetText(QWidget& edit, const CString& text) const override { static_cast<CPasswordEdit&>(edit).Fill(text); }
} g_password;

const struct : AccessTo<ReferencePicker> {
    CString GetText(QWidget& picker) const override { return g_edit.GetText(*GetEdit(picker)); }
    void SetText(QWidget& picker, const CString& text) const override { g_edit.SetText(*GetEdit(picker), text); }
    void Connect(QWidget& picker, ControlSheet& sheet, int id) const override {
        g_edit.Connect(*GetEdit(picker), sheet, id);
        QObject::connect(&As(picker), &QComboBox::textActivated, &sheet, [&sheet, id] { Q_EMIT sheet.Chosen(id); });
        // A typed text names an entry too, as a choice from the list does.
        QObject::connect(GetEdit(picker), &QLineEdit::editingFinished, &sheet, [&sheet, id] {
            if (sheet.IsEntered(id)) Q_EMIT sheet.Chosen(id);
        });
    }
    CNotifyChangeEdit* GetEdit(QWidget& picker) const override { return &As(picker).GetEdit(); }
} g_picker;

const struct : AccessTo<QComboBox> {
    CString GetText(QWidget& choice) const override { return std::to_string(As(choice).currentIndex()); }
    // A number without an item shows no item.
    void SetText(QWidget& choice, const CString& text) const override {
        As(choice).setCurrentIndex(ReadInteger(text).value_or(-1));
    }
    void Connect(QWidget& choice, ControlSheet& sheet, int id) const override {
        QObject::connect(&As(choice), &QComboBox::activated, &sheet, [&sheet, id] { Q_EMIT sheet.Chosen(id); });
    }
} g_choice;

const struct ButtonAccess : AccessTo<QAbstractButton> {
    void Connect(QWidget& button, ControlSheet& sheet, int id) const override {
        QObject::connect(&As(button), &QAbstractButton::clicked, &sheet, [&sheet, id] { Q_EMIT sheet.Clicked(id); });
    }
} g_button;

const struct : ButtonAccess {
    CString GetText(QWidget& box) const override { return As(box).isChecked() ? "1" : "0"; }
    void SetText(QWidget& box, const CString& text) const override {
        // Radio buttons show what is stored, also when none of them is on, or two are.
        QButtonGroup* group = As(box).group();
        if (group) group->setExclusive(false);
        As(box).setChecked(text == "1");
        if (!group) return;
        group->setExclusive(true);
        // Tab leads to the button that is on, and the arrow keys to the others.
        for (QAbstractButton* button : group->buttons())
            button->setFocusPolicy(button->isChecked() || !group->checkedButton() ? Qt::StrongFocus : Qt::ClickFocus);
    }
} g_box;

// The widgets

// The findings about an entry, one in each line, the gravest first. Only the first is in sight; the tool tip shows all.
class Findings : public QLabel {
public:
    explicit Findings(QWidget* parent) : QLabel(parent) {
        setTextFormat(Qt::PlainText);
        setContentsMargins(FormSpacing, 0, FormSpacing, 0);
        // A long finding must not widen the form.
        setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        SetBkColor(*this, GetColors().Note);
    }

protected:
    void paintEvent(QPaintEvent*) override {
        const QStringList all = text().split(u'\n');
        const QString others = all.size() > 1 ? QStringLiteral("  (+%1)").arg(all.size() - 1) : QString();
        const int room = contentsRect().width() - fontMetrics().horizontalAdvance(others);
        QPainter(this).drawText(contentsRect(), Qt::AlignVCenter | Qt::TextSingleLine,
                                fontMetrics().elidedText(all.front(), Qt::ElideRight, room) + others);
    }
    bool event(QEvent* event) override {
        if (event->type() != QEvent::ToolTip) return QLabel::event(event);
        QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(),
                           QStringLiteral("<p style='white-space:pre'>%1</p>").arg(text().toHtmlEscaped()), this);
        return true;
    }
};

template <class Widget, auto... Arguments>
QWidget* Make(const ControlSpec&, const CString&, QWidget* parent) {
    return new Widget(parent, Arguments...);
}

template <class Widget>
QWidget* MakeWithText(const ControlSpec& spec, const CString&, QWidget* parent) {
    auto widget = new Widget(ToQt(spec.Text.Trimmed()), parent);
    if constexpr (std::is_same_v<Widget, QLabel>) widget->setTextFormat(Qt::PlainText);
    return widget;
}

QWidget* MakeNote(const ControlSpec& spec, const CString&, QWidget* parent) {
    auto note = new QLabel(ToQt(spec.Text), parent);
    note->setTextFormat(Qt::PlainText);
    note->setWordWrap(true);
    note->setContentsMargins(FormSpacing, 0, FormSpacing, 0);
    SetBkColor(*note, GetColors().Note);
    return note;
}

QWidget* MakeRadio(const ControlSpec& spec, const CString& groupName, QWidget* parent) {
    const QString name = ToQt("radio:" + groupName);
    auto group = parent->findChild<QButtonGroup*>(name, Qt::FindDirectChildrenOnly);
    if (!group) (group = new QButtonGroup(parent))->setObjectName(name);
    auto radio = new QRadioButton(ToQt(spec.Text.Trimmed()), parent);
    group->addButton(radio);
    return radio;
}

QWidget* MakeButton(const ControlSpec& spec, const CString&, QWidget* parent) {
    auto button = new QPushButton(ToQt(spec.Text.Trimmed()), parent);
    button->setAutoDefault(false);
    button->setMinimumWidth(button->fontMetrics().horizontalAdvance(button->text()) + 2 * FormSpacing);
    if (spec.Picture) button->setIcon(GetIcon(spec.Picture));
    return button;
}

QWidget* MakeNumber(const ControlSpec&, const CString& decimals, QWidget* parent) {
    return new CNumEdit(parent, decimals.empty() ? 2 : ReadInteger(decimals).value());
}

QWidget* MakeFolderButton(const ControlSpec&, const CString&, QWidget* parent) {
    const QObjectList& before = parent->children();
    auto edit = before.isEmpty() ? nullptr : qobject_cast<CNotifyChangeEdit*>(before.last());
    if (!edit) throw std::logic_error("A folder button follows its edit");
    return new CDirectorySelection(edit, parent);
}

QWidget* MakeList(const ControlSpec& spec, const CString&, QWidget* parent) {
    return new ReferencePicker(spec.Choices, spec.Completion, parent);
}

QWidget* MakeChoice(const ControlSpec& spec, const CString&, QWidget* parent) {
    auto choice = new QComboBox(parent);
    for (StringId item : spec.Items) choice->addItem(ToQt(LoadStr(item)));
    return choice;
}

QWidget* MakePicker(const ControlSpec&, const CString& typeName, QWidget* parent) {
    auto type = EntryType::Find(typeName);
    if (!type || !type->Named) throw std::logic_error("No entries of the type " + typeName + " can be picked");
    return new ReferencePicker(*type, parent);
}

using enum ControlKind::Role;
const ControlKind Kinds[] = {
    {"label", Frame, g_label, MakeWithText<QLabel>},
    {"note", Frame, g_label, MakeNote},            // a coloured remark
    {"findings", Frame, g_label, Make<Findings>},  // see Findings
    {"group", Frame, g_nothing, MakeWithText<QGroupBox>},
    {"tabs", Frame, g_nothing, Make<QTabWidget>},
    {"edit", Input, g_edit, Make<CNotifyChangeEdit>},
    {"memo", Input, g_memo, Make<CMemoEdit>},
    {"date", Input, g_edit, Make<CDateEdit>},
    {"datetime", Input, g_edit, Make<CDateTimeEdit>},
    {"time", Input, g_edit, Make<CTimeEdit>},
    {"password", Input, g_password, Make<CPasswordEdit>},
    {"number", Input, g_edit, MakeNumber},  // number:DECIMALS for other than two
    {"integer", Input, g_edit, Make<CNumEdit, 0>},
    {"amount", Input, g_edit, Make<CEditMitRechner>},  // with a calculator
    {"formula", Input, g_edit, Make<CFormelEdit>},     // with the formula's result
    {"check", Input, g_box, MakeWithText<QCheckBox>},
    {"radio", Input, g_box, MakeRadio},       // radio:GROUP where a page has more than one group
    {"picker", Input, g_picker, MakePicker},  // picker:TYPE, an entry of that type by name
    {"list", Input, g_picker, MakeList},      // the form sets the choices
    {"choice", Input, g_choice, MakeChoice},  // a list without typing; its value is the item's index
    {"button", Action, g_button, MakeButton},
    {"folder", Action, g_button, MakeFolderButton},  // chooses a folder for the edit in the line before
};

}  // namespace

const ControlKind& ControlKind::Of(const ControlSpec& spec) {
    const std::string name = spec.Kind.substr(0, spec.Kind.find(':'));
    for (auto& kind : Kinds)
        if (name == kind.Name) return kind;
    throw std::logic_error("No such kind of control: " + spec.Kind);
}

QWidget* ControlKind::CreateFor(const ControlSpec& spec, QWidget* parent) {
    const int colon = spec.Kind.Find(':');
    return Of(spec).Create(spec, colon < 0 ? CString() : spec.Kind.Mid(colon + 1), parent);
}
