#include "controls/DialogLayout.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QWidget>
#include <algorithm>

namespace {

// The least size, in pixels, of a control that grows with the form.
constexpr int LeastWidth = 120, LeastHeight = 72;
// No field of one line grows wider: nobody can take in a text across a whole screen.
constexpr int LongestLine = 700;
// In the resources, controls in one line are 12 or 13 units high. All count as 13.
constexpr int LineHeight = 13;

int HeightOf(const QRect& rect) {
    return rect.height() >= LineHeight - 3 ? std::max(rect.height(), LineHeight) : rect.height();
}
// A control whose place may reach beyond the edge of the form, since its text ends before.
bool IsMereText(const QWidget& widget) {
    return qobject_cast<const QLabel*>(&widget) || qobject_cast<const QCheckBox*>(&widget) ||
           qobject_cast<const QRadioButton*>(&widget);
}
bool IsField(const QWidget& widget) {
    return qobject_cast<const QLineEdit*>(&widget) || qobject_cast<const QComboBox*>(&widget) ||
           qobject_cast<const QPlainTextEdit*>(&widget);
}
int EndOf(const QRect& rect) { return rect.y() + HeightOf(rect); }

}  // namespace

DialogLayout::DialogLayout(QWidget* parent) : QLayout(parent) {}
DialogLayout::~DialogLayout() = default;

void DialogLayout::Add(QWidget* widget, const Place& place) {
    addChildWidget(widget);
    m_items.push_back({std::make_unique<QWidgetItemV2>(widget), place});
    invalidate();
}

void DialogLayout::addItem(QLayoutItem* item) { m_items.push_back({std::unique_ptr<QLayoutItem>(item), {}}); }

int DialogLayout::GetBottom() const {
    int bottom = 0;
    for (auto& item : m_items) bottom = std::max(bottom, EndOf(item.Where.Rect));
    return bottom;
}

QLayoutItem* DialogLayout::itemAt(int index) const {
    return index >= 0 && index < count() ? m_items[index].What.get() : nullptr;
}

QLayoutItem* DialogLayout::takeAt(int index) {
    if (!itemAt(index)) return nullptr;
    QLayoutItem* item = m_items[index].What.release();
    m_items.erase(m_items.begin() + index);
    invalidate();
    return item;
}

void DialogLayout::invalidate() {
    m_measured = false;
    QLayout::invalidate();
}

void DialogLayout::Measure() const {
    if (m_measured) return;
    m_measured = true;
    m_bands.clear();
    m_down = parentWidget()->fontMetrics().height() / 7.5;
    m_across = m_down;

    std::vector<const Item*> items;
    for (auto& item : m_items) items.push_back(&item);
    std::stable_sort(items.begin(), items.end(), [](auto a, auto b) { return a->Where.Rect.y() < b->Where.Rect.y(); });
    m_left = INT_MAX;
    int above = items.empty() ? 0 : items[0]->Where.Rect.y();  // the end of the bands so far, hidden ones too
    for (size_t i = 0; i < items.size();) {
        Band band{INT_MAX, 0, std::max(0, items[i]->Where.Rect.y() - above), false, {}};
        above = EndOf(items[i]->Where.Rect);
        do {
            const QRect& rect = items[i]->Where.Rect;
            above = std::max(above, EndOf(rect));
            m_left = std::min(m_left, rect.x());
            if (items[i]->What->isEmpty()) continue;
            band.Items.push_back(items[i]);
            band.Top = std::min(band.Top, rect.y());
            band.Bottom = std::max(band.Bottom, EndOf(rect));
            band.Tall |= items[i]->Where.Tall;
        } while (++i < items.size() && items[i]->Where.Rect.y() < above);
        if (!band.Items.empty()) m_bands.push_back(std::move(band));
    }
    for (auto& band : m_bands)
        for (auto item : band.Items)
            if (!item->Where.Wide && !item->Where.Tall)
                m_across = std::max(m_across, double(item->What->minimumSize().width()) / item->Where.Rect.width());
}

int DialogLayout::GetHeight(const Band& band) const {
    const int height = qRound((band.Bottom - band.Top) * m_down);
    return band.Tall ? std::min(height, std::max(LeastHeight, qRound(m_down * LineHeight))) : height;
}

QSize DialogLayout::minimumSize() const {
    Measure();
    QSize size(0, 0);
    bool first = true;
    for (auto& band : m_bands) {
        int height = GetHeight(band);
        for (auto item : band.Items) {
            const QRect& rect = item->Where.Rect;
            const int left = qRound((rect.x() - m_left) * m_across);
            const int wanted = qRound(rect.width() * m_across), least = item->What->minimumSize().width();
            const int width = item->Where.Wide                    ? std::max(least, std::min(LeastWidth, wanted))
                              : IsMereText(*item->What->widget()) ? std::min(least, wanted)
                                                                  : wanted;
            size.setWidth(std::max(size.width(), left + width));
            if (item->Where.Tall)
                height = std::max(height, qRound((rect.y() - band.Top) * m_down) + item->What->minimumSize().height());
        }
        size.rheight() += height + (first ? 0 : qRound(band.Gap * m_down));
        first = false;
    }
    return size.grownBy(contentsMargins());
}

void DialogLayout::setGeometry(const QRect& all) {
    QLayout::setGeometry(all);
    const int spare = std::max(0, all.height() - minimumSize().height());
    const QRect rect = all.marginsRemoved(contentsMargins());
    // All fields of one line end at the same place.
    const auto isLine = [](const Item& item) {
        return item.Where.Wide && !item.Where.Tall && IsField(*item.What->widget());
    };
    int endOfLines = rect.right();
    for (auto& band : m_bands)
        for (auto item : band.Items)
            if (isLine(*item))
                endOfLines = std::min(
                    endOfLines, rect.left() + LongestLine + qRound((item->Where.Rect.x() - m_left) * m_across) - 1);
    const bool anyTall = std::any_of(m_bands.begin(), m_bands.end(), [](auto& band) { return band.Tall; });
    int top = rect.top();
    bool first = true;
    for (auto& band : m_bands) {
        if (!first) top += qRound(band.Gap * m_down);
        first = false;
        int height = GetHeight(band);
        if (band.Tall) {
            for (auto item : band.Items)
                if (item->Where.Tall)
                    height = std::max(height, qRound((item->Where.Rect.y() - band.Top) * m_down) +
                                                  item->What->minimumSize().height());
            height += anyTall ? spare : 0;
        }
        for (auto item : band.Items) {
            const QRect& place = item->Where.Rect;
            QRect target(rect.left() + qRound((place.x() - m_left) * m_across),
                         top + qRound((place.y() - band.Top) * m_down), qRound(place.width() * m_across),
                         qRound(HeightOf(place) * m_down));
            if (item->Where.Wide) target.setRight(isLine(*item) ? endOfLines : rect.right());
            if (item->Where.Tall) target.setBottom(top + height - 1);
            item->What->setGeometry(target);
        }
        top += height;
    }
}
