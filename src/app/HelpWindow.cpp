#include "app/HelpWindow.h"

#include <QAbstractTextDocumentLayout>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QScreen>
#include <QScrollBar>
#include <QTextBlock>
#include <QTextTable>

#include "controls/Look.h"
#include "controls/QtText.h"
#include "resources/strings/help.h"

namespace {

constexpr int TextWidth = 760, MinTextWidth = 300, Margin = 2 * FormMargin, ScrollBarRoom = 24;
constexpr int HeadingBlock = Qt::UserRole;

// Neither lines nor pictures are wider than what reads well, or than the window.
class GuideText : public QTextBrowser {
public:
    GuideText() { setLineWrapMode(FixedPixelWidth); }

protected:
    void resizeEvent(QResizeEvent* event) override {
        const int width = qMin(viewport()->width(), TextWidth + 2 * Margin);
        if (width != lineWrapColumnOrWidth()) {
            FitPictures(width - 2 * Margin);
            setLineWrapColumnOrWidth(width);
        }
        QTextBrowser::resizeEvent(event);
    }

private:
    void FitPictures(int width) {
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next())
            for (auto part = block.begin(); !part.atEnd(); ++part) {
                const QTextImageFormat format = part.fragment().charFormat().toImageFormat();
                if (!format.isValid()) continue;
                const QUrl name(format.name());
                QImage picture = QImage::fromData(loadResource(QTextDocument::ImageResource, name).toByteArray());
                if (picture.width() > width) {
                    picture = picture.scaledToWidth(qRound(width * devicePixelRatioF()), Qt::SmoothTransformation);
                    picture.setDevicePixelRatio(devicePixelRatioF());
                }
                document()->addResource(QTextDocument::ImageResource, document()->baseUrl().resolved(name), picture);
                document()->markContentsDirty(block.position(), block.length());
            }
    }
};

int GetTop(const QTextBlock& block) {
    return qRound(block.document()->documentLayout()->blockBoundingRect(block).top());
}

// As links name a heading: "The year's end" is "#the-years-end".
QString ToAnchor(QString heading) {
    heading.removeIf([](QChar c) { return !c.isLetterOrNumber() && c != u' ' && c != u'-'; });
    return heading.toLower().replace(u' ', u'-');
}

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
            // This grey shows in both looks.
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

HelpWindow::HelpWindow(QWidget* owner)
    : QWidget(owner, Qt::Window), m_headings(new QListWidget), m_text(new GuideText) {
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(ToQt(LoadStr(Str::HelpTitle)));
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    m_text->setFrameShape(QFrame::NoFrame);
    m_text->setOpenLinks(false);
    // The Tab key leads to the headings, not through the links: that would scroll away the text that is being read.
    m_text->setTextInteractionFlags(Qt::TextSelectableByMouse | Qt::LinksAccessibleByMouse);
    m_text->setSource(QUrl(QStringLiteral("qrc:/help/docs/guide.md")), QTextDocument::MarkdownResource);
    m_text->document()->setDocumentMargin(Margin);
    Loosen(*m_text->document());
    m_headings->setFrameShape(QFrame::NoFrame);
    ListHeadings();

    auto layout = new QHBoxLayout(this);
    layout->setContentsMargins(FormMargin, FormMargin, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_headings);
    layout->addWidget(m_text, 1);
    m_text->setFocus();
    const QSize size(m_headings->width() + TextWidth + 2 * Margin + ScrollBarRoom, 800);
    const QRect screenArea = screen()->availableGeometry();
    resize(size.boundedTo(screenArea.size() * 0.9));
    move(screenArea.center() - rect().center());

    connect(m_headings, &QListWidget::currentItemChanged, this, &HelpWindow::GoTo);
    connect(m_headings, &QListWidget::itemClicked, this, &HelpWindow::GoTo);
    connect(m_text, &QTextBrowser::anchorClicked, this, &HelpWindow::OnLink);
    connect(m_text->verticalScrollBar(), &QScrollBar::valueChanged, this, &HelpWindow::FollowText);
}

void HelpWindow::ListHeadings() {
    for (QTextBlock block = m_text->document()->begin(); block.isValid(); block = block.next()) {
        const int level = block.blockFormat().headingLevel();
        if (!level) continue;
        auto item = new QListWidgetItem(QString(level > 2 ? 4 : 0, u' ') + block.text(), m_headings);
        item->setData(HeadingBlock, block.blockNumber());
        if (level > 2) continue;
        QFont bold = m_headings->font();
        bold.setBold(true);
        item->setFont(bold);
    }
    m_headings->setCurrentRow(0);
    m_headings->setFixedWidth(m_headings->sizeHintForColumn(0) + Margin + ScrollBarRoom);
}

void HelpWindow::GoTo(const QListWidgetItem* heading) {
    if (!heading || m_going) return;
    // Near the end, the text stops before the heading is at the top. The heading must stay selected all the same.
    m_going = true;
    const auto block = m_text->document()->findBlockByNumber(heading->data(HeadingBlock).toInt());
    m_text->verticalScrollBar()->setValue(block.blockNumber() ? GetTop(block) - FormMargin : 0);
    m_going = false;
}

void HelpWindow::OnLink(const QUrl& link) {
    // A link into the guide arrives with the guide's own address in front.
    if (link.adjusted(QUrl::RemoveFragment) != m_text->source()) return LinkClicked(link);
    for (int row = 0; row < m_headings->count(); ++row)
        if (ToAnchor(m_headings->item(row)->text().trimmed()) == link.fragment()) m_headings->setCurrentRow(row);
}

void HelpWindow::FollowText() {
    if (m_going) return;
    m_going = true;
    const int top = m_text->verticalScrollBar()->value() + Margin + FormMargin;
    int row = 0;
    while (row + 1 < m_headings->count() &&
           GetTop(m_text->document()->findBlockByNumber(m_headings->item(row + 1)->data(HeadingBlock).toInt())) <= top)
        ++row;
    m_headings->setCurrentRow(row);
    m_going = false;
}

void HelpWindow::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // Hides the headings where they would leave almost no width for the text.
    m_headings->setVisible(width() >= m_headings->width() + MinTextWidth);
}

void HelpWindow::keyPressEvent(QKeyEvent* event) {
    if (event->matches(QKeySequence::Cancel))
        close();
    else
        QWidget::keyPressEvent(event);
}
