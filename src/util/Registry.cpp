#include "util/Registry.h"

static std::vector<CString>& Slips() {
    static std::vector<CString> slips;
    return slips;
}

void NoteSlip(const CString& what, const std::source_location& where) {
    Slips().push_back(CString(where.file_name()) + ":" + std::to_string(where.line()) + ": " + what);
}

const std::vector<CString>& GetSlips() { return Slips(); }
