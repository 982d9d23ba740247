// The overview of accounts: every account of every level with its balances.
#include "accounts/Kontenubersicht.h"
#include "panes/EntryPane.h"
#include "panes/SearchPane.h"
#include "resources/panes.h"
#include "util/Strings.h"

namespace {

std::vector<CTreeEntryListctrl::Column> GetColumns() {
    std::vector<CTreeEntryListctrl::Column> columns;
    for (const auto& [title, isNumber] : Kontenubersicht::Columns) columns.push_back({LoadStr(title), isNumber});
    return columns;
}

class CUbersicht_Konten : public SearchPane {
public:
    CUbersicht_Konten() : SearchPane("jbKontoSuchen", GetColumns()) { GetList().OnChosen = GoToAccount; }

private:
    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) override {
        std::vector<CTreeEntryListctrl::Row> rows;
        for (auto& row : Kontenubersicht::GetRows(document, text)) rows.push_back({std::move(row.Cells), row.Konto});
        return rows;
    }
};

const RegisterPane g_pane(Pane::Ubersicht_Konten, [] { return new CUbersicht_Konten; });

}  // namespace
