// The overview of bookings: those that the project's filter lets pass, newest first.
#include <QComboBox>

#include "bookings/Anfragen.h"
#include "bookings/CBuchung.h"
#include "panes/SearchPane.h"
#include "tree/CTreeDocument.h"
#include "util/Dates.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

enum Status { All, NotReviewed, NotAccepted };

struct Column {
    const char* Title;
    std::function<CString(CBuchung&)> GetText;
    bool IsNumber = false;
};
const Column Columns[] = {
    {"Date", [](CBuchung& b) { return DateStr(b.GetDatum()); }},
    {"Voucher number", [](CBuchung& b) { return b.GetBelegnummer(); }},
    {"Text", [](CBuchung& b) { return b.GetBuchungstextAufgeloest(); }},
    {"Amount", [](CBuchung& b) { return BetragStr(b.GetBetrag()); }, true},
    {"Debit account", [](CBuchung& b) { return b.GetKontoText(Soll); }},
    {"Credit account", [](CBuchung& b) { return b.GetKontoText(Haben); }},
    {"Status", [](CBuchung& b) { return b.GetProperty("Status"); }},
    {"Folder",
     [](CBuchung& b) {
         CttBuchungsordnerString folder;
         b.SendToParent(folder);
         return folder.Text;
     }},
};

std::vector<CTreeEntryListctrl::Column> GetColumns() {
    std::vector<CTreeEntryListctrl::Column> columns;
    for (const Column& column : Columns) columns.push_back({column.Title, column.IsNumber});
    return columns;
}

// In its text or voucher number; or it is its number, or its amount with both decimals.
class Search {
public:
    explicit Search(const CString& text) : m_text(text), m_amount(text) { m_amount.Replace(",", "."); }

    bool Matches(const CBuchung& booking) const {
        return m_text.IsEmpty() || ContainsNoCase(booking.GetBuchungstextAufgeloest(), m_text) ||
               ContainsNoCase(booking.GetBelegnummer(), m_text) || IntStr(booking.ID) == m_text ||
               DoubleStr(".", 2, booking.GetBetrag()) == m_amount;
    }

private:
    CString m_text, m_amount;
};

class CUbersicht_Buchungen : public SearchPane {
public:
    CUbersicht_Buchungen() : SearchPane("jbBuchungSuchen", GetColumns()), m_status(new QComboBox) {
        for (const QString& choice :
             {QStringLiteral("All"), QStringLiteral("Not reviewed"), QStringLiteral("Not accepted")})
            m_status->addItem(choice);
        connect(m_status, &QComboBox::activated, this, &PaneContents::Renew);
        GetBar().insertWidget(1, m_status);
        GetList().OnText = [](CTreeEntry& entry, int column) {
            return Columns[column].GetText(static_cast<CBuchung&>(entry));
        };
    }

private:
    std::vector<CTreeEntryListctrl::Row> Find(CTreeDocument& document, const CString& text) override {
        const Search search(text);
        const int status = m_status->currentIndex();
        std::vector<std::pair<double, CBuchung*>> found;
        ForEach<CBuchung>(document.GetRootEntry(), [&](CBuchung& booking) {
            const bool done = status == NotReviewed ? booking.uberpruft : status == NotAccepted && booking.angenommen;
            if (booking.IstImFilter && !done && search.Matches(booking))
                found.emplace_back(booking.GetSortKey(), &booking);
        });
        std::ranges::sort(found, std::greater());
        std::vector<CTreeEntryListctrl::Row> rows;
        rows.reserve(found.size());
        for (const auto& [key, booking] : found) rows.push_back({{}, booking});
        return rows;
    }

    QComboBox* m_status;
};

const RegisterPane g_pane(DockPane::Ubersicht_Buchungen, [] { return new CUbersicht_Buchungen; });

}  // namespace
