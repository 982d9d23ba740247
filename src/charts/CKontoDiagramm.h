// The chart of accounts' months: the balance of each month, and their running sum. January 2024 is x = 2024, April
// 2024.25.
#pragma once

#include "bookings/Hauptbuch.h"
#include "charts/CXYDiagramm.h"

class CKontoDiagramm : public CXYDiagramm {
public:
    CKontoDiagramm();

    // Shows the accounts that are marked for the chart, then the selected one, which is of that document. Both may be
    // null. The chart keeps no pointer to anything in the project.
    void Fill(CTreeDocument* document, const CKonto* selected);

private:
    bool BeforePaint(CDC& dc, const CRect& rect) override;
    void DrawGitterVertikal(CDC& dc) override;
    void DrawXAchse(CDC& dc) override;
    CString GetXText(double x) const override;

    void AddKonto(const CKonto& account, const std::vector<Hauptbuch::Summe>& months);
    // Every how many months there is a label, and a tick.
    struct Strides {
        int64_t Label, Tick;
    };
    Strides GetStrides(CDC& dc) const;

    // Months are counted from January of the year 0. Without months the last lies before the first.
    int m_firstMonth = 0, m_lastMonth = -1;
    // Shown in the place of a plot: says why there is none.
    CString m_hint;
};
