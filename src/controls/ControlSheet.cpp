#include "controls/ControlSheet.h"

#include <QCheckBox>
#include <QFocusEvent>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <stdexcept>

#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"
#include "tree/EntryType.h"

namespace {

QAbstractButton* AsBox(QWidget* control) {
    auto button = qobject_cast<QAbstractButton*>(control);
    return button && button->isCheckable() ? button : nullptr;
}

}  // namespace

ControlSheet::ControlSheet(DialogId dialog, QWidget* parent) : QWidget(parent) {
    auto layout = new DialogLayout(this);
    layout->setContentsMargins(FormMargin, FormMargin, FormMargin, FormMargin);
    const DialogResource resource = LoadDialog(dialog);
    m_name = resource.Name;
    if (resource.Title) m_title = LoadStr(*resource.Title);
    for (auto& spec : resource.Controls) AddControl(spec, -1);
    for (auto& page : resource.Pages) AddPage(page);
    FollowBoxes();
}

void ControlSheet::AddPage(const DialogResource::Page& page) {
    if (!m_tabs) throw std::logic_error("Dialog " + m_name + " has a page but no tabs");
    auto contents = new QWidget;
    auto layout = new DialogLayout(contents);
    layout->setContentsMargins(FormMargin, FormMargin, FormMargin, FormMargin);
    m_pages.push_back(contents);
    const int index = m_tabs->addTab(contents, ToQt(LoadStr(page.Title)));
    for (auto& spec : page.Controls) AddControl(spec, index);
}

QWidget* ControlSheet::Create(const ControlSpec& spec, QWidget* parent) {
    const CString& kind = spec.Kind;
    const QString text = ToQt(spec.Text.Trimmed());
    if (kind == "label") {
        auto label = new QLabel(text, parent);
        label->setTextFormat(Qt::PlainText);
        return label;
    }
    if (kind == "note") {
        auto note = new QLabel(parent);
        note->setTextFormat(Qt::PlainText);
        note->setWordWrap(true);
        note->setContentsMargins(FormSpacing, 0, FormSpacing, 0);
        // It comes and goes while the user types, and must not move the fields.
        QSizePolicy policy = note->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        note->setSizePolicy(policy);
        SetBkColor(*note, GetColors().Note);
        return note;
    }
    if (kind == "group") return new QGroupBox(text, parent);
    if (kind == "edit") return new CNotifyChangeEdit(parent);
    if (kind == "memo") return new CMemoEdit(parent);
    if (kind == "date") return new CDateEdit(parent);
    if (kind == "datetime") return new CDateTimeEdit(parent);
    if (kind == "number") return new CNumEdit(parent);
    if (kind == "integer") return new CNumEdit(parent, 0);
    if (kind == "amount") return new CEditMitRechner(parent);
    if (kind == "check") return new QCheckBox(text, parent);
    if (kind == "radio") return new QRadioButton(text, parent);
    if (kind == "button") {
        auto button = new QPushButton(text, parent);
        button->setAutoDefault(false);
        button->setMinimumWidth(button->fontMetrics().horizontalAdvance(text) + 2 * FormSpacing);
        if (spec.Picture) button->setIcon(GetIcon(spec.Picture));
        return button;
    }
    if (kind == "list") return new ReferencePicker(spec.Choices, spec.Completion, parent);
    if (kind == "tabs") {
        m_tabs = new QTabWidget(parent);
        connect(m_tabs, &QTabWidget::currentChanged, this, [this](int page) {
            if (page == m_page) return;
            if (OnLeavePage && !OnLeavePage(page)) {
                m_tabs->setCurrentIndex(m_page);
                return;
            }
            m_page = page;
        });
        return m_tabs;
    }
    if (kind.starts_with("picker:"))
        if (auto type = EntryType::Find(kind.substr(7))) return new ReferencePicker(*type, parent);
    throw std::logic_error("No such kind of control: " + kind);
}

QWidget* ControlSheet::Add(const ControlSpec& spec, int page) {
    QWidget* control = AddControl(spec, page);
    UpdateEnabled(spec);
    return control;
}

QWidget* ControlSheet::AddControl(const ControlSpec& spec, int page) {
    QWidget* parent = page < 0 ? this : m_pages.at(page);
    QWidget* control = Create(spec, parent);
    const int id = spec.Id;
    control->setObjectName(QString::number(id));
    if (spec.MouseOnly) control->setFocusPolicy(Qt::ClickFocus);
    if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
    control->installEventFilter(this);
    for (auto part : control->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) part->installEventFilter(this);
    if (spec.Tip) control->setToolTip(ToQt(LoadStr(*spec.Tip)));
    if (auto edit = qobject_cast<CNotifyChangeEdit*>(control)) {
        edit->setReadOnly(spec.ReadOnly);
        connect(edit, &CNotifyChangeEdit::NewValue, this, [this, id] { Q_EMIT Entered(id); });
    } else if (auto memo = qobject_cast<CMemoEdit*>(control)) {
        memo->setReadOnly(spec.ReadOnly);
        connect(memo, &CMemoEdit::NewValue, this, [this, id] { Q_EMIT Entered(id); });
    } else if (auto picker = qobject_cast<ReferencePicker*>(control)) {
        connect(&picker->GetEdit(), &CNotifyChangeEdit::NewValue, this, [this, id] { Q_EMIT Entered(id); });
        connect(picker, &QComboBox::textActivated, this, [this, id] { Q_EMIT Chosen(id); });
        // What was typed names an entry too.
        connect(&picker->GetEdit(), &QLineEdit::editingFinished, this, [this, id] {
            if (IsEntered(id)) Q_EMIT Chosen(id);
        });
    } else if (auto button = qobject_cast<QAbstractButton*>(control)) {
        connect(button, &QAbstractButton::toggled, this, &ControlSheet::FollowBoxes);
        connect(button, &QAbstractButton::clicked, this, [this, id] { Q_EMIT Clicked(id); });
    }
    static_cast<DialogLayout*>(parent->layout())->Add(control, spec.Place);
    m_controls[id] = control;
    m_specs.push_back(spec);
    SetEntered(id, false);
    if (isVisible()) SetTabOrder();
    return control;
}

bool ControlSheet::eventFilter(QObject* receiver, QEvent* event) {
    auto control = static_cast<QWidget*>(receiver);
    // Where the Tab key or a refusal puts the caret comes into sight. Under the mouse nothing must move.
    if (event->type() == QEvent::FocusIn && parent()) {
        const auto reason = static_cast<QFocusEvent*>(event)->reason();
        auto scroll = qobject_cast<QScrollArea*>(parent()->parent());
        if (scroll &&
            (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::OtherFocusReason))
            scroll->ensureWidgetVisible(control);
    }
    // The wheel scrolls the form, whatever passes under the pointer.
    if (event->type() != QEvent::Wheel || control->hasFocus()) return false;
    event->ignore();
    return true;
}

// By now the rows made at run time are there too.
void ControlSheet::showEvent(QShowEvent*) { SetTabOrder(); }

int ControlSheet::GetBottom(int page) const {
    return static_cast<DialogLayout*>((page < 0 ? this : m_pages.at(page))->layout())->GetBottom();
}

// The fields in reading order, whatever the order of the lines is; then the buttons that help to fill them.
void ControlSheet::SetTabOrder() {
    auto specs = m_specs;
    std::stable_sort(specs.begin(), specs.end(), [](auto& a, auto& b) {
        auto place = [](const ControlSpec& spec) {
            return std::tuple(spec.Kind == "button", spec.Place.Rect.y() / 4, spec.Place.Rect.x());
        };
        return place(a) < place(b);
    });
    std::vector<QWidget*> pages = m_pages;
    pages.push_back(this);
    for (QWidget* page : pages) {
        QWidget* before = nullptr;
        for (auto& spec : specs) {
            QWidget* control = m_controls[spec.Id];
            if (control->parentWidget() != page || control->focusPolicy() == Qt::NoFocus) continue;
            if (before) setTabOrder(before, control);
            before = control;
        }
    }
}

QWidget* ControlSheet::Get(int id) const {
    const auto found = m_controls.find(id);
    if (found == m_controls.end()) throw std::logic_error("Dialog " + m_name + " has no control " + std::to_string(id));
    return found->second;
}

const ControlSpec& ControlSheet::GetSpec(int id) const {
    Get(id);
    return *std::ranges::find(m_specs, id, &ControlSpec::Id);
}

CNotifyChangeEdit* ControlSheet::GetEdit(int id) const {
    if (auto picker = Get<ReferencePicker>(id)) return &picker->GetEdit();
    return Get<CNotifyChangeEdit>(id);
}

CString ControlSheet::GetText(int id) const {
    if (auto edit = GetEdit(id)) return edit->GetText();
    if (auto memo = Get<CMemoEdit>(id)) return memo->GetText();
    if (auto box = AsBox(Get(id))) return box->isChecked() ? "1" : "0";
    if (auto label = Get<QLabel>(id)) return FromQt(label->text());
    return {};
}

std::optional<CString> ControlSheet::GetValue(int id) const {
    auto edit = Get<CNotifyChangeEdit>(id);
    if (!edit) return GetText(id);
    return edit->GetObjection().empty() ? std::optional(edit->GetValue()) : std::nullopt;
}

void ControlSheet::CheckValue(int id) {
    if (!GetValue(id) && !GetEdit(id)->isReadOnly()) Refuse(id, GetEdit(id)->GetObjection());
}

void ControlSheet::Refuse(int id, const CString& message) {
    UserInterface::Current().ShowMessage(message);
    Focus(id);
    throw CUserException();
}

void ControlSheet::SetText(int id, const CString& text) {
    if (auto edit = GetEdit(id)) {
        // The caret of an edit that shows this text already stays where it is.
        if (edit->GetText() != text) edit->SetText(text);
    } else if (auto memo = Get<CMemoEdit>(id)) {
        if (memo->GetText() != text) memo->SetText(text);
    } else if (auto box = AsBox(Get(id))) {
        // A radio button can't be switched off while it is the only one that is on.
        const bool exclusive = box->autoExclusive();
        box->setAutoExclusive(false);
        box->setChecked(text == "1");
        box->setAutoExclusive(exclusive);
    } else if (auto label = Get<QLabel>(id)) {
        label->setText(ToQt(text));
    }
    SetEntered(id, false);
}

void ControlSheet::Refill(int id, const CString& text) {
    if (IsEntered(id))
        m_filled[id] = text;
    else
        SetText(id, text);
}

void ControlSheet::SetTextNotify(int id, const CString& text) {
    if (auto edit = GetEdit(id))
        edit->SetTextNotify(text);
    else if (auto memo = Get<CMemoEdit>(id))
        memo->SetTextNotify(text);
}

bool ControlSheet::IsEntered(int id) const {
    const CString text = GetText(id);
    auto filled = m_filled.find(id);
    return filled == m_filled.end() || filled->second != text;
}

void ControlSheet::SetEntered(int id, bool on) {
    if (on)
        m_filled.erase(id);
    else
        m_filled[id] = GetText(id);
    // An edit tidies only what was typed.
    if (auto edit = GetEdit(id)) edit->setModified(on);
}

void ControlSheet::Enable(std::initializer_list<int> ids, bool on) {
    for (int id : ids) {
        if (on)
            m_disabled.erase(id);
        else
            m_disabled.insert(id);
        UpdateEnabled(GetSpec(id));
    }
    FollowBoxes();
}

bool ControlSheet::IsEnabled(const ControlSpec& spec, size_t depth) const {
    auto refuse = [this](int id, const char* why) {
        throw std::logic_error("Dialog " + m_name + ": control " + std::to_string(id) + why);
    };
    if (depth > m_specs.size()) refuse(spec.Id, " enables itself");
    bool enabled = !m_disabled.contains(spec.Id);
    for (const auto& [id, wanted] : spec.EnabledBy) {
        const QAbstractButton* box = AsBox(Get(id));
        if (!box) refuse(id, " is no check box or radio button");
        const bool on = IsEnabled(GetSpec(id), depth + 1) && box->isChecked() && !box->isHidden();
        enabled &= on == wanted;
    }
    return enabled;
}

void ControlSheet::UpdateEnabled(const ControlSpec& spec) {
    const int id = spec.Id;
    const bool on = IsEnabled(spec);
    // What can't be written in can still be read and copied, but the Tab key passes it by.
    if (auto edit = Get<CNotifyChangeEdit>(id)) {
        edit->setReadOnly(!on || spec.ReadOnly);
        if (!spec.MouseOnly) edit->setFocusPolicy(edit->isReadOnly() ? Qt::ClickFocus : Qt::StrongFocus);
    } else if (auto memo = Get<CMemoEdit>(id)) {
        memo->setReadOnly(!on || spec.ReadOnly);
    } else {
        Get(id)->setEnabled(on);
    }
}

void ControlSheet::FollowBoxes() {
    for (auto& spec : m_specs)
        if (!spec.EnabledBy.empty()) UpdateEnabled(spec);
}

void ControlSheet::Show(std::initializer_list<int> ids, bool on) {
    for (int id : ids) Get(id)->setVisible(on);
    FollowBoxes();
}

void ControlSheet::Focus(int id) {
    QWidget* control = Get(id);
    for (size_t i = 0; i < m_pages.size(); ++i)
        if (m_pages[i]->isAncestorOf(control)) SetPage(static_cast<int>(i));
    control->setFocus();
    if (auto edit = GetEdit(id)) edit->selectAll();
}

void ControlSheet::SetPage(int page) {
    if (!m_tabs) return;
    m_page = page;
    m_tabs->setCurrentIndex(page);
}
