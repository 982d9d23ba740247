#include "app/CaptionBar.h"

#include <QPainter>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/menus.h"
#include "resources/strings/caption_bar.h"
#include "resources/strings/frame.h"
#include "util/Dates.h"
#include "util/Version.h"

namespace {

constexpr int PictureSize = 16;

QPixmap GetFilterPicture(const QColor& ink, qreal pixelRatio) {
    QPixmap picture = QIcon::fromTheme(QStringLiteral("view-filter")).pixmap({PictureSize, PictureSize}, pixelRatio);
    if (picture.isNull()) return picture;
    QPainter painter(&picture);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(picture.rect(), ink);
    painter.end();
    return picture;
}

}  // namespace

CaptionBar::CaptionBar() {
    setObjectName(QString::number(Cmd::CaptionBar));
    setMovable(false);
    Show(DateStr(GetNow()), false);
}

void CaptionBar::SetFilter(const CString& filter) {
    Show(filter.IsEmpty() ? LoadStr(Str::ProgramName) + " " + GetProgramVersion() : filter, !filter.IsEmpty());
}

void CaptionBar::Show(const CString& text, bool isFilter) {
    m_text = ToQt(text).trimmed(), m_isFilter = isFilter;
    setAccessibleName(m_text);
    QFont letters = font();
    letters.setBold(isFilter);
    setFont(letters);
    setFixedHeight(sizeHint().height());
    update();
}

QSize CaptionBar::sizeHint() const {
    return {fontMetrics().horizontalAdvance(m_text) + PictureSize + FormSpacing + 2 * FormMargin,
            fontMetrics().height() + (m_isFilter ? FormSpacing : 0)};
}

void CaptionBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QColor ink = m_isFilter ? GetColors().Row : GetColors().FadedInk;
    if (m_isFilter) painter.fillRect(rect(), GetColors().Accent);
    painter.setPen(ink);
    QRect room = rect().adjusted(FormMargin, 0, -FormMargin, 0), text;
    painter.drawText(room, Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine,
                     fontMetrics().elidedText(m_text, Qt::ElideRight, room.width() - PictureSize - FormSpacing), &text);
    if (!m_isFilter) return;

    const QPoint picture(text.left() - FormSpacing - PictureSize, (height() - PictureSize) / 2);
    painter.drawPixmap(picture, GetFilterPicture(ink, devicePixelRatio()));
    // Above the tree, where the eye is.
    room.setRight(picture.x() - FormMargin);
    painter.drawText(room, Qt::AlignLeft | Qt::AlignVCenter,
                     fontMetrics().elidedText(ToQt(LoadStr(Str::FilterIsOn)), Qt::ElideRight, room.width()));
}
