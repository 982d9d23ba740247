#include "accounts/Kontoverweis.h"

#include "expr/Betragsformel.h"
#include "tree/Changes.h"

CString Kontoverweis::GetKontonummer(const CTreeEntry& owner) const {
    if (auto konto = Ref.Get(owner)) return konto->ID;
    const CString text = Ref.GetText().Trimmed();
    return text.substr(0, text.find(' '));
}

bool Kontoverweis::IsGleich(const CTreeEntry& owner, const Kontoverweis& other) const {
    auto mine = Ref.Get(owner), theirs = other.Ref.Get(owner);
    return mine && theirs ? mine == theirs : Ref.GetText() == other.Ref.GetText();
}

bool Kontoverweis::Umfasst(const CTreeEntry& owner, const CKonto& konto) const {
    auto named = Ref.Get(owner);
    // An empty number would be that of every account without one.
    return named && (named->ID.empty() ? konto.IsBelow(*named) : konto.IsGleichOderUntergeordnet(named->ID));
}

CString GetUmbenannteFormel(const CTreeEntry& owner, const CString& formula, const CspUmbenannt& renamed) {
    return BenenneKontenUm(formula, [&](const CString& text) {
        auto names = renamed.FindNewNames(owner, text);
        if (!names) return text;
        // The formula gets the number alone where it had the number alone, or where the name would end the braces or
        // the formula of a report text. An account without a number goes by its name, not by its range.
        const bool withName = text.Trimmed().Contains(" ") && names->Title.find_first_of("}$") == CString::npos;
        return names->HasNumber() && withName ? names->Title : names->ToolTip;
    });
}

void BenenneFormelkontenUm(CTreeEntry& owner, CString& formula, const CspUmbenannt& renamed) {
    if (renamed.Kind != &CKonto::Type || !formula.Contains("{")) return;
    const CString followed = GetUmbenannteFormel(owner, formula, renamed);
    ChangeEntry(
        owner, [&] { formula = followed; }, ByCode);
}
