// How the program looks: calm and flat, with one accent colour, light or dark.
#pragma once

#include <QColor>
#include <QFont>

class QWidget;

enum class Look { Light, Dark };
// Style, colours and icons of the whole program.
void ApplyLook(Look look);

struct LookColors {
    QColor Accent, Border;
    // Text, and what is disabled.
    QColor Ink, FadedInk;
    // Windows and headers; buttons under the pointer; buttons held down; what is selected.
    QColor Window, Hover, Pressed, Selected;
    // Rows of the lists: two shades in turn, and the row whose first column reads "-".
    QColor Row, OtherRow, LightGreen;
    // Behind a note that the user should see.
    QColor Note;
};
const LookColors& GetColors();

// Around a form, and between its rows and columns.
constexpr int FormMargin = 12, FormSpacing = 6;

// Gives an edit, a label or a frame its own background.
void SetBkColor(QWidget& widget, const QColor& color);

// The program's font for lines of so many pixels, 0 for the desktop's size; with letters of one width where columns
// must stand below each other.
QFont GetFont(int lineHeight = 0, bool fixed = false);
