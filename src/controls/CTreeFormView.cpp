#include "controls/CTreeFormView.h"

#include <QRadioButton>
#include <QScrollArea>
#include <QVBoxLayout>

#include "controls/Exchange.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

// Filled while the program starts, when the types may not be ready yet: only their addresses are kept.
Registry<const EntryType*, detail::FormFactory>& Forms() {
    static Registry<const EntryType*, detail::FormFactory> forms;
    return forms;
}

// The page shown last in the forms of each dialog.
std::map<DialogId, int> g_pages;

CTreeEntry* FindTarget(const Field& field, const CTreeEntry& owner) {
    auto& reference = field.In<EntryReferenceBase>(&owner);
    if (reference.GetLinked() || !owner.GetDocument()) return reference.GetLinked();
    return owner.GetDocument()->FindByName(*field.Target, owner, reference.GetText());
}

// A text that names an entry is shown and stored as that entry's title; any other text stays as it was typed.
CString ShowReference(const Field& field, const CTreeEntry& owner) {
    auto target = FindTarget(field, owner);
    return target ? target->GetTitle().Trimmed() : ShowField(field, &owner);
}

void TakeReference(const Field& field, CTreeEntry& owner, const CString& typed) {
    // A field of blanks looks empty, and would name an entry that does not exist.
    const CString text = typed.Trimmed().empty() ? CString() : typed;
    auto& reference = field.In<EntryReferenceBase>(&owner);
    if (text != reference.GetText()) {
        reference.SetText(text);
        // The identity kept beside it, as "SollId" beside "Soll", was that of the entry meant before.
        auto identity = owner.GetType().FindFileName(field.FileName + "Id");
        if (identity && identity->Kind == FieldKind::Int) identity->In<int>(&owner) = 0;
    }
    if (auto target = FindTarget(field, owner)) reference.Link(*target, target->GetTitle().Trimmed());
}

}  // namespace

void detail::RegisterForm(const EntryType& type, FormFactory create, const std::source_location& where) {
    Forms().Add(&type, std::move(create), "The form", where);
}

std::unique_ptr<CTreeFormView> CTreeFormView::Create(CTreeEntry& entry) {
    std::unique_ptr<CTreeFormView> form;
    for (auto type = &entry.GetType(); type && !form; type = type->Base)
        if (auto found = Forms().Find(type)) form = (*found)(entry);
    if (!form) form = std::make_unique<CTreeFormView>(entry, EmptyDialog);
    form->BindFields();
    form->SetUp();
    int& page = g_pages[form->m_dialog];
    if (entry.IsNewEntry()) page = 0;
    form->GetSheet().SetPage(page);
    form->Reload();
    form->SetEditable(entry.CanChange());
    return form;
}

CTreeFormView::CTreeFormView(CTreeEntry& entry, DialogId dialog)
    : m_entry(&entry),
      m_dialog(dialog),
      m_sheet(new ControlSheet(dialog)),
      m_picture(new QLabel),
      m_title(new QLabel),
      m_locked(!entry.IsEditierbar()) {
    auto band = new QWidget;
    band->setObjectName(QStringLiteral("FormTitle"));
    auto bandLayout = new QHBoxLayout(band);
    bandLayout->setContentsMargins(FormMargin, FormSpacing, FormMargin, FormSpacing);
    bandLayout->addWidget(m_picture);
    bandLayout->addWidget(m_title, 1);
    QFont font = m_title->font();
    font.setPointSizeF(font.pointSizeF() * 1.25);
    m_title->setFont(font);
    m_title->setTextFormat(Qt::PlainText);
    auto line = new QFrame;
    line->setFixedHeight(2);
    SetBkColor(*line, GetColors().Accent);

    m_sheet->layout()->setContentsMargins(FormMargin, FormSpacing, FormMargin, FormSpacing);
    auto scroll = new QScrollArea;
    scroll->setFrameShape(QFrame::NoFrame);
    scroll->setFocusPolicy(Qt::NoFocus);  // the scroll area has nothing to type into
    scroll->setWidgetResizable(true);
    scroll->setWidget(m_sheet);

    auto layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(band);
    layout->addWidget(line);
    layout->addWidget(scroll, 1);

    connect(m_sheet, &ControlSheet::Entered, this, &CTreeFormView::AfterEntering);
    connect(m_sheet, &ControlSheet::Chosen, this, [this](int id) { WriteAtOnce(id); });
    connect(m_sheet, &ControlSheet::Clicked, this, [this](int id) {
        if (qobject_cast<QPushButton*>(m_sheet->Get(id)))
            TakeBackKeys(), Try([&] { OnButton(id); });
        else
            WriteAtOnce(id);
    });
    m_sheet->OnLeavePage = [this] { return HandOver(); };
    connect(m_sheet, &ControlSheet::PageShown, this, [this](int page) { g_pages[m_dialog] = page; });
}

// After a look into a pane, typing goes on in the field that had the focus before.
void CTreeFormView::TakeBackKeys() {
    const QWidget* project = parentWidget();
    QWidget* field = focusWidget();
    if (field && project && !project->isAncestorOf(window()->focusWidget())) field->setFocus(Qt::PopupFocusReason);
}

// After a click on a locked field, or beside the fields, the tree would take typed text for a search.
void CTreeFormView::mousePressEvent(QMouseEvent*) {
    TakeBackKeys();
    if (!isAncestorOf(window()->focusWidget())) setFocus();
}

CString CTreeFormView::GetTitle() const {
    const CString& title = m_sheet->GetTitle();
    return title.empty() && GetEntry() ? GetEntry()->GetType().GetDisplayName() : title;
}

void CTreeFormView::BindFields() {
    auto entry = GetEntry();
    for (auto& spec : m_sheet->GetSpecs()) {
        if (spec.Field.empty()) continue;
        auto field = entry->GetType().FindFileName(spec.Field);
        if (!field) throw std::logic_error(entry->GetType().GetClassName() + " has no field " + spec.Field);
        if (field->Kind == FieldKind::Reference) {
            Bind(spec.Id, std::bind_front(ShowReference, std::cref(*field)),
                 std::bind_front(TakeReference, std::cref(*field)));
            continue;
        }
        if (auto number = m_sheet->Get<CNumEdit>(spec.Id); number && field->Kind == FieldKind::Int)
            number->SetDecimals(0);
        else if (number)
            number->SetDecimals(field->Decimals);
        Bind(
            spec.Id, [field](const CTreeEntry& e) { return ShowField(*field, &e); },
            [field](CTreeEntry& e, const CString& text) { TakeField(*field, &e, text); });
    }
}

void CTreeFormView::Bind(int id, Getter get, Setter set) {
    m_sheet->Get(id);  // refuses an unknown control
    std::erase_if(m_bindings, [id](auto& binding) { return binding.Id == id; });
    m_bindings.push_back({id, std::move(get), std::move(set)});
}

bool CTreeFormView::IsModified() const {
    return std::any_of(m_bindings.begin(), m_bindings.end(),
                       [this](auto& binding) { return m_sheet->IsEntered(binding.Id); });
}

void CTreeFormView::Fill() {
    auto entry = GetEntry();
    if (!entry) return;
    for (auto& binding : m_bindings) m_sheet->Refill(binding.Id, binding.Get(*entry));
    m_title->setText(ToQt(GetTitle()));
    m_picture->setPixmap(GetEntryIcon(entry->GetType().Name, entry->GetImage()).pixmap(20));
    UpdateControls();
}

void CTreeFormView::Reload() {
    auto entry = GetEntry();
    if (!entry || m_dropped || m_storing) return;
    entry->PrepareDisplay();
    Fill();
    FollowLock();
}

// A form with input that is not stored yet stays open: storing it will be refused, and that tells the user.
void CTreeFormView::FollowLock() {
    if (IsModified()) return;
    // A copy of a locked entry can be edited only while the copy is new.
    if (m_locked && m_editable && !GetEntry()->CanChange()) SetEditable(false);
    if (GetEntry()->IsEditierbar() != m_locked) return;
    m_locked = !m_locked;
    const bool editable = !m_locked && (m_lockedBy || GetEntry()->CanChange());
    if (!m_locked) m_lockedBy = 0;
    SetEditable(editable);
}

void CTreeFormView::SetEditable(bool on) {
    m_editable = on;
    for (auto& spec : m_sheet->GetSpecs())
        if (ControlKind::Of(spec).Is != ControlKind::Frame) m_sheet->Enable({spec.Id}, on || spec.Id == m_lockedBy);
    UpdateControls();
}

COleDateTime CTreeFormView::GetDate(int id) const { return ReadDate(m_sheet->GetText(id)); }

double CTreeFormView::GetNumber(int id) {
    if (m_sheet->IsEntered(id)) m_sheet->CheckValue(id);
    return StrToDouble(m_sheet->GetValue(id).value_or(""));
}

void CTreeFormView::CheckValues() {
    for (auto& spec : m_sheet->GetSpecs())
        if (!spec.ReadOnly && m_sheet->IsEntered(spec.Id)) m_sheet->CheckValue(spec.Id);
}

bool CTreeFormView::IsInputValid() {
    const Unasked unasked;
    if (!GetEntry() || m_dropped || !m_editable) return true;
    return Try([this] {
        CheckInput();
        CheckValues();
    });
}

// Reads all values before it writes any: writing may move the entry, or take it away from the form.
void CTreeFormView::Write(const Which& which) {
    auto entry = GetEntry();
    std::vector<std::pair<const Binding*, std::optional<CString>>> values;
    for (auto& binding : m_bindings)
        if (binding.Set && which(binding)) values.emplace_back(&binding, m_sheet->GetValue(binding.Id));
    if (!entry || m_storing || values.empty()) return;
    auto write = [&] {
        for (auto& [binding, value] : values)
            if (value) binding->Set(*entry, *value);
    };
    auto showEntry = [&] {
        for (auto& [binding, value] : values) m_sheet->SetEntered(binding->Id, false);
        Reload();
    };
    try {
        const ScopedValue storing(m_storing, true);
        auto before = entry->Clone();
        // The entry refuses the change only if it was locked without the form's knowing.
        const ChangeOptions options{.Ask = m_locked ? Asked::Nobody : Asked::Code, .Sender = this};
        if (ChangeEntry(*entry, write, options)) {
            if (!m_before) m_before = std::move(before);
            if (GetEntry()) OnWritten();
        }
    } catch (const CChangeRefused&) {
        // No correction would help, and the user must be able to leave the field: the input is dropped.
        showEntry();
        throw;
    }
    showEntry();
}

void CTreeFormView::Store() {
    if (m_dropped || !m_editable) return;
    CheckValues();
    Write([this](auto& binding) { return m_sheet->IsEntered(binding.Id); });
}

void CTreeFormView::WriteAtOnce(int id) {
    const Unasked unasked;
    if (!GetEntry() || m_dropped || !(m_editable || id == m_lockedBy)) return;
    if (!m_waiting.contains(id)) Try([&] { StoreOne(id); });
    AfterEntering(id);
}

void CTreeFormView::StoreOne(int id) {
    const bool all = m_storingAll.contains(id);
    auto isMeant = [&](const Binding& binding) {
        if (binding.Id == id) return true;
        if (all) return m_sheet->IsEntered(binding.Id) && m_sheet->GetValue(binding.Id);
        // The radio buttons of a group change together.
        auto radio = qobject_cast<QRadioButton*>(m_sheet->Get(binding.Id));
        return radio && m_sheet->GetText(binding.Id) != binding.Get(*GetEntry());
    };
    if (!GetEntry()->IsEditierbar() || GetPreview(isMeant)->IsEditierbar()) return Write(isMeant);

    // This value locks the entry: it is the last chance for the checks, and for storing what was entered before.
    if (IsInputValid()) {
        m_lockedBy = id;
        Write([&](auto& binding) { return !isMeant(binding) && m_sheet->IsEntered(binding.Id); });
        if (GetEntry()) GetEntry()->OnFormCommitted(TakeBefore().get());
        return Write(isMeant);
    }
    m_sheet->SetEntered(id, false);
    Reload();
}

void CTreeFormView::AfterEntering(int id) {
    Try([&] {
        OnEntered(id);
        UpdateControls();
    });
    Q_EMIT Typed();
}

bool CTreeFormView::Commit() {
    const Unasked unasked;
    if (!GetEntry() || m_dropped || !m_editable) return true;
    return Try([this] {
        CheckInput();
        Store();
    });
}

bool CTreeFormView::HandOver() {
    const Unasked unasked;
    return Try([this] { Store(); });
}

std::unique_ptr<CTreeEntry> CTreeFormView::GetPreview() const {
    return GetPreview([this](auto& binding) { return m_sheet->IsEntered(binding.Id); });
}

std::unique_ptr<CTreeEntry> CTreeFormView::GetPreview(const Which& which) const {
    auto entry = GetEntry();
    if (!entry) return nullptr;
    auto copy = entry->Clone();
    copy->SetDocumentPointer(entry->GetDocument(), entry->GetParent());
    for (auto& binding : m_bindings)
        if (binding.Set && which(binding))
            if (auto value = m_sheet->GetValue(binding.Id)) binding.Set(*copy, *value);
    return copy;
}
