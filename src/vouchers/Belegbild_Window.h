// One page of a picture file, ready to be drawn at any size.
#pragma once

#include <QImage>
#include <QTransform>

#include "platform/CString.h"

class QPainter;

class Belegbild {
public:
    Belegbild() = default;
    // The file's content tells its format. The pixels count as they are stored, whatever turn a camera has noted.
    Belegbild(const CString& path, int page);

    bool IsValid() const { return !m_source.isNull(); }
    int GetPageCount() const { return m_pages; }
    // The size in the unit of markings, zoom and offsets: the pixels of the file, unless it has very many.
    QSize GetSize() const { return m_size; }

    // Turns or mirrors the picture, never the file.
    void Transform(const QTransform& how);
    // Leads from a place in the file, in the unit of GetSize, to where it is shown.
    const QTransform& GetTurn() const { return m_turn; }
    // Only the part in sight costs time. While the picture moves, the reduction that is at hand has to do.
    void Draw(QPainter& painter, const QRectF& place, const QRect& sight, bool moving);

private:
    QImage m_source;
    QImage m_unscharf;  // a smooth reduction of the source, in which small print stays readable
    QSize m_size;
    QTransform m_turn;
    int m_pages = 0;
};
