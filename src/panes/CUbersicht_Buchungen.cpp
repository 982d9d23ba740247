// The overview of bookings: those that the project's filter lets pass, newest first.
#include <QComboBox>

#include "bookings/Buchungsubersicht.h"
#include "controls/QtText.h"
#include "panes/SearchPane.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "resources/strings/wording.h"
#include "tree/CTreeDocument.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

struct Column {
    StringId Title;
    std::function<Cell(CBuchung&)> GetCell;
    bool IsNumber = false;
    int LeastWidth = 0;
};
const Column Columns[] = {
    {Str::ListDate, [](CBuchung& b) { return Cell(DateStr(b.GetDatum()), b.GetDatum()); }},
    {Str::OverviewVoucherNumber, [](CBuchung& b) { return b.GetBelegnummer(); }},
    {Str::ListText, [](CBuchung& b) { return b.GetBuchungstextAufgeloest(); }, false, CTreeEntryListctrl::TextWidth},
    {Str::OverviewAmount,
     [](CBuchung& b) {
         const auto amount = b.TryGetBetrag();
         return amount ? Cell(BetragStr(*amount), *amount) : Cell();
     },
     true},
    {Str::ListDebitAccount, [](CBuchung& b) { return b.GetKontoText(Soll); }, false, CTreeEntryListctrl::AccountWidth},
    {Str::ListCreditAccount, [](CBuchung& b) { return b.GetKontoText(Haben); }, false,
     CTreeEntryListctrl::AccountWidth},
    {Str::OverviewStatus, [](CBuchung& b) { return b.GetProperty("Status"); }},
    {Str::OverviewFolder, [](CBuchung& b) { return b.GetBuchungsordnerString(); }},
};

std::vector<CTreeEntryListctrl::Column> GetColumns() {
    std::vector<CTreeEntryListctrl::Column> columns;
    for (const Column& column : Columns)
        columns.push_back({LoadStr(column.Title), column.IsNumber, false, column.LeastWidth});
    return columns;
}

class CUbersicht_Buchungen : public SearchPane {
public:
    CUbersicht_Buchungen() : SearchPane("jbBuchungSuchen", GetColumns()), m_status(new QComboBox) {
        for (const StringId choice : {Str::OverviewAll, Str::NotReviewed, Str::NotAccepted})
            m_status->addItem(ToQt(LoadStr(choice)));
        connect(m_status, &QComboBox::activated, this, &PaneContents::Renew);
        GetBar().insertWidget(1, m_status);
        GetList().WhenEmpty = LoadStr(Str::EmptyBookingOverview);
        GetList().OnCell = [](CTreeEntry& entry, int column) {
            return Columns[column].GetCell(static_cast<CBuchung&>(entry));
        };
    }

private:
    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) override {
        CspUbersicht_Buchungen search;
        search.Suchtext = text;
        search.Status = static_cast<CspUbersicht_Buchungen::Offen>(m_status->currentIndex());
        document.Spider(search);
        std::vector<std::pair<double, CBuchung*>> found;
        for (CBuchung* booking : search.Buchungen) found.emplace_back(booking->GetSortKey(), booking);
        std::ranges::sort(found, std::greater());
        std::vector<CTreeEntryListctrl::Row> rows;
        rows.reserve(found.size());
        for (const auto& [key, booking] : found) rows.push_back({{}, booking});
        return rows;
    }

    QComboBox* m_status;
};

const RegisterPane g_pane(Pane::Ubersicht_Buchungen, [] { return new CUbersicht_Buchungen; });

}  // namespace
