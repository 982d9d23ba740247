#include "bookings/Formelaufloeser.h"

#include "expr/Formeltiefe.h"

namespace {

// In a loop of more formulas than this, each keeps the amount that was computed for it first.
constexpr size_t MaxLoop = 100;

}  // namespace

void Formelaufloeser::Add(int slot) {
    if (slot >= std::ssize(m_formulas)) m_formulas.resize(slot + 1);
    m_formulas[slot] = {Formula::Waiting};
    m_waiting.push_back(slot);
}

void Formelaufloeser::Clear() { m_formulas.clear(), m_waiting.clear(), m_balanceReaders.clear(); }

void Formelaufloeser::ReopenBalanceReaders() {
    for (int slot : std::exchange(m_balanceReaders, {})) {
        if (m_formulas[slot].What != Formula::Known || !m_formulas[slot].ReadsBalances) continue;
        Reopen(slot);
        m_waiting.push_back(slot);
    }
}

void Formelaufloeser::EvaluateWaiting() {
    // Slots are taken from the end, where GiveUp puts those that can't wait.
    std::reverse(m_waiting.begin(), m_waiting.end());
    while (!m_waiting.empty()) {
        const int slot = m_waiting.back();
        m_waiting.pop_back();
        if (m_formulas[slot].What == Formula::Waiting && !Formeltiefe::TryEvaluate([&] { Evaluate(slot); }))
            GiveUp(slot);
    }
}

void Formelaufloeser::Need(int slot) {
    auto& formula = m_formulas[slot];
    if (formula.What == Formula::Known) Formeltiefe::Reach(formula.Depth);
    if (!IsEvaluating()) return;
    if (formula.What == Formula::Waiting) Evaluate(slot);
    auto& reader = m_formulas[m_evaluating.back()];
    if (formula.What != Formula::Known) reader.LeadsTo = std::min(reader.LeadsTo, formula.LeadsTo);
    reader.ReadsBalances |= formula.ReadsBalances;
}

void Formelaufloeser::Evaluate(int slot) {
    const size_t first = m_provisional.size();
    int depth = Formeltiefe::Measure([&] { Compute(slot); });
    if (const int leadsTo = m_formulas[slot].LeadsTo; leadsTo < std::ssize(m_evaluating)) {
        for (size_t i = first; i < m_provisional.size(); ++i) m_formulas[m_provisional[i]].LeadsTo = leadsTo;
        return;
    }
    if (const size_t loop = m_provisional.size() - first; loop > 1 && loop <= MaxLoop)
        depth = Formeltiefe::Measure([&] { Settle(first); });
    for (size_t i = first; i < m_provisional.size(); ++i) SetKnown(m_provisional[i], depth);
    m_provisional.resize(first);
}

CBuchung::Summe Formelaufloeser::Compute(int slot) {
    auto& formula = m_formulas[slot];
    formula.What = Formula::Evaluating;
    formula.LeadsTo = static_cast<int>(m_evaluating.size());
    m_evaluating.push_back(slot);
    const auto amount = m_buch.Compute(slot);
    m_evaluating.pop_back();
    m_buch.Post(slot, amount);
    formula.What = Formula::Provisional;
    m_provisional.push_back(slot);
    return amount;
}

// Gives each formula of a loop the amount that it gets when the evaluation starts with it.
void Formelaufloeser::Settle(size_t first) {
    const std::vector<int> loop(m_provisional.begin() + static_cast<std::ptrdiff_t>(first), m_provisional.end());
    std::vector<CBuchung::Summe> amounts;
    for (int slot : loop) {
        ReopenProvisional(first);
        amounts.push_back(Compute(slot));
    }
    ReopenProvisional(first);
    for (size_t i = 0; i < loop.size(); ++i) m_buch.Post(loop[i], amounts[i]);
    m_provisional.insert(m_provisional.end(), loop.begin(), loop.end());
}

// This formula goes too deep, and so will all that read it. The formulas that were being evaluated for it may fit on
// their own: they get another try, the innermost first, so that a long chain is not walked again for each of its links.
void Formelaufloeser::GiveUp(int slot) {
    ReopenProvisional(0);
    for (int begun : std::exchange(m_evaluating, {})) {
        Reopen(begun);
        m_waiting.push_back(begun);
    }
    m_buch.Post(slot, CBuchung::Unlesbar());
    // Nobody knows whether the formula would have read balances.
    m_formulas[slot].ReadsBalances = true;
    SetKnown(slot, Formeltiefe::Limit + 1);
}

void Formelaufloeser::Reopen(int slot) {
    m_buch.Unpost(slot);
    m_formulas[slot].What = Formula::Waiting;
}

void Formelaufloeser::ReopenProvisional(size_t first) {
    for (; m_provisional.size() > first; m_provisional.pop_back()) Reopen(m_provisional.back());
}

void Formelaufloeser::SetKnown(int slot, int depth) {
    auto& formula = m_formulas[slot];
    formula.What = Formula::Known;
    formula.Depth = depth;
    if (formula.ReadsBalances) m_balanceReaders.push_back(slot);
}
