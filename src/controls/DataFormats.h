// The formats of a copy, a paste or a drag on their way to and from other programs.
#pragma once

#include <QMimeData>
#include <memory>

#include "platform/DataObject.h"

std::unique_ptr<QMimeData> ToMimeData(const COleDataObject& data);
COleDataObject FromMimeData(const QMimeData& data);
// Whether the data are an entry, of this project or another. The text that goes with it is for other programs.
bool HoldsEntry(const QMimeData& data);

// The desktop's clipboard serves the program while this object lives.
class SystemClipboard : public Clipboard {
public:
    SystemClipboard() { Install(this); }
    ~SystemClipboard() override { Install(nullptr); }
    void Set(COleDataSource data) override;
    COleDataObject Get() const override;
};
