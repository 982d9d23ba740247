#include "accounts/Kontoverweis.h"

CString Kontoverweis::GetKontonummer(const CTreeEntry& owner) const {
    if (auto konto = Ref.Get(owner)) return konto->ID;
    const CString text = Ref.GetText().Trimmed();
    return text.substr(0, text.find(' '));
}
