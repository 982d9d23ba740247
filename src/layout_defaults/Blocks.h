// Byte blocks of the settings, made and read through an archive.
#pragma once

#include <vector>

#include "layout_defaults/ShippedLayout.h"
#include "platform/CArchive.h"

template <class Write>
std::vector<uint8_t> MakeBlock(const Write& write) {
    CArchive ar;
    write(ar);
    return {ar.GetBytes().begin(), ar.GetBytes().end()};
}

inline std::string_view AsArchiveBytes(const std::vector<uint8_t>& block) {
    return {reinterpret_cast<const char*>(block.data()), block.size()};
}

inline CArchive& operator<<(CArchive& ar, const LayoutRect& rect) {
    return ar << rect.Left << rect.Top << rect.Right << rect.Bottom;
}

inline std::vector<uint8_t> MakeRectBlock(const LayoutRect& rect) {
    return MakeBlock([&](CArchive& ar) { ar << rect; });
}
