// The text lines of a report, in a font of fixed pitch.
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTextBlock>
#include <QTimer>
#include <ranges>

#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "output/CBericht.h"
#include "output/CBericht_Vorschau.h"
#include "resources/dialogs/Bericht_Vorschau.h"
#include "util/Options.h"
#include "util/Strings.h"

namespace {

namespace Id = Dlg::Bericht_Vorschau;

// The height of a line, in pixels.
constexpr int SmallestFont = 10, LargestFont = 80, FontStep = 2;
// The text box takes a second for the lines of a large journal, so it gets them in portions while the user already
// reads.
constexpr int LinesAtOnce = 2000;
constexpr int Margin = 8;
// Letters are narrowed down to this percentage, if whole lines fit by that.
constexpr int Narrowest = 85, NarrowStep = 5;
// Translucent, to suit both looks.
constexpr QColor Shade(128, 128, 128, 44);

class CBericht_Vorschau_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        auto& box = GetBox();
        box.setLineWrapMode(QPlainTextEdit::NoWrap);
        box.setUndoRedoEnabled(false);
        box.document()->setDocumentMargin(Margin);
        box.viewport()->installEventFilter(this);
        QObject::connect(&m_filler, &QTimer::timeout, [this] { FillOn(LinesAtOnce); });
        // "Select all" and "Copy" must not give half a report. The selection grows with the text.
        QObject::connect(&box, &QPlainTextEdit::selectionChanged, &m_filler, [this, &box] {
            if (m_filler.isActive() && box.textCursor().selectionEnd() + 1 == box.document()->characterCount())
                FillOn(static_cast<int>(m_text.Lines.size()));
        });
    }
    CString GetTitle() const override { return GetEntry()->GetCaption(); }

    void UpdateControls() override {
        // The report looks like paper, not like a locked field.
        GetBox().viewport()->setBackgroundRole(QPalette::Base);
        ApplyFont();
        // Lines of an earlier state must not pass for the present ones.
        if (GetEntry() && !Try([this] { ShowLines(); })) Clear();
    }

    void OnButton(int id) override {
        if (id == Id::Copy) return GetVorschau().CopyBericht();
        const int size = GetLineHeight() + (id == Id::Larger ? FontStep : -FontStep);
        g_Options.Schriftgrose_Berichtvorschau = std::clamp(size, SmallestFont, LargestFont);
        ApplyFont();
    }

    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::Resize) ApplyFont();
        return CTreeFormView::eventFilter(receiver, event);
    }

private:
    CBericht_Vorschau& GetVorschau() const { return *GetEntry()->As<CBericht_Vorschau>(); }
    QPlainTextEdit& GetBox() const { return *GetSheet().Get<QPlainTextEdit>(Id::Lines); }

    static QFont GetFont(int pixels, int stretch = 100) {
        QFont fixed(QStringLiteral("Liberation Mono"));
        fixed.setStyleHint(QFont::Monospace);
        fixed.setPixelSize(pixels);
        fixed.setStretch(stretch);
        return fixed;
    }

    // The option is the height of a line. A negative one gives the height of the letters, and 0 stands for the form's
    // font.
    int GetLineHeight() const {
        const int option = std::clamp(g_Options.Schriftgrose_Berichtvorschau, -LargestFont, LargestFont);
        const int height =
            option > 0 ? option : QFontMetrics(GetFont(option ? -option : fontInfo().pixelSize())).height();
        return std::clamp(height, SmallestFont, LargestFont);
    }

    void ApplyFont() {
        const int height = GetLineHeight();
        int pixels = height;
        while (pixels > 1 && QFontMetrics(GetFont(pixels)).height() > height) --pixels;
        const int room = GetBox().viewport()->width() - 2 * Margin;
        const auto fits = [&](int stretch) {
            return QFontMetricsF(GetFont(pixels, stretch)).horizontalAdvance(u'0') * m_longest <= room;
        };
        int stretch = 100;
        while (stretch > Narrowest && !fits(stretch)) stretch -= NarrowStep;
        const QFont font = GetFont(pixels, fits(stretch) ? stretch : 100);
        if (GetBox().font() != font) GetBox().setFont(font);
    }

    void Clear() {
        m_filler.stop();
        m_shown.reset(), m_text = {}, m_filled = 0;
        const QSignalBlocker filling(GetBox());
        GetBox().clear();
    }

    // Keeps the scroll position when the figures change.
    void ShowLines() {
        const auto bericht = GetVorschau().GetBericht();
        if (bericht == m_shown.lock()) return;
        auto& box = GetBox();
        const int x = box.horizontalScrollBar()->value(), y = box.verticalScrollBar()->value();
        Clear();
        m_text = bericht->WriteTextLines();
        m_longest = 0;
        for (const CString& line : m_text.Lines) m_longest = std::max(m_longest, line.GetLength());
        for (auto& band : m_text.Shaded) m_longest = std::max(m_longest, band.Width);
        Append(y + LinesAtOnce);
        box.moveCursor(QTextCursor::Start);
        box.horizontalScrollBar()->setValue(x);
        box.verticalScrollBar()->setValue(y);
        m_shown = bericht;
        ApplyFont();
    }

    // A user who has scrolled to the end wants to see the sums.
    void FillOn(int count) {
        QScrollBar& bar = *GetBox().verticalScrollBar();
        const bool atEnd = bar.value() == bar.maximum();
        Append(count);
        if (atEnd) bar.setValue(bar.maximum());
    }

    void Append(int count) {
        const int first = m_filled, all = static_cast<int>(m_text.Lines.size());
        const int last = std::min(first + count, all);
        const auto isHere = [&](const ReportLines::Band& band) { return band.Line >= first && band.Line < last; };
        // A band ends with its table, so its line has to reach there.
        for (auto& band : m_text.Shaded | std::views::filter(isHere))
            m_text.Lines[band.Line] = PadRight(m_text.Lines[band.Line], band.Width);
        CString lines;
        for (; m_filled < last; ++m_filled) lines.append(m_text.Lines[m_filled]) += '\n';

        // Keeps the signals from the sheet, which would copy and compare megabytes to notice typing that can't happen
        // here.
        const QSignalBlocker filling(GetBox());
        QTextDocument* document = GetBox().document();
        QTextCursor end(document);
        end.movePosition(QTextCursor::End);
        end.insertText(ToQt(lines));
        QTextCharFormat shaded;
        shaded.setBackground(Shade);
        shaded.setFontWeight(QFont::Bold);
        for (auto& band : m_text.Shaded | std::views::filter(isHere)) {
            QTextCursor line(document->findBlockByNumber(band.Line));
            line.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
            line.setCharFormat(shaded);
        }

        if (m_filled < all) return m_filler.start();
        m_filler.stop();
        m_text = {};
    }

    std::weak_ptr<CBericht> m_shown;
    ReportLines m_text;  // the report's lines, until the box has them all
    int m_filled = 0, m_longest = 0;
    QTimer m_filler;
};

const RegisterForm<CBericht_Vorschau_Dialog> g_form(CBericht_Vorschau::Type, Id::Dialog);

}  // namespace
