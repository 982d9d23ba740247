#include "expr/CSprachelement.h"

namespace {

// The state of the parse that runs on this thread.
thread_local int g_openRules = 0, g_level = 0;
thread_local bool g_tooDeep = false;

}  // namespace

void OfferError(CScanner& scanner, Syntaxerror error) { scanner.SetError(1, static_cast<int>(error)); }

Rule::Rule(CScanner& scanner) : m_scanner(scanner), m_start(scanner.SkipSeparators()), m_level(g_level) {
    ++g_openRules;
}

Rule::~Rule() {
    g_level = m_level;
    if (--g_openRules == 0) g_tooDeep = false;
}

bool Rule::Descend() {
    if (++g_level > MaxLevels) g_tooDeep = true;
    return !g_tooDeep;
}

void Rule::Ascend() { --g_level; }

bool Rule::IsTooDeep() { return g_tooDeep; }

bool Rule::Finish(bool matched, Syntaxerror error) const {
    if (matched && !g_tooDeep) return true;
    // A text that goes too deep always gets an error at that place, also from a rule that offers no other.
    if (g_tooDeep) error = Syntaxerror::Missing;
    if (error != Syntaxerror::None) {
        m_scanner.SkipSeparators();
        OfferError(m_scanner, error);
    }
    m_scanner.Pos = m_start;
    return false;
}
