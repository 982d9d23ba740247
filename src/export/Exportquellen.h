// What an export definition asks the folder or group that it lies in. The answers stand in Exportquellen.cpp.
#pragma once

#include <array>

#include "export/CExport_Feld.h"

class Exporttabelle;

// The columns that a new definition starts with.
struct CExport_AddExportfield : CToTop {
    std::vector<std::unique_ptr<CTreeEntry>> Felder;
    CExport_Feld& Add(const CString& name);
};

// What Extra1 to Extra3 mean here; empty: nothing.
struct CGetExportExtraoption : CToTop {
    std::array<CString, 3> Captions;
};

// The rows, in the order of the tree. Where one could not be made, the answer throws.
struct CDoExport : CToTop {
    Exporttabelle& Output;
    bool Extra1 = false;
    // Bookings without a row, because their amount can't be read, or because an account is missing.
    int Unlesbar = 0, OhneKonto = 0;
};
