// The due dates: the holidays around today, whatever project is open.
#include <QAction>

#include "controls/QtText.h"
#include "panes/PlainListPane.h"
#include "platform/Clock.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "resources/strings/overviews.h"
#include "util/CFeiertag.h"
#include "util/Dates.h"
#include "util/Jobs.h"
#include "util/Strings.h"

namespace {

const CString UpdateJob = "UpdateCalendar";

class CTerminkalender : public PlainListPane {
public:
    CTerminkalender() : PlainListPane({{LoadStr(Str::ListDate)}, {LoadStr(Str::OverviewName)}}) {
        m_list->OutliveProjects();
        m_list->setContextMenuPolicy(Qt::ActionsContextMenu);
        m_list->addAction(ToQt(LoadStr(Str::CalendarWholeRange)), this, [this] {
            m_day = COleDateTime::Null();
            g_Jobs.PostJob(UpdateJob, 100, [this] { Renew(); });
        });
        Renew();
    }
    ~CTerminkalender() override { g_Jobs.RemoveJob(UpdateJob); }

private:
    void Refill() override {
        // This also runs after every change of the books, and must leave the list where the user has it.
        const COleDateTime today = TruncatedToDay(GetCurrentTime());
        if (std::exchange(m_day, today) == today) return;
        std::vector<CTreeEntryListctrl::Row> rows;
        std::optional<double> next;
        for (const auto& [date, name] : GetTermine(today)) {
            rows.push_back({{Cell(DateStr(date), date), LoadStr(name)}, {}});
            if (!next && date >= today) next = date.Linear();
        }
        m_list->SetRows(std::move(rows));

        // The user may have chosen another order.
        const auto& shown = m_list->GetRows();
        const auto found = std::ranges::find(shown, next, [](auto& row) { return row.Cells.front().Key; });
        m_list->MarkRow(static_cast<int>(found - shown.begin()));
        m_list->scrollTo(m_list->currentIndex(), QAbstractItemView::PositionAtTop);
    }

    COleDateTime m_day = COleDateTime::Null();  // the day for which the list was filled
};

const RegisterPane g_pane(Pane::Terminkalender, [] { return new CTerminkalender; });

}  // namespace
