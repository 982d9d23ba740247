// The open items: the same bookings as in their report, oldest first.
#include "bookings/Hauptbuch.h"
#include "bookings/Postenubersicht.h"
#include "panes/PlainListPane.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "tree/Session.h"
#include "util/Strings.h"

namespace {

std::vector<CTreeEntryListctrl::Column> GetColumns() {
    std::vector<CTreeEntryListctrl::Column> columns;
    for (auto& column : Postenubersicht::GetColumns()) columns.push_back({LoadStr(column.Title), column.IsNumber});
    return columns;
}

class COffene_Posten : public PlainListPane {
public:
    COffene_Posten() : PlainListPane(GetColumns()) {
        m_list->WhenEmpty = LoadStr(Str::EmptyOpenItems);
        m_list->OnCell = [](CTreeEntry& entry, int column) {
            return Postenubersicht::GetColumns()[column].GetCell(static_cast<CBuchung&>(entry));
        };
    }

private:
    void Refill() override {
        std::vector<CTreeEntryListctrl::Row> rows;
        if (CTreeDocument* document = g_Session.ActiveDocument) {
            auto& ledger = Hauptbuch::Get(*document);
            if (auto before = Postenubersicht::GetRowOfThoseBefore(ledger); !before.empty())
                rows.push_back({.Cells = std::move(before), .Entry = {}, .IsSum = true});
            for (auto& item : ledger.GetOffenePosten()) rows.push_back({{}, item.Buchung});
        }
        m_list->SetRows(std::move(rows));
    }
};

const RegisterPane g_pane(Pane::Offene_Posten, [] { return new COffene_Posten; });

}  // namespace
