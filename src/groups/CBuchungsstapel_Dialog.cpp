// The form of a booking batch.
#include "controls/CTreeFormView.h"
#include "controls/Exchange.h"
#include "groups/CBuchungsstapel.h"
#include "platform/Clock.h"
#include "resources/dialogs/Buchungsstapel.h"
#include "util/Dates.h"

namespace {

using namespace Dlg::Buchungsstapel;

class CBuchungsstapel_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        Bind<CBuchungsstapel>(
            geschlossen, [](const CBuchungsstapel& batch) { return batch.geschlossen ? "1" : "0"; },
            [](CBuchungsstapel& batch, const CString& on) {
                batch.geschlossen = on == "1";
                if (batch.geschlossen) batch.geschlossen_am = TruncatedToDay(GetCurrentTime());
            });
        Bind<CBuchungsstapel>(
            geschlossen_am,
            [](const CBuchungsstapel& batch) { return batch.geschlossen ? ShowDate(batch.geschlossen_am) : CString(); },
            [](CBuchungsstapel& batch, const CString& text) { batch.geschlossen_am = ReadDate(text); });
    }

    void UpdateControls() override { Enable({geschlossen}, CBuchungsstapel::IsVerwaltungErlaubt()); }

    // A batch that is opened again shows no date. One that is closed gets today's, whatever date was typed before.
    void OnEntered(int id) override {
        if (id != geschlossen) return;
        GetSheet().SetEntered(geschlossen_am, false);
        Reload();
    }
};

const RegisterForm<CBuchungsstapel_Dialog> g_form(CBuchungsstapel::Type, Dlg::Buchungsstapel::Dialog);

}  // namespace
