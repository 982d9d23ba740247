// The counter-accounts and the month overview of an account.
#include "accounts/Kontolisten.h"

#include "panes/EntryPane.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"

namespace {

class KontolistenPane : public EntryPane {
protected:
    using Source = Kontoliste (*)(const CKonto&);
    KontolistenPane(Source source, std::vector<CTreeEntryListctrl::Column> columns)
        : EntryPane(std::move(columns)), m_source(source) {}

private:
    Contents GetContents(CTreeEntry& account) override {
        Kontoliste list = m_source(static_cast<CKonto&>(account));
        Contents contents{{}, account.GetCaption(), list.Unlesbare};
        for (auto& row : list.Rows)
            contents.Rows.push_back({.Cells = std::move(row.Cells), .Entry = row.Konto, .IsSum = row.IsSum});
        return contents;
    }

    const Source m_source;
};

class Cvon_Konto_abhangige_Konten : public KontolistenPane {
public:
    Cvon_Konto_abhangige_Konten()
        : KontolistenPane(GetGegenkonten, {{LoadStr(Str::ListAccount)},
                                           {LoadStr(Str::ListCount), true},
                                           {LoadStr(Str::ListDebit), true},
                                           {LoadStr(Str::ListCredit), true},
                                           {LoadStr(Str::ListFirstDate)},
                                           {LoadStr(Str::ListLastDate)}}) {
        m_list->WhenEmpty = LoadStr(Str::EmptyCounterAccounts);
        m_list->OnChosen = GoToAccount;
    }
};

class CMonatsubersicht : public KontolistenPane {
public:
    CMonatsubersicht()
        : KontolistenPane(GetMonatsubersicht, {{LoadStr(Str::ListMonth)},
                                               {LoadStr(Str::ListDebit), true},
                                               {LoadStr(Str::ListCredit), true},
                                               {LoadStr(Str::ListDifference), true},
                                               {LoadStr(Str::ListBalance), true}}) {
        m_list->WhenEmpty = LoadStr(Str::EmptyMonths);
    }
};

const RegisterPane g_counterAccounts(Pane::von_Konto_abhangige_Konten, [] { return new Cvon_Konto_abhangige_Konten; });
const RegisterPane g_months(Pane::Monatsubersicht, [] { return new CMonatsubersicht; });

}  // namespace
