#include "app/CaptionBar.h"

#include <QLabel>
#include <QMenuBar>
#include <QPainter>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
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

CaptionBar::CaptionBar(QMenuBar& menus) : m_version(new QLabel(ToQt(DateStr(GetCurrentTime())))) {
    setObjectName(QString::number(Cmd::CaptionBar));
    setMovable(false);
    QFont letters = font();
    letters.setBold(true);
    setFont(letters);
    // The version is greyed since it is no menu, but stands on one line with the menus.
    m_version->setEnabled(false);
    m_version->setContentsMargins(FormMargin, 2, FormMargin, 0);
    menus.setCornerWidget(m_version);
    hide();
}

void CaptionBar::SetFilter(const CString& filter) {
    m_filter = ToQt(filter).trimmed();
    // The menu bar makes room for the version only when that is shown anew.
    m_version->hide();
    m_version->setText(ToQt(LoadStr(Str::ProgramName) + " " + GetProgramVersion()));
    m_version->setVisible(m_filter.isEmpty());
    setAccessibleName(m_filter);
    setFixedHeight(sizeHint().height());
    setVisible(true);
    update();
}

void CaptionBar::setVisible(bool) { QToolBar::setVisible(!m_filter.isEmpty()); }

QSize CaptionBar::sizeHint() const {
    return {fontMetrics().horizontalAdvance(m_filter) + PictureSize + FormSpacing + 2 * FormMargin,
            fontMetrics().height() + FormSpacing};
}

void CaptionBar::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QColor ink = GetColors().Row;
    painter.fillRect(rect(), GetColors().Accent);
    painter.setPen(ink);
    QRect room = rect().adjusted(FormMargin, 0, -FormMargin, 0), text;
    painter.drawText(room, Qt::AlignRight | Qt::AlignVCenter | Qt::TextSingleLine,
                     fontMetrics().elidedText(m_filter, Qt::ElideRight, room.width() - PictureSize - FormSpacing),
                     &text);

    const QPoint picture(text.left() - FormSpacing - PictureSize, (height() - PictureSize) / 2);
    painter.drawPixmap(picture, GetFilterPicture(ink, devicePixelRatio()));
    // This text stands on the left, above the tree, where the user looks.
    room.setRight(picture.x() - FormMargin);
    painter.drawText(room, Qt::AlignLeft | Qt::AlignVCenter,
                     fontMetrics().elidedText(ToQt(LoadStr(Str::FilterIsOn)), Qt::ElideRight, room.width()));
}
