// Small services for windows: repainting, fonts, a tint, the scale of the screen.
#pragma once

#include <QFont>

#include "platform/CDC.h"

class QPainter;
class QWidget;

// Repaints the window and its direct children; null does nothing.
void InvalidateWithChildren(QWidget* window);
// The font of the desktop's message boxes.
void SetMessageFont(QWidget& window);
// 516 units span 2028 of the device, in both directions.
void SetVoucherPrintMapping(QPainter& painter);

// "Courier New", or another font of fixed pitch; its lines are 16/11 as high as the letters of the program's font.
QFont CreateCourierFont();
// The font of CreateCourierFont, made once.
const QFont& GetCourierFont();

// Almost white, with a trace of the colour.
COLORREF LightTint(COLORREF color);
// The resolution of the primary screen, in the pixels that widgets are measured in. Without a screen the value stays.
void GetAppliedDpi(int& dpi);
