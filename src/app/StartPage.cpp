#include "app/StartPage.h"

#include <QIcon>
#include <QPainter>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/strings/frame.h"
#include "util/Strings.h"
#include "util/Version.h"

void StartPage::paintEvent(QPaintEvent*) {
    constexpr int margin = 10, picture = 128, gap = 11;
    QPainter painter(this);
    painter.fillRect(rect(), GetColors().Border);
    QIcon(QStringLiteral(":/resources/pictures/logo.svg")).paint(&painter, margin, margin, picture, picture);

    QFont font = painter.font();
    font.setPixelSize(16);
    font.setWeight(QFont::ExtraBold);
    painter.setFont(font);
    painter.setPen(palette().color(QPalette::WindowText));
    const QString text = ToQt(FormatStr(LoadStr(Str::ProgramVersion), GetProgramVersion() + " " + GetBuildDate()));
    painter.drawText(rect().adjusted(margin + picture + gap, margin, 0, 0), Qt::AlignLeft | Qt::AlignTop, text);
}
