#include "panes/CFoto_1.h"

#include <QBoxLayout>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QStackedLayout>
#include <QToolBar>

#include "controls/Edits.h"
#include "controls/Icons.h"
#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Try.h"
#include "resources/menus.h"
#include "resources/panes.h"
#include "resources/pictures.h"
#include "resources/strings/voucher_viewer.h"
#include "tree/Session.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "vouchers/Beleganzeige.h"
#include "vouchers/Belegverwendung.h"
#include "vouchers/CBitmapDisplay_Window.h"
#include "vouchers/DocumentView_Window.h"

namespace {

const CString LoadJob = "LoadVoucher";
enum Page { ImagePage, DocumentPage };

struct Button {
    int Picture;
    StringId Tip;
    void (CBitmapDisplay::*Run)();
    bool (CBitmapDisplay::*IsEnabled)() const = nullptr;
    bool EndsGroup = false;
};
constexpr Button Buttons[] = {
    {Img::NextPage, Str::TipNextPicture, &CBitmapDisplay::NextPage, &CBitmapDisplay::HasNextPage},
    {Img::PreviousPage, Str::TipPreviousPicture, &CBitmapDisplay::PreviousPage, &CBitmapDisplay::HasPreviousPage, true},
    {Img::FullWidth, Str::TipFullWidth, &CBitmapDisplay::ShowFullWidth},
    {Img::WholeImage, Str::TipWholeImage, &CBitmapDisplay::ShowWholeImage, nullptr, true},
    {Img::RotateLeft, Str::TipRotateLeft, &CBitmapDisplay::RotateLeft},
    {Img::RotateRight, Str::TipRotateRight, &CBitmapDisplay::RotateRight},
    {Img::RotateHalf, Str::TipRotateHalf, &CBitmapDisplay::RotateHalf, nullptr, true},
    {Img::Mirror, Str::TipMirror, &CBitmapDisplay::Mirror},
    {Img::Flip, Str::TipFlip, &CBitmapDisplay::Flip},
};

bool IsPicture(const CFilename& file) {
    static constexpr std::string_view endings[] = {".png", ".gif", ".jpg", ".jpeg", ".bmp", ".tif"};
    return std::ranges::count(endings, std::string_view(file.GetExtension())) &&
           std::filesystem::is_regular_file(ToRealPath(file));
}

// A file's name, cut in the middle, since scans of one day differ at the end. While text in it is selected, it is not
// cut.
class NameLabel : public QLabel {
public:
    using QLabel::QLabel;

protected:
    void paintEvent(QPaintEvent* event) override {
        const QString name = fontMetrics().elidedText(text(), Qt::ElideMiddle, width());
        if (hasSelectedText() || name == text()) return QLabel::paintEvent(event);
        QPainter(this).drawText(rect(), Qt::AlignLeft | Qt::AlignVCenter, name);
    }
};

const RegisterPane g_pane(Pane::Dokumentenansicht, [] { return new CFoto_1; });

}  // namespace

CFoto_1::CFoto_1()
    : m_pages(new QStackedLayout),
      m_display(new CBitmapDisplay),
      m_document(new DocumentView),
      m_name(new NameLabel),
      m_note(new QLabel(ToQt(LoadStr(Str::VoucherOfAnother)))) {
    setProperty(OnlyLookedAt, true);
    SetBkColor(*m_note, GetColors().Note);
    m_note->setContentsMargins(FormMargin, FormSpacing, FormMargin, FormSpacing);
    m_note->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    m_note->hide();
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_note);
    column->addLayout(m_pages, 1);
    m_pages->insertWidget(ImagePage, CreateImagePage());
    m_pages->insertWidget(DocumentPage, m_document);
    column->insertWidget(0, m_head = CreateHead());
    m_head->hide();
    m_pages->setCurrentIndex(DocumentPage);
    m_entrySelected = g_EntrySelected.Subscribe([this](CTreeEntry&) { UpdateNote(); });
}

CFoto_1::~CFoto_1() { g_Jobs.RemoveJob(LoadJob); }

QWidget* CFoto_1::CreateImagePage() {
    // Buttons that a low pane has no room for go into the bar's menu.
    m_bar = new QToolBar;
    m_bar->setIconSize({16, 16});
    for (const Button& button : Buttons) {
        QAction* action = m_bar->addAction(GetIcon(button.Picture), ToQt(LoadStr(button.Tip)));
        connect(action, &QAction::triggered, m_display, button.Run);
        if (button.IsEnabled)
            connect(m_display, &CBitmapDisplay::PageLoaded, action, [this, action, &button] {
                action->setEnabled((m_display->*button.IsEnabled)() && FileExists(m_shownFile));
            });
        if (button.EndsGroup) m_bar->addSeparator();
    }
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(m_bar);
    row->addWidget(m_display, 1);
    return page;
}

// The buttons stand beside a low picture, and above a narrow one.
void CFoto_1::resizeEvent(QResizeEvent*) {
    const bool isNarrow = width() < height() * 3 / 2;
    m_bar->setOrientation(isNarrow ? Qt::Horizontal : Qt::Vertical);
    static_cast<QBoxLayout*>(m_bar->parentWidget()->layout())
        ->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
}

QWidget* CFoto_1::CreateHead() {
    auto* edit = new QPushButton(ToQt(LoadStr(Str::EditDocument)));
    edit->setMenu(new QMenu(edit));
    edit->setMinimumWidth(edit->sizeHint().width() + 2 * FormMargin);
    QAction* open = edit->menu()->addAction(ToQt(LoadMenuResource(Menu::ShownDocument).Items.at(0).Text));
    connect(edit->menu(), &QMenu::aboutToShow, this, [this, open] { open->setEnabled(!m_shownFile.empty()); });
    connect(open, &QAction::triggered, this, [this] { Try([this] { OpenBelegDocument(m_shownFile); }); });
    m_name->setTextFormat(Qt::PlainText);
    m_name->setTextInteractionFlags(Qt::TextSelectableByMouse);
    // A long path must not widen the pane.
    m_name->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);

    auto* head = new QWidget;
    auto* row = new QHBoxLayout(head);
    row->setContentsMargins({});
    row->setSpacing(FormMargin);
    row->addWidget(edit);
    row->addWidget(m_name, 1);
    return head;
}

void CFoto_1::ShowDocument(const CString& path, CFotoObjekt* object, Showing how) {
    std::error_code missing;
    const auto changed = std::filesystem::last_write_time(ToRealPath(path), missing);
    const bool isShown = path == m_shownFile && changed == m_changed && (how == Following || m_display->GetPage() == 0);
    m_shownFile = path, m_changed = changed;
    SetDocumentObject(object);
    if (isShown) return;
    m_fullWidth = how == Following && g_Options.Mit_Vergroserung__Belegbreite_auf_Fensterbreite__starten;
    LoadWhenSeen();
}

// The placeholder is nobody's voucher.
void CFoto_1::SetDocumentObject(CFotoObjekt* object) {
    m_object = m_shownFile.empty() ? nullptr : object;
    m_display->SetDocumentObject(m_object.get());
    UpdateNote();
}

// A voucher that nobody uses yet may be the one for this booking.
void CFoto_1::UpdateNote() {
    auto isOthers = [&] {
        const bool isSelected = m_object && m_object == CFotoObjekt::Find(g_Session.SelectedEntry.get());
        if (!isSelected || m_object->HasBeleg(m_shownFile)) return false;
        const auto users = Belegverwendung::FindUsers(m_shownFile);
        return !users.empty() && std::ranges::none_of(users, [&](auto user) { return user->IsBelow(*m_object); });
    };
    m_note->setVisible(isOthers());
}

void CFoto_1::ShowPlaceholder() {
    m_shownFile.clear();
    m_fullWidth = false;
    SetDocumentObject(nullptr);
    LoadWhenSeen();
}

void CFoto_1::LoadWhenSeen() {
    m_waiting = true;
    if (IsSeen()) return Load();
    // The voucher before must not be seen, or drawn on, in the meantime.
    m_display->LoadFile({});
    m_document->Clear();
    Renew();
}

// Also called after every change of the project, and while the frame lays itself out.
void CFoto_1::Refill() {
    UpdateNote();
    if (m_waiting) g_Jobs.PostJob(LoadJob, 0, [this] { Load(); });
}

void CFoto_1::Load() {
    if (!std::exchange(m_waiting, false)) return;
    const CString path = m_shownFile.empty() ? BuildFilename(GetProgramDirectory(), "Kalu.JPG") : m_shownFile;
    const bool picture = IsPicture(path);
    m_name->setText(QString::fromStdString(ToRealText(GetFileName(path))));
    m_name->setToolTip(QStringLiteral("<pre>%1</pre>").arg(QString::fromStdString(ToRealText(path)).toHtmlEscaped()));
    m_pages->setCurrentIndex(picture ? ImagePage : DocumentPage);
    m_head->setVisible(!picture);
    m_display->LoadFile(picture ? path : CString());
    if (m_fullWidth) m_display->ShowFullWidth();
    picture ? m_document->Clear() : m_document->Show(path);
}
