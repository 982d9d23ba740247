#include "controls/WindowHelpers.h"

TEST(WindowHelpers, TintFontAndMapping) {
    EXPECT_EQ(LightTint(RGB(20, 0, 255)), RGB(255, 237, 255));
    EXPECT_EQ(LightTint(RGB(1, 2, 18)), RGB(238, 239, 255));

    const QFontMetricsF metrics(GetCourierFont());
    EXPECT_EQ(metrics.horizontalAdvance(u'i'), metrics.horizontalAdvance(u'W'));
    EXPECT_NEAR(metrics.height(), QFontInfo(QApplication::font()).pixelSize() * 16 / 11, 1.5);

    QImage page(100, 50, QImage::Format_RGB32);
    QPainter painter(&page);
    SetVoucherPrintMapping(painter);
    EXPECT_EQ(painter.combinedTransform().map(QPoint(516, 258)), QPoint(2028, 1014));
}
