// The voucher files of a folder, as they were when it was read.
#pragma once

#include <vector>

#include "platform/COleDateTime.h"
#include "platform/CString.h"

struct Belegliste {
    Belegliste() = default;
    // The files with an extension that the options name, but no previews. None where the folder is missing.
    explicit Belegliste(const CString& folder);

    CString Folder;
    std::vector<CString> Names;  // in their order
    std::vector<COleDateTime> Changed;
};
