// All pages of a PDF file below each other, fitted to the width, but not enlarged for that: a low pane would show a few
// lines. Ctrl and the wheel zoom, for the files that follow too.
#pragma once

#include <QAbstractScrollArea>
#include <QBuffer>
#include <map>
#include <memory>
#include <string>

namespace Poppler {
class Document;
}

class PdfView : public QAbstractScrollArea {
public:
    explicit PdfView(QWidget* parent = nullptr);
    ~PdfView() override;

    // False, and empty, when the file is damaged or locked.
    bool Load(std::string file);
    void Clear();

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    // What was rendered of a page: the part in sight and some around it, in pixels from the page's corner.
    struct Rendered {
        QRect Part;
        QImage Image;
    };
    // What lies under the point of the viewport stays there.
    void LayOut(QPoint fixed = {});
    QPoint GetOffset() const;
    Rendered Render(int page, const QRect& inSight) const;

    // The document reads from these as it goes. Handed the bytes themselves, it would copy them all.
    std::string m_file;
    QBuffer m_reader;
    std::unique_ptr<Poppler::Document> m_document;
    std::vector<QSizeF> m_sizes;  // in points
    std::vector<QRect> m_places;
    QSize m_extent;
    double m_zoom = 1;
    std::map<int, Rendered> m_rendered;  // the pages in sight
};
