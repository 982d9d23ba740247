// A series of points, and how a chart draws it.
#pragma once

#include <vector>

#include "platform/CDC.h"

struct CPunkt {
    double x = 0, y = 0;
    bool operator==(const CPunkt&) const = default;
};

struct CPunkttabelle {
    void AddPunkt(double x, double y) { Punkte.push_back({x, y}); }
    void Reset() { Punkte.clear(); }
    int GetCount() const { return static_cast<int>(Punkte.size()); }
    // 0 in a series without points; in any other, an index without a point throws.
    double GetXAt(int index) const;
    // The point's y less the Versatz.
    double GetYAt(int index) const;
    // The mean of GetYAt over the window that ends at the index. The first point counts only for itself.
    double GleitenderMittelwert(int index, int window) const;

    std::vector<CPunkt> Punkte;
    CString Beschriftung;
    COLORREF Farbe = 0;
    double Versatz = 0;
    int Linienbreite = 2;
    // Draws lines through the points, else dots; fills the area down to 0.
    bool Verbinden = true, Fuellen = false;
    // For a chart with EigeneAchsen: this series has no axis; the values that the chart's 0 and 1 stand for.
    bool OhneAchse = false;
    double Minimum = 0, Maximum = 100;
};

// The colour of a chart's series by its place, from 0. From the tenth on it is black.
COLORREF GetChartColor(int index);
