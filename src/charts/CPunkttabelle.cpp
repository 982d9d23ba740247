#include "charts/CPunkttabelle.h"

double CPunkttabelle::GetXAt(int index) const { return Punkte.empty() ? 0 : Punkte.at(index).x; }

double CPunkttabelle::GetYAt(int index) const { return Punkte.empty() ? 0 : Punkte.at(index).y - Versatz; }

double CPunkttabelle::GleitenderMittelwert(int index, int window) const {
    const int count = std::max(std::min(index, window), 1);
    double sum = 0;
    for (int back = 0; back < count; ++back) sum += GetYAt(index - back);
    return sum / count;
}

COLORREF GetChartColor(int index) {
    static constexpr COLORREF colors[] = {RGB(0, 0, 255),     RGB(0, 255, 0),    RGB(255, 255, 0),
                                          RGB(255, 0, 0),     RGB(255, 0, 255),  RGB(255, 127, 127),
                                          RGB(127, 127, 255), RGB(127, 255, 42), RGB(85, 170, 255)};
    return index >= 0 && index < std::ssize(colors) ? colors[index] : RGB(0, 0, 0);
}
