// Every picture of the resources, by a name to tell it by.
#pragma once

#include <map>

#include "controls/Icons.h"
#include "platform/ResourceNames.h"
#include "platform/Resources.h"

inline std::map<CString, QIcon> LoadAllPictures() {
    std::map<CString, QIcon> pictures;
    for (CString& line : ReadResourceLines("pictures.txt")) {
        const CString what = TakeWord(line), word = TakeWord(line);
        if (what == "kind") pictures[word] = GetEntryIcon(word);
        if (what == "of") pictures[word] = GetIcon(GetResourceNumber(word.substr(0, word.find(','))));
    }
    for (const auto& [name, number] : GetResourceNames()) {
        if (!name.starts_with("Img::")) continue;
        const size_t state = name.find("::", 5);
        pictures[name] = state == name.npos ? GetIcon(number) : GetEntryIcon(name.substr(5, state - 5), number);
    }
    return pictures;
}
