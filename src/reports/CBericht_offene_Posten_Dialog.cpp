// The form of the open items: for each classification folder whether it has a column, and how wide.
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeFormView.h"
#include "project/CProjekt.h"
#include "reports/CBericht_offene_Posten.h"
#include "resources/dialogs/Bericht_offene_Posten.h"
#include "resources/strings/journal_reports.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

using namespace Dlg::Bericht_offene_Posten;
using Posten = CBericht_offene_Posten;

constexpr int OfferedLength = 40;

class CBericht_offene_Posten_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

    // The column of a folder that is gone has no row that could switch it off.
    void OnCommitted() override {
        auto report = GetEntry() ? GetEntry()->As<Posten>() : nullptr;
        if (!report) return;
        auto isGone = [&](auto& column) { return std::ranges::count(m_folders, column.Klassifizierung) == 0; };
        if (std::ranges::any_of(report->OPklassifizierungpArray, isGone))
            ChangeEntry(*report, [&] { std::erase_if(report->OPklassifizierungpArray, isGone); }, {.Sender = this});
    }

protected:
    void SetUp() override {
        if (auto project = GetEntry()->FindParent<CProjekt>())
            for (auto& folder : project->Ordner_Klassifizierung) m_folders.push_back(folder.Bezeichnung);
        for (int row = 0; row < std::ssize(m_folders); ++row) AddRow(row);
    }

private:
    void AddRow(int row) {
        const int box = ShowBox + 2 * row, edit = LengthEdit + 2 * row, top = 24 + 38 * row;
        GetSheet().Add({.Id = box,
                        .Kind = "check",
                        .Text = FormatStr(LoadStr(Str::OpenItemsReportShow), m_folders[row], FormatStyle::Printf),
                        .Place = {{8, top, 300, 12}}});
        GetSheet().Add({.Id = LengthLabel + 2 * row,
                        .Kind = "label",
                        .Text = LoadStr(Str::OpenItemsReportMaxLength),
                        .Place = {{20, top + 16, 108, 13}},
                        .EnabledBy = {{box}}});
        GetSheet().Add({.Id = edit, .Kind = "integer", .Place = {{128, top + 16, 32, 13}}, .EnabledBy = {{box}}});
        Bind<Posten>(
            box, [=, this](const Posten& report) { return GetColumn(report, row).ausgeben ? "1" : "0"; },
            [=, this](Posten& report, const CString& text) { TakeColumn(report, row).ausgeben = text == "1"; });
        Bind<Posten>(
            edit, [=, this](const Posten& report) { return IntStr(GetColumn(report, row).maximale_Zeichenanzahl); },
            [=, this](Posten& report, const CString& text) {
                TakeColumn(report, row).maximale_Zeichenanzahl = StrToInt(text);
            });
    }

    COPklassifizierung GetColumn(const Posten& report, int row) const {
        auto& columns = report.OPklassifizierungpArray;
        // By place first: two folders may bear one name.
        if (row < std::ssize(columns) && columns[row].Klassifizierung == m_folders[row]) return columns[row];
        const auto found = std::ranges::find(columns, m_folders[row], &COPklassifizierung::Klassifizierung);
        return found != columns.end() ? *found : COPklassifizierung{m_folders[row], false, OfferedLength};
    }

    // The row's column, to be written. From now on the report has an element for each row, in their order.
    COPklassifizierung& TakeColumn(Posten& report, int row) const {
        std::vector<COPklassifizierung> columns;
        for (int each = 0; each < std::ssize(m_folders); ++each) columns.push_back(GetColumn(report, each));
        report.OPklassifizierungpArray = std::move(columns);
        return report.OPklassifizierungpArray[row];
    }

    std::vector<CString> m_folders;
};

const RegisterForm<CBericht_offene_Posten_Dialog> g_form(Posten::Type, Dialog);

}  // namespace
