#include "vouchers/CBitmapDisplay_Window.h"

#include <QMouseEvent>
#include <QPainter>
#include <QWheelEvent>

#include "controls/QtText.h"
#include "controls/WindowHelpers.h"
#include "platform/Clock.h"
#include "platform/Try.h"
#include "tree/CTreeDocument.h"
#include "util/Paths.h"

namespace {

// In milliseconds.
constexpr uint64_t Tick = 10, StepTime = 30, FirstZoomTime = 80, HoldTime = 300, TourTime = 3000;
constexpr int StepsThere = 10, StepsBack = 5;
constexpr double ZoomStep = 1.08, PanFactor = 8;

}  // namespace

CBitmapDisplay::CBitmapDisplay(QWidget* parent) : CadvWnd(parent) {
    SetBackground({164, 164, 164});
    setMouseTracking(true);
    setContextMenuPolicy(Qt::PreventContextMenu);
    m_timer.setInterval(Tick);
    connect(&m_timer, &QTimer::timeout, this, &CBitmapDisplay::OnTimer);
    m_entryChanged = g_EntryChanged.Subscribe([this](CTreeEntry& entry) {
        if (m_object == CFotoObjekt::Find(&entry)) CollectMarkings();
    });
    // The display is painted only after this notice, when the entry is gone.
    m_entryDeleted = g_EntryDeleted.Subscribe([this](CTreeEntry&) { Redraw(); });
    m_documentChanged = g_DocumentChanged.Subscribe([this](CTreeDocument&) { CollectMarkings(); });
}

// What it shows

void CBitmapDisplay::LoadFile(const CString& path) {
    m_path = path;
    m_current = {};
    LoadPage(0);
    CollectMarkings();
}

void CBitmapDisplay::LoadPage(int page) {
    m_page = page;
    m_picture = {};  // before the next one needs the memory
    if (!m_path.empty()) m_picture = Belegbild(m_path, page);
    Enter(Idle);
    ShowWholeImage();
    Q_EMIT PageLoaded();
}

void CBitmapDisplay::NextPage() {
    if (HasNextPage()) LoadPage(m_page + 1);
}

void CBitmapDisplay::PreviousPage() {
    if (HasPreviousPage()) LoadPage(m_page - 1);
}

void CBitmapDisplay::SetDocumentObject(CFotoObjekt* object) {
    if (m_object != object && m_state == Idle) m_lastAction = GetTickCount64();
    m_object = object;
    CollectMarkings();
}

void CBitmapDisplay::ShowAllMarkings(bool on) {
    m_showAll = on;
    CollectMarkings();
}

void CBitmapDisplay::CollectMarkings() {
    const bool any = m_object && m_picture.IsValid();
    m_own = any ? m_object->CollectKennzeichnungen(m_path) : Kennzeichnungen();
    m_inactive = any && m_showAll ? m_object->ReleaseKennzeichnungen(m_path) : Kennzeichnungen();
    if (std::ranges::find(m_own, m_current) == m_own.end()) m_current = {};
    Redraw();
}

QRectF CBitmapDisplay::GetPlace(const CMarkierung& marking) const {
    const QRectF inFile(QPointF(marking.x, marking.y), QPointF(marking.x2, marking.y2));
    return m_picture.GetTurn().mapRect(inFile.normalized());
}

void CBitmapDisplay::Transform(const QTransform& how) {
    if (m_picture.IsValid()) m_picture.Transform(how);
    m_lastAction = GetTickCount64();
    Redraw();
}

void CBitmapDisplay::Draw(QPainter& painter, const QRect& rect) {
    // The timer rests while the display is out of sight.
    UpdateTimer();

    const QRectF place(ImageToWindow({}), QSizeF(m_picture.GetSize()) * m_view.Zoom);
    DrawPath(painter, m_picture.IsValid() ? place : QRectF());
    if (!m_picture.IsValid()) return;

    const bool moving = m_state == ZoomingIn || m_state == ZoomingOut || m_state == Returning ||
                        (m_state == Touring && m_step < StepsThere);
    m_picture.Draw(painter, place, rect, moving);

    painter.setFont(QFont(QStringLiteral("Verdana"), 10));
    if (m_showAll) {
        for (auto& marking : m_inactive)
            if (marking) DrawMarking(painter, *marking, QColor(164, 164, 255));
        for (auto& marking : m_own)
            if (marking) DrawMarking(painter, *marking, QPen(QColor(0, 196, 0), 2), true);
    } else if (m_current) {
        DrawMarking(painter, *m_current, QPen(Qt::green, 2));
    }
}

void CBitmapDisplay::DrawPath(QPainter& painter, const QRectF& picture) {
    QFont font = GetCourierFont();
    font.setPointSize(8);
    painter.setFont(font);
    const QString path = QString::fromStdString(ToRealText(m_path));
    const QRect place({10, 10}, painter.fontMetrics().size(Qt::TextSingleLine, path));
    // The path is left out where the picture covers some of it: the rest would only be a blot.
    if (picture.intersects(place)) return;
    painter.setPen(Qt::green);
    painter.setBackground(Qt::black);
    painter.setBackgroundMode(Qt::OpaqueMode);
    painter.drawText(place, Qt::TextSingleLine, path);
    painter.setBackgroundMode(Qt::TransparentMode);
}

void CBitmapDisplay::DrawMarking(QPainter& painter, const CMarkierung& marking, const QPen& pen, bool filled) {
    const QRectF inPicture = GetPlace(marking);
    // A marking that comes from a file may lie far beyond the range that is drawn in.
    constexpr double Far = 10000;
    const QRectF place = QRectF(ImageToWindow(inPicture.topLeft()), ImageToWindow(inPicture.bottomRight())) &
                         QRectF(rect()).adjusted(-Far, -Far, Far, Far);
    if (place.isNull()) return;
    if (filled) {
        painter.setCompositionMode(QPainter::CompositionMode_Darken);
        painter.fillRect(place, QColor(240, 255, 240));
        painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    }
    painter.setPen(pen);
    painter.drawRect(place);
    if (marking.Bezeichnung.empty()) return;

    const QString name = ToQt(marking.Bezeichnung);
    QRectF label({}, painter.fontMetrics().size(Qt::TextSingleLine, name) + QSize(6, 0));
    label.moveTopLeft({place.center().x() - label.width() / 2, place.top() + 1});
    painter.fillRect(label, QColor(255, 255, 255, 220));
    painter.setPen(Qt::black);
    painter.drawText(label, Qt::AlignCenter | Qt::TextSingleLine, name);
}

// Zoom and offsets

double CBitmapDisplay::GetFit(Fitted how) const {
    const QSizeF picture = m_picture.GetSize().expandedTo({1, 1}), window = size().expandedTo({1, 1});
    const double across = window.width() / picture.width();
    return how == Fitted::Width ? across : std::min(across, window.height() / picture.height());
}

double CBitmapDisplay::Limited(double zoom) const {
    return std::clamp(zoom, std::min(GetFit(Fitted::Whole) / 8, 1.0), std::max(GetFit(Fitted::Width), 32.0));
}

void CBitmapDisplay::Fit(Fitted how) {
    m_fitToWidth = how == Fitted::Width;
    if (!GetHeldButton()) Enter(Idle);
    SetView({GetFit(how), {}}, how);
}

void CBitmapDisplay::SetView(const View& view, Fitted fitted) {
    m_view = view;
    m_fitted = fitted;
    Redraw();
}

void CBitmapDisplay::resizeEvent(QResizeEvent*) {
    if (m_fitted != Fitted::No) m_view.Zoom = GetFit(m_fitted);
}

// The point that was pressed keeps its place.
void CBitmapDisplay::ZoomAtAnchor(double factor) {
    const double zoom = Limited(m_view.Zoom * factor);
    SetView({zoom, m_anchor / zoom - WindowToImage(m_anchor)});
}

// Mouse and keys

void CBitmapDisplay::Enter(State state) {
    m_state = state;
    m_lastAction = GetTickCount64();
    state == Panning ? setCursor(Qt::CrossCursor) : unsetCursor();
    UpdateTimer();
    Redraw();
}

Qt::MouseButton CBitmapDisplay::GetHeldButton() const {
    if (m_state == RightPressed || m_state == ZoomingOut) return Qt::RightButton;
    const bool left = m_state == Drawing || m_state == LeftPressed || m_state == Panning || m_state == ZoomingIn;
    return left ? Qt::LeftButton : Qt::NoButton;
}

void CBitmapDisplay::mousePressEvent(QMouseEvent* event) {
    const bool left = event->button() == Qt::LeftButton, right = event->button() == Qt::RightButton;
    // The release of this button went elsewhere.
    if (event->button() == GetHeldButton()) EndGesture();
    if (right && (m_state == Panning || m_state == ZoomingIn)) {
        if (m_state == ZoomingIn) SetView({});
        Enter(Idle);
    } else if (m_state == Idle && left && event->modifiers() & Qt::ControlModifier) {
        Try([&] { BeginMarking(WindowToImage(event->position())); });
    } else if (m_state == Idle && (left || right)) {
        m_anchor = event->position();
        Enter(left ? LeftPressed : RightPressed);
    }
}

void CBitmapDisplay::BeginMarking(QPointF point) {
    m_anchor = point;
    m_current = {};
    if (m_object && m_picture.IsValid()) {
        const CString path = m_path;
        m_object->RefuseWhenLocked();
        // The selection is about to move to the marking, which a form may refuse.
        if (auto document = m_object->GetDocument(); document && !document->CommitViews()) return;
        // Drawing on another file than the booking's voucher, such as the next one, must not exchange that voucher.
        if (!m_object || (m_object->HasBeleg() && !m_object->HasBeleg(path))) return;
        const WeakEntry object = m_object;
        object->AttachDokument(path);
        m_current = &object->AddMarkierung();
    }
    Enter(Drawing);
}

void CBitmapDisplay::mouseMoveEvent(QMouseEvent* event) {
    // A question in between has taken the release.
    if (GetHeldButton() && !(event->buttons() & GetHeldButton())) EndGesture();
    const QPointF point = event->position();
    if (m_state == LeftPressed && point != m_anchor) Enter(Panning);
    if (m_state == Idle) {
        Hover(WindowToImage(point));
    } else if (m_state == Drawing && m_current) {
        const QTransform toFile = m_picture.GetTurn().inverted();
        const QPointF from = toFile.map(m_anchor), to = toFile.map(WindowToImage(point));
        m_current->SetRect(int(from.x()), int(from.y()), int(to.x()), int(to.y()));
    } else if (m_state == Touring || m_state == Resting) {
        GoBack();
    } else if (m_state == Panning) {
        SetView({m_view.Zoom, m_view.Offset + (point - std::exchange(m_anchor, point)) / m_view.Zoom * PanFactor});
    }
}

void CBitmapDisplay::Hover(QPointF point) {
    m_lastAction = GetTickCount64();
    auto lies = [&](auto& marking) { return marking && GetPlace(*marking).contains(point); };
    if (lies(m_current)) return;
    const auto found = std::ranges::find_if(m_own, lies);
    CMarkierung* marking = found == m_own.end() ? nullptr : found->get();
    if (std::exchange(m_current, marking) != marking) Redraw();
}

void CBitmapDisplay::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != GetHeldButton()) return;
    if (m_state == RightPressed) ToggleZoomToFit();
    EndGesture();
}

void CBitmapDisplay::EndGesture() {
    const bool drawn = m_state == Drawing && m_current && m_object;
    Enter(Idle);
    if (drawn) m_object->SelectInViews();
}

void CBitmapDisplay::wheelEvent(QWheelEvent* event) {
    if (m_state != Idle) return;
    m_lastAction = GetTickCount64();
    m_view.Offset.setY(std::min(m_view.Offset.y() + event->angleDelta().y(), 0.0));
    Redraw();
}

void CBitmapDisplay::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Space) return CadvWnd::keyPressEvent(event);
    if (m_state == Idle) ToggleZoomToFit();
}

// What happens by itself

void CBitmapDisplay::UpdateTimer() {
    const bool waits = m_state == Drawing || m_state == Panning || (m_state == Resting && m_current) ||
                       (m_state == Idle && !GetNextMarking());
    if (waits || visibleRegion().isEmpty()) return m_timer.stop();
    if (m_timer.isActive()) return;
    if (m_state == Idle) m_lastAction = GetTickCount64();
    m_timer.start();
}

void CBitmapDisplay::OnTimer() {
    UpdateTimer();
    if (!m_timer.isActive()) return;
    const uint64_t now = GetTickCount64();
    auto passed = [&](uint64_t time) { return now > m_lastAction + time; };
    switch (m_state) {
        case Idle:
            if (passed(TourTime)) GoToMarking(*GetNextMarking());
            break;
        case Touring:
        case Resting:
            if (!m_current)
                GoBack();
            else if (m_step < StepsThere && passed(StepTime))
                Step(StepsThere);
            else if (passed(TourTime))
                Enter(Resting);
            break;
        case Returning:
            if (!passed(StepTime)) break;
            m_step < StepsBack ? Step(StepsBack) : ShowWholeImage();
            break;
        case LeftPressed:
            if (!passed(HoldTime)) break;
            Enter(ZoomingIn);
            m_lastAction += FirstZoomTime - StepTime;
            break;
        case RightPressed:
            if (passed(HoldTime)) Enter(ZoomingOut);
            break;
        case ZoomingIn:
        case ZoomingOut:
            if (!passed(StepTime)) break;
            m_lastAction = now;
            ZoomAtAnchor(m_state == ZoomingIn ? ZoomStep : 1 / ZoomStep);
            break;
        case Drawing:
        case Panning:
            break;
    }
}

// Null behind the last marking: the tour is over.
CMarkierung* CBitmapDisplay::GetNextMarking() const {
    auto next = m_current ? std::ranges::find(m_own, m_current) : m_own.begin();
    next = std::find_if(next, m_own.end(), [&](auto& marking) { return marking && marking != m_current; });
    return next == m_own.end() ? nullptr : next->get();
}

void CBitmapDisplay::GoToMarking(CMarkierung& marking) {
    m_current = &marking;
    const QRectF place = GetPlace(marking);
    if (place.height() == 0) return Travel(Touring, m_view);
    const double zoom = std::min(width() / std::max(place.width(), 1.0), height() / place.height());
    Travel(Touring, {Limited(zoom), -place.topLeft()});
}

void CBitmapDisplay::GoBack() { Travel(Returning, {GetFit(Fitted::Whole), {}}); }

void CBitmapDisplay::Travel(State state, const View& target) {
    m_start = m_view, m_target = target, m_step = 0;
    Enter(state);
}

void CBitmapDisplay::Step(int steps) {
    m_lastAction = GetTickCount64();
    const double part = double(++m_step) / steps;
    SetView({std::lerp(m_start.Zoom, m_target.Zoom, part), m_start.Offset + (m_target.Offset - m_start.Offset) * part});
}
