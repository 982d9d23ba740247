#include "accounts/Kontoverweis.h"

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
