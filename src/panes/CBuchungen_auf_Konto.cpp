#include "panes/CBuchungen_auf_Konto.h"

#include "platform/Clock.h"
#include "project/CProjekt.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"
#include "util/Dates.h"
#include "util/Options.h"
#include "util/Strings.h"

static const RegisterPane g_pane(Pane::Buchungen_auf_Konto, [] { return new CBuchungen_auf_Konto; });

CBuchungen_auf_Konto::CBuchungen_auf_Konto()
    : EntryPane({{.Title = LoadStr(Str::ListDate), .HasPicture = true},
                 {.Title = LoadStr(Str::ListKey), .IsMinor = true},
                 {LoadStr(Str::ListVoucher)},
                 {.Title = LoadStr(Str::ListText), .LeastWidth = CTreeEntryListctrl::TextWidth},
                 {LoadStr(Str::ListDebit), true},
                 {LoadStr(Str::ListCredit), true},
                 {LoadStr(Str::ListBalanceNew), true},
                 {LoadStr(Str::ListBalanceTotal), true},
                 {.Title = LoadStr(Str::ListDebitAccount), .LeastWidth = CTreeEntryListctrl::AccountWidth},
                 {.Title = LoadStr(Str::ListCreditAccount), .LeastWidth = CTreeEntryListctrl::AccountWidth},
                 {LoadStr(Str::ListState)},
                 {LoadStr(Str::ListDirectory)}}) {
    m_list->WhenEmpty = LoadStr(Str::EmptyBookings);
    m_list->OnItemCell = [this](int item, int column) {
        // While it is being refilled, the list still has the rows from before.
        if (item >= std::ssize(m_bookings.Rows)) return Cell();
        return m_bookings.GetCell(m_bookings.Rows[item], static_cast<Kontobuchungen::Column>(column));
    };
}

void CBuchungen_auf_Konto::ShowKontoBuchungen(CTreeEntry& account, const COleDateTime& limit) {
    m_limit = limit;
    EntryPane::ShowEntry(account);
}

EntryPane::Contents CBuchungen_auf_Konto::GetContents(CTreeEntry& account) {
    const bool limited = g_Options.Konto_nur_bis_Datum_der_markierten_Buchung && m_limit.IsValid();
    const COleDateTime limit = limited ? m_limit : GetCurrentTime();
    m_bookings = Kontobuchungen(static_cast<CKonto&>(account), limit,
                                g_Options.Einzelbuchungen_der_Splitbuchungen_im_Kontobericht_anzeigen);
    const auto project = account.GetRoot().As<CProjekt>();
    const bool endsEarlier = project && project->Datumsbereich && project->max__Datum < limit;
    const CString last = DateStr(endsEarlier ? project->max__Datum : limit);
    Contents contents{{}, FormatStr(LoadStr(Str::AccountUpTo), {account.GetCaption(), last}), m_bookings.Unlesbare};
    contents.Rows.reserve(m_bookings.Rows.size() + 2);
    contents.Rows.push_back({.Cells = m_bookings.GetAltRow(), .Entry = {}, .IsSum = true});
    contents.Rows.push_back({.Cells = m_bookings.GetSummeRow(), .Entry = {}, .IsSum = true});
    for (int item = static_cast<int>(m_bookings.Rows.size()) - 1; item >= 0; --item)
        contents.Rows.push_back({{}, m_bookings.Rows[item].Buchung.get(), item});
    return contents;
}
