#include "controls/WindowHelpers.h"

#include <QApplication>
#include <QPainter>
#include <QScreen>
#include <QWidget>

void InvalidateWithChildren(QWidget* window) {
    if (!window) return;
    window->update();
    for (QWidget* child : window->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) child->update();
}

void SetMessageFont(QWidget& window) { window.setFont(QApplication::font("QMessageBox")); }

void SetVoucherPrintMapping(QPainter& painter) {
    painter.setWindow(0, 0, 516, 516);
    painter.setViewport(0, 0, 2028, 2028);
}

QFont CreateCourierFont() {
    QFont font(QStringLiteral("Courier New"));
    font.setStyleHint(QFont::Monospace);
    font.setFixedPitch(true);
    // Qt takes the size of the letters, and tells the height of a line only then.
    const int line = QFontInfo(QApplication::font()).pixelSize() * 16 / 11;
    font.setPixelSize(line);
    font.setPixelSize(qRound(line * line / QFontMetricsF(font).height()));
    return font;
}

const QFont& GetCourierFont() {
    static const QFont font = CreateCourierFont();
    return font;
}

COLORREF LightTint(COLORREF color) {
    const auto tint = [&](int shift) { return static_cast<uint8_t>(std::min((color >> shift & 0xFF) + 237, 255u)); };
    return RGB(tint(0), tint(8), tint(16));
}

void GetAppliedDpi(int& dpi) {
    if (const QScreen* screen = QGuiApplication::primaryScreen()) dpi = qRound(screen->logicalDotsPerInch());
}
