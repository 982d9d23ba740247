#include "app/COptions_Dialog.h"

#include "controls/Exchange.h"
#include "controls/Look.h"
#include "resources/dialogs/Options.h"
#include "util/Numbers.h"

namespace {

namespace Id = Dlg::Options;

// How each kind of option stands in its control.
void Show(ControlSheet& sheet, int id, const CString& text) { sheet.SetText(id, text); }
void Show(ControlSheet& sheet, int id, int number) { sheet.SetText(id, std::to_string(number)); }
void Show(ControlSheet& sheet, int id, double number) {
    sheet.SetText(id, ShowDouble(number, sheet.Get<CNumEdit>(id)->GetDecimals()));
}

void Take(ControlSheet& sheet, int id, CString& text) { text = sheet.GetText(id); }
void Take(ControlSheet& sheet, int id, bool& on) { on = sheet.IsChecked(id); }
void Take(ControlSheet& sheet, int id, int& number) {
    sheet.CheckValue(id);
    number = ReadInteger(sheet.GetText(id)).value();
}
// A decimal number is never refused: "2,5 cm" is a length too.
void Take(ControlSheet& sheet, int id, double& number) {
    number = StrToDouble(sheet.GetValue(id).value_or(sheet.GetText(id)));
}

}  // namespace

COptions_Dialog::COptions_Dialog(COptions& options) : SetupDialog(Id::Dialog), m_options(options) {
    Sheet.layout()->setContentsMargins(0, 0, 0, FormSpacing);
    Sheet.Get<QTabWidget>(Id::Pages)->setUsesScrollButtons(false);
    Check = [this] { ApplyToOptions(); };
}

void COptions_Dialog::InitValues() {
    for (const ControlSpec& spec : Sheet.GetSpecs())
        if (!spec.Field.empty())
            std::visit([&](auto member) { Show(Sheet, spec.Id, m_options.*member); }, COptions::Find(spec.Field));
    Sheet.ShowOnlyWith(Id::verkleinerte_dargestellte_Belege_optimieren,
                       {Id::DelayLabel, Id::Verzogerungszeit, Id::DelayUnit});
    Sheet.ShowOnlyWith(Id::Belegfenster_sofort_sortiert_anzeigen, {Id::Absteigend_sortieren});
}

// Takes over all that the user has changed, or nothing if one field is refused.
void COptions_Dialog::ApplyToOptions() {
    COptions options = m_options;
    for (const ControlSpec& spec : Sheet.GetSpecs())
        if (!spec.Field.empty() && Sheet.IsEntered(spec.Id))
            std::visit([&](auto member) { Take(Sheet, spec.Id, options.*member); }, COptions::Find(spec.Field));
    m_options = options;
}
