// The text lines of a report, in a font of fixed pitch.
#include <QFontInfo>
#include <QPlainTextEdit>
#include <QScrollBar>

#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "output/CBericht_Vorschau.h"
#include "resources/dialogs/Bericht_Vorschau.h"
#include "util/LargePages.h"
#include "util/Options.h"

namespace {

namespace Id = Dlg::Bericht_Vorschau;

// In pixels.
constexpr int SmallestFont = 8, LargestFont = 72, FontStep = 2;

class CBericht_Vorschau_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override { GetBox().setLineWrapMode(QPlainTextEdit::NoWrap); }
    CString GetTitle() const override { return GetEntry()->GetCaption(); }

    void UpdateControls() override {
        ApplyFont();
        // Lines of an earlier state must not pass for the present ones.
        if (GetEntry() && !Try([this] { ShowLines(); })) GetBox().clear();
    }

    void OnButton(int id) override {
        if (id == Id::Copy) return GetVorschau().CopyBericht();
        const int size = GetBox().font().pixelSize() + (id == Id::Larger ? FontStep : -FontStep);
        g_Options.Schriftgrose_Berichtvorschau = std::clamp(size, SmallestFont, LargestFont);
        ApplyFont();
    }

private:
    CBericht_Vorschau& GetVorschau() const { return *GetEntry()->As<CBericht_Vorschau>(); }
    QPlainTextEdit& GetBox() const { return *GetSheet().Get<QPlainTextEdit>(Id::Lines); }

    void ApplyFont() {
        const int wanted = std::abs(g_Options.Schriftgrose_Berichtvorschau);
        QFont fixed(QStringLiteral("Liberation Mono"));
        fixed.setStyleHint(QFont::Monospace);
        fixed.setPixelSize(std::clamp(wanted ? wanted : QFontInfo(font()).pixelSize(), SmallestFont, LargestFont));
        if (GetBox().font().pixelSize() != fixed.pixelSize()) GetBox().setFont(fixed);
    }

    // The reader keeps the place when the figures change.
    void ShowLines() {
        const auto bericht = GetVorschau().GetBericht();
        if (bericht == m_shown.lock()) return;
        auto& box = GetBox();
        const int x = box.horizontalScrollBar()->value(), y = box.verticalScrollBar()->value();
        // Past the sheet, which would copy and compare megabytes to notice typing that can't happen here.
        const QSignalBlocker filling(box);
        const QString lines = ToQt(JoinReportLines(*bericht, "\n"));
        PrepareHeap(size_t{8} * lines.size());
        box.setPlainText(lines);
        box.horizontalScrollBar()->setValue(x);
        box.verticalScrollBar()->setValue(y);
        m_shown = bericht;
    }

    std::weak_ptr<CBericht> m_shown;
};

const RegisterForm<CBericht_Vorschau_Dialog> g_form(CBericht_Vorschau::Type, Id::Dialog);

}  // namespace
