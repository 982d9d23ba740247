// The overview of accounts: every account of every level with its balances.
#include "accounts/Kontenubersicht.h"
#include "panes/EntryPane.h"
#include "panes/SearchPane.h"
#include "resources/panes.h"
#include "resources/strings/overviews.h"
#include "util/Strings.h"

namespace {

std::vector<CTreeEntryListctrl::Column> GetColumns() {
    std::vector<CTreeEntryListctrl::Column> columns;
    for (const auto& [title, isNumber] : Kontenubersicht::Columns) {
        CTreeEntryListctrl::Column& column = columns.emplace_back(LoadStr(title), isNumber);
        if (title == Str::ColumnText) column.ShowsLevel = true, column.LeastWidth = CTreeEntryListctrl::TextWidth;
    }
    return columns;
}

int GetLevel(const CKonto& account) {
    const CKonto* above = account.FindParent<CKonto>();
    return above ? GetLevel(*above) + 1 : 0;
}

class CUbersicht_Konten : public SearchPane {
public:
    CUbersicht_Konten() : SearchPane("jbKontoSuchen", GetColumns()) {
        GetList().WhenEmpty = LoadStr(Str::EmptyAccounts);
        GetList().OnChosen = GoToAccount;
    }

private:
    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) override {
        std::vector<CTreeEntryListctrl::Row> rows;
        for (auto& row : Kontenubersicht::GetRows(document, text))
            rows.push_back({.Cells = std::move(row.Cells),
                            .Entry = row.Konto,
                            .IsHeading = !row.Konto->Konten.IsEmpty(),
                            .Level = GetLevel(*row.Konto)});
        return rows;
    }
};

const RegisterPane g_pane(Pane::Ubersicht_Konten, [] { return new CUbersicht_Konten; });

}  // namespace
