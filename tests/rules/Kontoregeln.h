// Short ways to give an account its rules.
#pragma once

#include "groups/CUmbuchung__prozentual_.h"
#include "rules/COrdner_Regel.h"
#include "tree/Changes.h"

struct Splitkonto {
    CString Konto = {};
    double Prozent = 0;
};

inline COrdner_Regel& GetRegelordner(CKonto& konto) {
    return konto.Ordner_Regel.IsEmpty() ? *InsertNew<COrdner_Regel>(konto) : *konto.Ordner_Regel.Last();
}

// Adds the rule behind those that the account has.
inline Kontoregel& AddKontoregel(CKonto& konto, Kontorolle side, const CString& other, const Splitkonto& soll = {},
                                 const Splitkonto& haben = {}) {
    auto& type = side == Soll ? CWenn_als_Sollkonto_verwendet::Type : CWenn_als_Habenkonto_verwendet::Type;
    auto& rule = static_cast<Kontoregel&>(*InsertChild(GetRegelordner(konto), type.Create(), {.Index = -1}));
    rule.Konten[GetGegenseite(side)].Ref.SetText(other);
    rule.Konten[SollSplit].Ref.SetText(soll.Konto), rule.Konten[HabenSplit].Ref.SetText(haben.Konto);
    rule.Split = {soll.Prozent, haben.Prozent};
    return rule;
}

inline void AddSplitregel(CKonto& konto, double percentage) {
    InsertNew<CWenn_als_Splitkonto_verwendet>(GetRegelordner(konto), {.Index = -1})->Prozentsatz = percentage;
}

inline CUmbuchung__prozentual_& AddMuster(Kontoregel& rule, const CString& name) {
    auto& pattern = *InsertNew<CUmbuchung__prozentual_>(rule, {.Index = -1});
    pattern.Bezeichnung = name;
    return pattern;
}

// Changes the booking as the user does in its form.
inline void Edit(CBuchung& booking, const std::function<void()>& write) {
    const auto before = booking.Clone();
    booking.OnFormCommitted(ChangeEntry(booking, write) ? before.get() : nullptr);
}
