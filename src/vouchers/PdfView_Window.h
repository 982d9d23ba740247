// All pages of a PDF file below each other, fitted to the width, but not enlarged for that: a low pane would show a few
// lines. Ctrl and the wheel zoom, for the files that follow too.
#pragma once

#include <QAbstractScrollArea>
#include <functional>
#include <string>

class PdfView : public QAbstractScrollArea {
public:
    // False when the file is damaged or locked: the view is empty then.
    virtual bool Load(std::string file) = 0;
    virtual void Clear() = 0;

    std::function<QColor()> GetBackground;
};
