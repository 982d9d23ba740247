// The accounts that the selected booking touches, with their balances on its day.
#include "bookings/Buchungskonten.h"
#include "panes/EntryPane.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "tree/Panes.h"

namespace {

class Cvon_Buchung_abhangige_Konten : public EntryPane {
public:
    Cvon_Buchung_abhangige_Konten()
        : EntryPane({{LoadStr(Str::ListDate)},
                     {.Title = LoadStr(Str::ListAccount), .LeastWidth = CTreeEntryListctrl::AccountWidth},
                     {LoadStr(Str::ListDebit), true},
                     {LoadStr(Str::ListCredit), true},
                     {LoadStr(Str::ListBalance), true}}) {
        m_list->WhenEmpty = LoadStr(Str::EmptyBookingAccounts);
        m_list->OnChosen = [this](CTreeEntry& account) { ListBookings(account); };
        m_entryDeselected = g_EntryDeselected.Subscribe([this](CTreeEntry& left) {
            if (&left == GetEntry()) Clear();
        });
    }

    // The list has a few short columns, so the panes beside it get more width.
    QSize sizeHint() const override { return {160, EntryPane::sizeHint().height()}; }

private:
    Contents GetContents(CTreeEntry& entry) override {
        Contents contents;
        m_days.clear();
        for (auto& row : GetBuchungskonten(entry)) {
            contents.Rows.push_back({std::move(row.Cells), row.Konto, static_cast<int>(m_days.size())});
            m_days.push_back(row.Datum);
        }
        return contents;
    }

    void ListBookings(CTreeEntry& account) {
        const COleDateTime day = m_days[m_list->GetRows()[m_list->currentIndex().row()].Item];
        Panes::Current().ShowBookingsUntil(
            account, day.IsValid() ? COleDateTime(day.GetYear(), day.GetMonth(), day.GetDay(), 23, 59, 59) : day);
    }

    std::vector<COleDateTime> m_days;  // by item
    Notice<CTreeEntry>::Subscription m_entryDeselected;
};

const RegisterPane g_pane(Pane::von_Buchung_abhangige_Konten, [] { return new Cvon_Buchung_abhangige_Konten; });

}  // namespace
