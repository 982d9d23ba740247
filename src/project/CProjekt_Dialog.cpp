// The form of the project: master data, counters, and the filters of the bookings.
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/dialogs/Projekt.h"
#include "resources/strings/project.h"
#include "resources/strings/wording.h"
#include "util/CommandLine.h"
#include "util/Dates.h"
#include "util/Strings.h"

namespace {

using namespace Dlg::Projekt;

struct Range {
    COleDateTime From, To;
};

// A span of whole months, counted from the month that holds today.
Range Months(int first, int count) {
    const COleDateTime today = GetCurrentTime();
    const int month = today.GetYear() * 12 + today.GetMonth() - 1 + first;
    const int last = month + count - 1;
    return {COleDateTime(month / 12, month % 12 + 1, 1), LastDayOfMonth(COleDateTime(last / 12, last % 12 + 1, 1))};
}

class CProjekt_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

    void OnCommitted() override {
        for (int row = 0; row < static_cast<int>(m_folders.size()); ++row)
            if (const int id = FilterPicker + 2 * row; GetSheet().IsEntered(id)) ApplyFilter(id, true);
    }

protected:
    CProjekt& GetProject() const { return static_cast<CProjekt&>(*GetEntry()); }

    void SetUp() override {
        for (int id : {min__Datum, max__Datum})
            connect(GetSheet().GetEdit(id), &QLineEdit::editingFinished, this, [this] { ApplyRange(); });
        connect(&GetSheet(), &ControlSheet::Chosen, this, [this](int id) { ApplyFilter(id, true); });
        int row = 0;
        for (auto& folder : GetProject().Ordner_Klassifizierung) {
            const int id = 2 * row++;
            m_folders.emplace_back(&folder);
            const int top = GetSheet().GetBottom(0) + 8;
            const WeakEntry<COrdner_Klassifizierung> handle(&folder);
            GetSheet().Add(
                {.Id = FilterBox + id,
                 .Kind = "check",
                 .Text = FormatStr(LoadStr(Str::FilterByClassification), folder.Bezeichnung, FormatStyle::Printf),
                 .Place = {{8, top, 300, 12}}},
                0);
            GetSheet().Add({.Id = FilterLabel + id,
                            .Kind = "label",
                            .Text = folder.Bezeichnung + ":",
                            .Place = {{20, top + 16, 52, 13}}},
                           0);
            GetSheet().Add({.Id = FilterPicker + id,
                            .Kind = "list",
                            .Place = {{72, top + 16, 200, 13}, true},
                            .EnabledBy = {{FilterBox + id}},
                            .Choices = [handle] { return handle ? handle->GetTitles() : std::vector<CString>(); },
                            .Completion = [handle](auto& text) { return handle ? handle->CompleteTitle(text) : text; }},
                           0);
            GetSheet().SetText(FilterBox + id, folder.Filtern ? "1" : "0");
            GetSheet().SetText(FilterPicker + id, folder.Auswahl);
        }
    }

    void UpdateControls() override { Enable({Buchungs_ID, Buchungsstapel_ID}, HasCommandLineSwitch("EDIT")); }

    void OnEntered(int id) override { ApplyFilter(id, false); }

    // Without a date range its dates are not checked: they can't even be corrected then.
    void CheckInput() override {
        if (GetSheet().IsChecked(Datumsbereich)) CheckRange();
        // The cost-centre filter of an old file has no control that would show it or switch it off.
        if (auto& project = GetProject(); !project.Kostenstelle.empty())
            ChangeEntry(project, [&] { project.Kostenstelle.clear(), project.Kostenstelle_ID = 0; }, {.Sender = this});
    }

    void CheckRange() {
        CheckDate(min__Datum, GetProject().min__Datum);
        CheckDate(max__Datum, GetProject().max__Datum);
        const COleDateTime from = GetDate(min__Datum), to = GetDate(max__Datum);
        if (from.IsValid() && to.IsValid() && IsNewer(from, to)) Refuse(min__Datum, LoadStr(Str::MinDateAfterMaxDate));
    }

    void OnButton(int id) override {
        if (id == RangeMenu) return ShowRangeMenu();
        const COleDateTime next = FirstDayOfNextMonth(GetDate(min__Datum));
        if ((id == MonthEnd || id == NextMonth) && !next.IsValid()) Refuse(min__Datum, LoadStr(Str::DateRefused));
        if (id == MonthEnd) {
            SetDate(max__Datum, LastDayOfMonth(GetDate(min__Datum)));
            ApplyRange();
        }
        if (id == NextMonth) {
            const COleDateTime to = GetDate(max__Datum);
            SetDate(min__Datum, next);
            if (to.IsValid() && IsNewer(next, to)) SetDate(max__Datum, LastDayOfMonth(next));
            ApplyRange();
        }
        if (id == ResetBookingId) {
            bool any = false;
            ForEach<CBuchung>(GetProject(), [&](CBuchung&) { return !(any = true); });
            if (any) {
                ShowErrorWindow({}, LoadStr(Str::ResetNeedsNoBookings));
                throw CUserException();
            }
            GetSheet().SetTextNotify(Buchungs_ID, "0");
        }
    }

private:
    // An emptied date is refused, also when another page of the form has taken it over. A date that was never entered
    // may be missing.
    void CheckDate(int id, const COleDateTime& stored) {
        if (GetDate(id).IsValid()) return;
        if (GetSheet().IsEntered(id) || stored.GetStatus() == COleDateTime::invalid)
            Refuse(id, LoadStr(Str::DateRefused));
    }
    void SetDate(int id, const COleDateTime& date) { GetSheet().SetTextNotify(id, DateStr(date)); }

    // The filters take effect at once; they belong to the view of the books, and change no project.
    void ApplyFilter(int id, bool complete) {
        const int row = (id - FilterBox) / 2, picker = FilterPicker + 2 * row;
        if (id < FilterBox || row >= static_cast<int>(m_folders.size()) || !m_folders[row]) return;
        auto& folder = *m_folders[row];
        const CString text = GetSheet().GetText(picker);
        folder.Filtern = GetSheet().IsChecked(FilterBox + 2 * row);
        // Half a title, while it is being typed, selects nothing new.
        if (complete || text.empty() || folder.FindKlassifizierung(text)) {
            folder.Auswahl = folder.CompleteTitle(text);
            GetSheet().SetText(picker, folder.Auswahl);
        }
        GetProject().UpdateFilter();
    }

    // As soon as both dates make a range, the sums shown beside the form are those of this range.
    void ApplyRange() {
        const COleDateTime from = GetDate(min__Datum), to = GetDate(max__Datum);
        if (IsModified() && from.IsValid() && to.IsValid() && !IsNewer(from, to)) Commit();
    }

    void ShowRangeMenu() {
        const int month = GetCurrentTime().GetMonth() - 1, quarter = month % 3;
        const std::pair<StringId, Range> choices[] = {
            {Str::ThisMonth, Months(0, 1)},          {Str::LastMonth, Months(-1, 1)},
            {Str::ThisQuarter, Months(-quarter, 3)}, {Str::LastQuarter, Months(-quarter - 3, 3)},
            {Str::ThisYear, Months(-month, 12)},     {Str::LastYear, Months(-month - 12, 12)},
        };
        QMenu menu;
        for (auto& [text, range] : choices)
            menu.addAction(ToQt(LoadStr(text)), this, [this, range = range] {
                SetDate(min__Datum, range.From);
                SetDate(max__Datum, range.To);
                ApplyRange();
            });
        QWidget* button = GetSheet().Get(RangeMenu);
        menu.exec(button->mapToGlobal(button->rect().bottomLeft()));
    }

    std::vector<WeakEntry<COrdner_Klassifizierung>> m_folders;
};

const RegisterForm<CProjekt_Dialog> g_form(CProjekt::Type, Dlg::Projekt::Dialog);

}  // namespace
