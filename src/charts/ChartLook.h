// The colours in which a chart is painted, in the light look and in the dark one.
#pragma once

#include "platform/CDC.h"

struct ChartLook {
    bool Dark = false;
    // Texts and axes; hints; the grid between the labelled lines, and the rim of the legend.
    COLORREF Ink = RGB(0, 0, 0), FadedInk = RGB(128, 128, 128), Faint = RGB(200, 200, 200);
    // Behind the legend and the read-out.
    COLORREF Backing = RGB(255, 255, 255);

    // A series' colour as it is painted: those that could hardly be seen get another shade of their hue.
    COLORREF GetShade(COLORREF color) const {
        switch (color) {
            case RGB(0, 0, 0):
                return Ink;
            case RGB(0, 0, 255):
                return Dark ? RGB(64, 96, 255) : color;
            case RGB(0, 255, 0):
                return Dark ? color : RGB(0, 116, 0);
            case RGB(255, 255, 0):
                return Dark ? color : RGB(160, 144, 0);
            case RGB(127, 255, 42):
                return Dark ? color : RGB(66, 165, 0);
            default:
                return color;
        }
    }
};
