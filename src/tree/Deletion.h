// Asked before an entry is deleted. One that nobody has filled in goes without a question.
#pragma once

#include "tree/Spider.h"

struct CttUnausgefullt : CToTop {
    const CTreeEntry* Entry = nullptr;  // those above it are asked too
    bool Unausgefullt = false;
};
