// What conditions, expressions, page scripts and JSON texts share: the base of their trees, and how a rule is read.
//
// A parse operation reads at the scanner's position and gives a tree that owns its parts, or null with the position
// taken back. The scanner's error record then says how far the text could be read; it may hold an offer after a
// success too.
#pragma once

#include <memory>

#include "util/Scanner.h"

class CSprachelement {
public:
    virtual ~CSprachelement() = default;
    // Where the element's rule began, in front of the separators.
    int GetSourcePos() const { return SourcePos; }
    int SourcePos = 0;
};

enum class Syntaxerror {
    None = 0,  // for rules that offer nothing, or choose their offer themselves
    Missing = 15,
    Name = 17,
    WholeNumber = 18,
    Number = 19,
    Decimals = 20,
    NoAlternative = 40,
};

// Offers the error at the scanner's position.
void OfferError(CScanner& scanner, Syntaxerror error);

// One attempt to read a rule.
class Rule {
public:
    // The limit for brackets and statements inside each other. A text that goes deeper fails as a whole, so that no
    // text overflows the stack, and no shorter reading of it passes for the text.
    static constexpr int MaxLevels = 100;

    // Skips the separators and lets "read" take the rule's parts. When "read" answers false, the error is offered
    // behind the separators where it gave up, and the reading is taken back.
    template <class Read>
    static bool Try(CScanner& scanner, Syntaxerror error, Read read) {
        const Rule rule(scanner);
        return rule.Finish(!IsTooDeep() && read(), error);
    }
    // The same for a rule that fills an element.
    template <class Element, class Read>
    static std::unique_ptr<Element> Parse(CScanner& scanner, Syntaxerror error, Read read) {
        auto element = std::make_unique<Element>();
        element->SourcePos = scanner.Pos;
        if (!Try(scanner, error, [&] { return read(*element); })) return nullptr;
        return element;
    }

    // What the present rule reads from here on lies one level deeper. False when that is too deep.
    static bool Descend();
    static void Ascend();

private:
    explicit Rule(CScanner& scanner);
    ~Rule();
    Rule(const Rule&) = delete;
    static bool IsTooDeep();
    bool Finish(bool matched, Syntaxerror error) const;

    CScanner& m_scanner;
    int m_start, m_level;
};
