#include "app/HelpWindow.h"

#include <QScreen>
#include <QTextBlock>
#include <QTextTable>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/strings/help.h"

namespace {

constexpr int TextWidth = 760, Margin = 2 * FormMargin, ScrollBarRoom = 24;

// A quiet line below each row. The table's own grid would glare in the dark look.
void RuleRows(QTextTable& table) {
    for (int row = 0; row < table.rows(); ++row) {
        for (int column = 0; column < table.columns(); ++column) {
            QTextTableCell cell = table.cellAt(row, column);
            QTextTableCellFormat format = cell.format().toTableCellFormat();
            format.setBottomBorder(1);
            format.setBottomBorderStyle(QTextFrameFormat::BorderStyle_Solid);
            format.setBottomBorderBrush(QColor(128, 128, 128, 96));
            cell.setFormat(format);
        }
    }
}

// The text is read at length: it gets more air than a plain document has.
void Loosen(QTextDocument& document) {
    QTextCursor cursor(&document);
    cursor.beginEditBlock();
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat format = block.blockFormat();
        if (format.hasProperty(QTextFormat::BlockCodeLanguage)) {
            // Shows in both looks.
            format.setBackground(QColor(128, 128, 128, 32));
        } else {
            format.setLineHeight(3, QTextBlockFormat::LineDistanceHeight);
            const int gap = block.textList() ? FormSpacing : FormMargin;
            format.setTopMargin(format.headingLevel() && block != document.begin() ? Margin : gap);
            format.setBottomMargin(gap);
        }
        cursor.setPosition(block.position());
        cursor.setBlockFormat(format);
    }
    for (QTextFrame* frame : document.rootFrame()->childFrames()) {
        auto table = qobject_cast<QTextTable*>(frame);
        if (!table) continue;
        QTextTableFormat format = table->format();
        format.setBorderCollapse(true);
        format.setCellSpacing(0);
        format.setCellPadding(FormSpacing);
        format.setTopMargin(FormSpacing);
        format.setBorder(0);
        table->setFormat(format);
        RuleRows(*table);
    }
    cursor.endEditBlock();
}

}  // namespace

HelpWindow::HelpWindow(QWidget* owner) : QTextBrowser(owner) {
    setWindowFlag(Qt::Window);
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(ToQt(LoadStr(Str::HelpTitle)));
    setFrameShape(NoFrame);
    setOpenLinks(false);
    setSource(QUrl(QStringLiteral("qrc:/help/README.md")), QTextDocument::MarkdownResource);
    document()->setDocumentMargin(Margin);
    Loosen(*document());
    resize(QSize(TextWidth + 2 * Margin + ScrollBarRoom, 800).boundedTo(screen()->availableSize() * 0.85));
    move(screen()->availableGeometry().center() - rect().center());
}

// No picture is wider than the text.
QVariant HelpWindow::loadResource(int type, const QUrl& name) {
    const QVariant data = QTextBrowser::loadResource(type, name);
    if (type != QTextDocument::ImageResource) return data;
    QImage picture = QImage::fromData(data.toByteArray());
    if (picture.width() <= TextWidth) return data;
    picture = picture.scaledToWidth(qRound(TextWidth * devicePixelRatioF()), Qt::SmoothTransformation);
    picture.setDevicePixelRatio(devicePixelRatioF());
    return picture;
}

void HelpWindow::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Cancel))
        close();
    else
        QTextBrowser::keyPressEvent(event);
}
