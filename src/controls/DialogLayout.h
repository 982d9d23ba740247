// Lays controls out as the dialogs in resources/dialogs/ place them: in dialog units, which follow the font.
//
// Controls side by side form a band. Hidden bands take no room, wide controls reach to the right edge, and what is left
// of the height goes to the band with a tall one. When a label needs more than its column, all columns grow.
#pragma once

#include <QLayout>
#include <memory>
#include <vector>

class DialogLayout : public QLayout {
public:
    explicit DialogLayout(QWidget* parent);
    ~DialogLayout() override;

    struct Place {
        QRect Rect;  // in dialog units
        bool Wide = false, Tall = false;
    };
    void Add(QWidget* widget, const Place& place);
    // The lowest place taken so far, in dialog units.
    int GetBottom() const;

    void addItem(QLayoutItem* item) override;
    int count() const override { return static_cast<int>(m_items.size()); }
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    QSize minimumSize() const override;
    QSize sizeHint() const override { return minimumSize(); }
    void setGeometry(const QRect& rect) override;
    void invalidate() override;

private:
    struct Item {
        std::unique_ptr<QLayoutItem> What;
        Place Where;
    };
    struct Band {
        int Top, Bottom;  // of what is shown, in dialog units
        int Gap;          // to the band above
        bool Tall = false;
        std::vector<const Item*> Items;
    };
    void Measure() const;
    int GetHeight(const Band& band) const;

    std::vector<Item> m_items;
    mutable std::vector<Band> m_bands;
    mutable double m_across = 0, m_down = 0;  // pixels of a dialog unit
    mutable int m_left = 0;
    mutable bool m_measured = false;
};
