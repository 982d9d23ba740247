// What a report is made of: a text or a table.
#pragma once

#include <vector>

#include "platform/CDC.h"

class CBericht;

struct ReportLines {
    struct Band {
        int Line, Width;  // in characters
        bool operator==(const Band&) const = default;
    };
    std::vector<CString> Lines;
    std::vector<Band> Shaded;  // the lines that stand out on the screen, ascending
};

class CBerichteintrag {
public:
    virtual ~CBerichteintrag() = default;

    // Both append to what is written already.
    virtual void WriteRtf(const CBericht& bericht, CString& rtf) const = 0;
    virtual void WriteText(const CBericht& bericht, ReportLines& text) const = 0;

    // Measures itself and puts its pieces on the report's pages, with Place, Advance and EnsureSpace.
    virtual void LayOut(CBericht& bericht, CDC& dc) = 0;
    // Called when the layout of this entry has just begun a new page.
    virtual void OnNewPage(CBericht&) {}
    // Draws one piece, by the number and at the point that it was placed with.
    virtual void Draw(const CBericht& bericht, CDC& dc, int piece, int x, int y) const = 0;
};

// Appends a text as it stands on one line: a tab, a line break or any other control character is a blank.
void AppendOnOneLine(CString& line, std::string_view text);
