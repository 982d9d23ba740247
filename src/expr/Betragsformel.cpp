#include "expr/Betragsformel.h"

std::optional<double> BerechneFormel(const CString&, Formelkontext&) { return {}; }
