// The picture of a voucher, with the markings of the entry that it belongs to.
//
// The left button held still zooms in and moved pans; the right one clicked changes between the two fits and held zooms
// out. Ctrl with the left button draws a marking. Left alone, the display goes to the markings one by one: the tour.
#pragma once

#include <QTimer>

#include "controls/CadvWnd.h"
#include "tree/Observers.h"
#include "vouchers/Belegbild_Window.h"
#include "vouchers/CFotoObjekt.h"
#include "vouchers/CMarkierung.h"

class CBitmapDisplay : public CadvWnd {
    Q_OBJECT

public:
    explicit CBitmapDisplay(QWidget* parent = nullptr);

    // Shows the first page of the file as a whole. An empty path leaves the display empty.
    void LoadFile(const CString& path);
    void SetDocumentObject(CFotoObjekt* object);
    // Draws all markings, also those of the group's other bookings. Otherwise only the current marking is drawn.
    void ShowAllMarkings(bool on);

    int GetPage() const { return m_page; }
    bool HasNextPage() const { return m_page + 1 < m_picture.GetPageCount(); }
    bool HasPreviousPage() const { return m_page > 0; }
    void NextPage();
    void PreviousPage();

    void ShowWholeImage() { Fit(Fitted::Whole); }
    void ShowFullWidth() { Fit(Fitted::Width); }
    void ToggleZoomToFit() { Fit(m_fitToWidth ? Fitted::Whole : Fitted::Width); }
    // The markings turn with the picture.
    void RotateLeft() { Transform(QTransform().rotate(-90)); }
    void RotateRight() { Transform(QTransform().rotate(90)); }
    void RotateHalf() { Transform(QTransform().rotate(180)); }
    void Mirror() { Transform(QTransform::fromScale(-1, 1)); }
    void Flip() { Transform(QTransform::fromScale(1, -1)); }

    QPointF ImageToWindow(QPointF point) const { return (point + m_view.Offset) * m_view.Zoom; }
    QPointF WindowToImage(QPointF point) const { return point / m_view.Zoom - m_view.Offset; }
    // The marking under the mouse, the one being drawn, or the one shown by the tour.
    CMarkierung* GetCurrentMarking() const { return m_current.get(); }

    QSize minimumSizeHint() const override { return {80, 80}; }

Q_SIGNALS:
    void PageLoaded();

protected:
    void Draw(QPainter& painter, const QRect& rect) override;
    void resizeEvent(QResizeEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    enum State {
        Idle,
        Drawing,
        Touring,
        Resting,
        Returning,
        Panning,
        LeftPressed,
        ZoomingIn,
        RightPressed,
        ZoomingOut
    };
    // Where the marking is shown on the picture. The marking itself has its place in the file, before any turn.
    QRectF GetPlace(const CMarkierung& marking) const;
    // A fit holds while the window changes its size, until the user zooms or moves the picture.
    enum class Fitted { No, Whole, Width };
    struct View {
        double Zoom = 1;
        QPointF Offset;  // in the picture's unit
    };

    void LoadPage(int page);
    void CollectMarkings();
    void DrawPath(QPainter& painter, const QRectF& picture);
    void DrawMarking(QPainter& painter, const CMarkierung& marking, const QPen& pen, bool filled = false);
    void Transform(const QTransform& how);
    double GetFit(Fitted how) const;
    double Limited(double zoom) const;
    void Fit(Fitted how);
    void SetView(const View& view, Fitted fitted = Fitted::No);

    void Enter(State state);
    // The button whose release the state waits for; none where it waits for no release.
    Qt::MouseButton GetHeldButton() const;
    void BeginMarking(QPointF point);
    void EndGesture();
    void Hover(QPointF point);
    void ZoomAtAnchor(double factor);

    void UpdateTimer();
    void OnTimer();
    CMarkierung* GetNextMarking() const;
    void GoToMarking(CMarkierung& marking);
    void GoBack();
    void Travel(State state, const View& target);
    void Step(int steps);

    CString m_path;
    int m_page = 0;
    Belegbild m_picture;
    View m_view;
    Fitted m_fitted = Fitted::No;
    bool m_fitToWidth = false;  // the fit asked for last

    WeakEntry<CFotoObjekt> m_object;
    Kennzeichnungen m_own, m_inactive;
    WeakEntry<CMarkierung> m_current;
    bool m_showAll = false;
    Notice<CTreeEntry>::Subscription m_entryChanged, m_entryDeleted;
    Notice<CTreeDocument>::Subscription m_documentChanged;

    State m_state = Idle;
    QPointF m_anchor;  // where the button went down: in the picture for a marking, else in the window
    uint64_t m_lastAction = 0;
    View m_start, m_target;
    int m_step = 0;
    QTimer m_timer{this};
};
