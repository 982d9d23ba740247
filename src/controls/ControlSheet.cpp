#include "controls/ControlSheet.h"

#include <QAbstractButton>
#include <QFocusEvent>
#include <QPointer>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <stdexcept>

#include "controls/Keys.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"

namespace {

QAbstractButton* AsBox(QWidget* control) {
    auto button = qobject_cast<QAbstractButton*>(control);
    return button && button->isCheckable() ? button : nullptr;
}

QScrollArea* GetScrollArea(const QWidget& sheet) {
    return sheet.parent() ? qobject_cast<QScrollArea*>(sheet.parent()->parent()) : nullptr;
}

// A short page gets no scroll bar for the sake of a long one. A dialog keeps one size for all its pages.
void ScrollOnlyShownPage(const QWidget& sheet, QTabWidget* tabs) {
    if (!tabs || !GetScrollArea(sheet)) return;
    for (int i = 0; i < tabs->count(); ++i)
        tabs->widget(i)->setSizePolicy(QSizePolicy::Preferred,
                                       i == tabs->currentIndex() ? QSizePolicy::Preferred : QSizePolicy::Ignored);
    tabs->updateGeometry();
}

// Whether `part` is the inside of a report or a text that is longer than its box.
bool HasMoreToShow(const QWidget& part) {
    auto area = qobject_cast<QAbstractScrollArea*>(part.parentWidget());
    return area && area->verticalScrollBar()->maximum() > 0;
}

}  // namespace

ControlSheet::ControlSheet(DialogId dialog, QWidget* parent) : QWidget(parent) {
    auto layout = new DialogLayout(this);
    // A dialog has its own margins, and its buttons stand flush with the fields.
    layout->setContentsMargins(0, FormSpacing, 0, FormSpacing);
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

void ControlSheet::OnPageChanged(int page) {
    if (page != m_page && OnLeavePage && !OnLeavePage()) return m_tabs->setCurrentIndex(m_page);
    m_page = page;
    ScrollOnlyShownPage(*this, m_tabs);
    Q_EMIT PageShown(page);
}

QWidget* ControlSheet::Add(const ControlSpec& spec, int page) {
    QWidget* control = AddControl(spec, page);
    UpdateEnabled(spec);
    return control;
}

QWidget* ControlSheet::AddControl(const ControlSpec& spec, int page) {
    QWidget* parent = page < 0 ? this : m_pages.at(page);
    QWidget* control = ControlKind::CreateFor(spec, parent);
    const int id = spec.Id;
    control->setObjectName(QString::number(id));
    if (spec.MouseOnly) control->setFocusPolicy(Qt::ClickFocus);
    // A click on a button, or on a box that is seldom ticked, leaves the caret in its field: typing goes on there.
    if (ControlKind::Of(spec).Is == ControlKind::Action || (spec.Last && AsBox(control)))
        control->setFocusPolicy(spec.MouseOnly ? Qt::NoFocus : Qt::TabFocus);
    if (control->focusPolicy() == Qt::WheelFocus) control->setFocusPolicy(Qt::StrongFocus);
    control->installEventFilter(this);
    for (auto part : control->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) part->installEventFilter(this);
    if (spec.Tip) control->setToolTip(ToQt(LoadStr(*spec.Tip)));
    auto& access = ControlKind::Of(spec).Access;
    access.Enable(*control, spec, true);
    access.Connect(*control, *this, id);
    if (auto box = AsBox(control)) {
        connect(box, &QAbstractButton::toggled, this, &ControlSheet::FollowBoxes);
        if (spec.Last) {
            connect(box, &QAbstractButton::toggled, this, &ControlSheet::SetTabOrder);
            // Typing goes on in the field that the box opens, and where it was before once the field is closed again.
            connect(box, &QAbstractButton::clicked, this, [this, id, before = QPointer<QWidget>()](bool on) mutable {
                if (auto opened = FindOpenedBy(id, on)) {
                    before = window()->focusWidget();
                    Focus(opened->Id);
                } else if (auto closed = FindOpenedBy(id, !on)) {
                    if (before && Get(closed->Id)->hasFocus()) before->setFocus(Qt::MouseFocusReason);
                    m_passed.insert(closed->Id);
                }
            });
        }
    }
    if (auto tabs = qobject_cast<QTabWidget*>(control))
        connect(m_tabs = tabs, &QTabWidget::currentChanged, this, &ControlSheet::OnPageChanged);
    static_cast<DialogLayout*>(parent->layout())->Add(control, spec.Place);
    m_controls[id] = {control, &access, m_specs.size()};
    m_specs.push_back(spec);
    SetEntered(id, false);
    if (isVisible()) SetTabOrder();
    return control;
}

bool ControlSheet::eventFilter(QObject* receiver, QEvent* event) {
    auto control = static_cast<QWidget*>(receiver);
    // A control that gets the focus from the Tab key or a refusal is scrolled into sight. A click must not move the
    // form under the mouse.
    if (event->type() == QEvent::FocusIn) {
        const auto reason = static_cast<QFocusEvent*>(event)->reason();
        auto scroll = GetScrollArea(*this);
        if (scroll &&
            (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason || reason == Qt::OtherFocusReason))
            scroll->ensureWidgetVisible(control);
    }
    if (event->type() == QEvent::KeyPress && m_undoable && TakeBack(static_cast<QKeyEvent&>(*event))) return true;
    // After a click on a page's tab, the caret goes into that page, unless the page before could not be left.
    if (event->type() == QEvent::MouseButtonRelease && m_tabs && receiver == m_tabs->tabBar() &&
        m_tabs->tabBar()->tabAt(static_cast<QMouseEvent*>(event)->position().toPoint()) == m_page &&
        !FocusFirst(m_tabs->currentWidget()))
        m_tabs->tabBar()->setFocus();
    // The wheel scrolls the form, unless the control under the pointer has the focus or is a long text.
    if (event->type() != QEvent::Wheel || control->hasFocus() || HasMoreToShow(*control)) return false;
    event->ignore();
    return true;
}

// Until something else is typed, Ctrl+Z takes back what the button has filled in.
bool ControlSheet::TakeBack(const QKeyEvent& key) {
    if (!key.matches(QKeySequence::Undo) || !m_undoable->isUndoAvailable()) {
        if (!key.text().isEmpty() && key.key() != Qt::Key_Tab) m_undoable = nullptr;
        return false;
    }
    m_undoable->undo();
    std::erase_if(m_passed, [this](int id) { return GetEdit(id) == m_undoable; });
    return true;
}

bool ControlSheet::focusNextPrevChild(bool next) {
    const auto leave = [this] { return std::erase_if(m_passed, [this](int id) { return Get(id)->hasFocus(); }) > 0; };
    leave();
    bool moved = QWidget::focusNextPrevChild(next);
    while (next && moved && leave()) moved = QWidget::focusNextPrevChild(next);
    return moved;
}

// Sets the tab order only now that the rows made at run time are there.
void ControlSheet::showEvent(QShowEvent*) {
    SetTabOrder();
    ScrollOnlyShownPage(*this, m_tabs);
}

int ControlSheet::GetBottom(int page) const {
    return static_cast<DialogLayout*>((page < 0 ? this : m_pages.at(page))->layout())->GetBottom();
}

// The fields in reading order, whatever the order of the lines is; then those that are seldom filled, the buttons that
// help, and the pages.
void ControlSheet::SetTabOrder() {
    auto specs = m_specs;
    // A ticked box that opens a field comes before that field.
    auto isOpen = [this](const ControlSpec& spec) {
        const QAbstractButton* box = AsBox(Get(spec.Id));
        return box && box->isChecked() && FindOpenedBy(spec.Id, true);
    };
    std::stable_sort(specs.begin(), specs.end(), [&](auto& a, auto& b) {
        auto place = [&](const ControlSpec& spec) {
            return std::tuple(spec.Kind == "tabs", ControlKind::Of(spec).Is == ControlKind::Action,
                              spec.Last && !isOpen(spec), spec.Place.Rect.y() / 4, spec.Place.Rect.x());
        };
        return place(a) < place(b);
    });
    std::vector<QWidget*> pages = m_pages;
    pages.push_back(this);
    for (QWidget* page : pages) {
        QWidget* before = nullptr;
        for (auto& spec : specs) {
            QWidget* control = Get(spec.Id);
            if (control->parentWidget() != page || control->focusPolicy() == Qt::NoFocus) continue;
            if (before) setTabOrder(before, control);
            before = control;
        }
    }
}

const ControlSpec* ControlSheet::FindOpenedBy(int box, bool on) const {
    for (auto& spec : m_specs)
        for (auto& by : spec.EnabledBy)
            if (by.Box == box && by.On == on) return &spec;
    return nullptr;
}

const ControlSheet::Control& ControlSheet::Find(int id) const {
    const auto found = m_controls.find(id);
    if (found == m_controls.end()) throw std::logic_error("Dialog " + m_name + " has no control " + std::to_string(id));
    return found->second;
}

const ControlSpec& ControlSheet::GetSpec(int id) const { return m_specs[Find(id).Spec]; }

CNotifyChangeEdit* ControlSheet::GetEdit(int id) const { return Find(id).Access->GetEdit(*Get(id)); }

CString ControlSheet::GetText(int id) const { return Find(id).Access->GetText(*Get(id)); }

std::optional<CString> ControlSheet::GetValue(int id) const {
    auto edit = Get<CNotifyChangeEdit>(id);
    if (!edit) return GetText(id);
    return edit->GetObjection().empty() ? std::optional(edit->GetValue()) : std::nullopt;
}

void ControlSheet::CheckValue(int id) {
    if (!GetValue(id) && !GetEdit(id)->isReadOnly()) Refuse(id, GetEdit(id)->GetObjection());
}

void ControlSheet::Refuse(int id, const CString& message) {
    // The page comes first, so that the message stands over what it speaks of.
    Focus(id);
    UserInterface::Current().ShowMessage(message);
    BringKeysTo(*this);
    throw CUserException();
}

void ControlSheet::SetText(int id, const CString& text) {
    Find(id).Access->SetText(*Get(id), text);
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
    if (!qobject_cast<QPushButton*>(sender())) return;
    // Tab does not skip the dates of a range: they are typed one after the other, whatever a button made of them
    // before.
    if (!Get<CDateEdit>(id)) m_passed.insert(id);
    m_undoable = GetEdit(id);
    // Asks the window, not the application, what has the focus: just after a question no window is active.
    if (!isAncestorOf(window()->focusWidget())) Focus(id);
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
    // An edit tidies a text only if it counts as typed.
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
    Find(spec.Id).Access->Enable(*Get(spec.Id), spec, IsEnabled(spec));
}

void ControlSheet::FollowBoxes() {
    for (auto& spec : m_specs)
        if (!spec.EnabledBy.empty()) UpdateEnabled(spec);
}

void ControlSheet::Show(std::initializer_list<int> ids, bool on) {
    for (int id : ids) Get(id)->setVisible(on);
    FollowBoxes();
}

void ControlSheet::ShowOnlyWith(int box, const std::vector<int>& controls) {
    const auto follow = [this, controls](bool on) {
        for (int id : controls) Show({id}, on);
    };
    connect(Get<QAbstractButton>(box), &QAbstractButton::toggled, this, follow);
    follow(IsChecked(box));
}

void ControlSheet::Focus(int id) {
    QWidget* control = Get(id);
    for (size_t i = 0; i < m_pages.size(); ++i)
        if (m_pages[i]->isAncestorOf(control)) SetPage(static_cast<int>(i));
    control->setFocus();
    if (auto edit = GetEdit(id)) edit->selectAll();
    if (auto memo = Get<CMemoEdit>(id)) memo->SelectForTyping();
}

bool ControlSheet::FocusFirst(const QWidget* page) {
    // Buttons and boxes come last: the first blank of a typed text would press them.
    for (const bool buttonsToo : {false, true})
        for (const ControlSpec& spec : m_specs) {
            const QWidget* control = Get(spec.Id);
            if ((page && !page->isAncestorOf(control)) || ControlKind::Of(spec).Is == ControlKind::Frame ||
                !control->isVisibleTo(this) || !control->isEnabled() || !(control->focusPolicy() & Qt::TabFocus) ||
                ((page || !buttonsToo) && control->inherits("QAbstractButton")))
                continue;
            return Focus(spec.Id), true;
        }
    return false;
}

void ControlSheet::SetPage(int page) {
    if (!m_tabs) return;
    m_page = page;
    m_tabs->setCurrentIndex(page);
}
