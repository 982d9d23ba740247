// Finds the order in which the ledger's formulas are evaluated. Formulas read amounts and balances that other formulas
// add to, and those are evaluated first. A formula that leads back to itself counts as nothing at its second entry.
#pragma once

#include <vector>

#include "bookings/CBuchung.h"

class Formelaufloeser {
public:
    // Where the bookings are kept, each in a slot.
    class Buch {
    public:
        // What the formula gives with all that is posted now. It calls Need for each formula that it reads.
        virtual CBuchung::Summe Compute(int slot) = 0;
        virtual void Post(int slot, const CBuchung::Summe& amount) = 0;
        // Does nothing where nothing is posted.
        virtual void Unpost(int slot) = 0;

    protected:
        ~Buch() = default;
    };
    explicit Formelaufloeser(Buch& buch) : m_buch(buch) {}

    // A booking with a formula has come, and waits to be evaluated; or it has gone.
    void Add(int slot);
    void Remove(int slot) { m_formulas[slot] = {}; }
    void Clear();
    // Formulas that read balances wait again: any change may matter to them.
    void ReopenBalanceReaders();
    // Afterwards every formula is posted.
    void EvaluateWaiting();

    bool IsEvaluating() const { return !m_evaluating.empty(); }
    // The formula under evaluation reads this one, which is posted afterwards unless it is under evaluation itself.
    void Need(int slot);
    // The formula under evaluation reads a balance.
    void NeedBalances() { m_formulas[m_evaluating.back()].ReadsBalances = true; }
    // Whether this formula reads a balance, itself or through others.
    bool ReadsBalances(int slot) const { return m_formulas[slot].ReadsBalances; }

private:
    struct Formula {
        // An amount found inside a loop is provisional until the formula is done at which the loop was entered.
        enum State : uint8_t { None, Waiting, Evaluating, Provisional, Known } What = None;
        bool ReadsBalances = false;
        int LeadsTo = 0;  // index in m_evaluating of the formula at which its loop was entered
        int Depth = 0;    // once known: see expr/Formeltiefe.h
    };

    void Evaluate(int slot);
    CBuchung::Summe Compute(int slot);
    void Settle(size_t first);
    void GiveUp(int slot);
    void Reopen(int slot);
    void ReopenProvisional(size_t first);
    void SetKnown(int slot, int depth);

    Buch& m_buch;
    std::vector<Formula> m_formulas;  // by slot
    std::vector<int> m_waiting, m_balanceReaders;
    std::vector<int> m_evaluating;   // outermost first
    std::vector<int> m_provisional;  // in the order in which they were done
};
