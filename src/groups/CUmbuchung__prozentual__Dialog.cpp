// The form of a re-posting.
#include "bookings/Kontenwahl_Window.h"
#include "controls/CTreeFormView.h"
#include "groups/CUmbuchung__prozentual_.h"
#include "resources/dialogs/Umbuchung__prozentual_.h"
#include "resources/strings/forms.h"
#include "resources/strings/repostings.h"
#include "util/Numbers.h"

namespace {

using namespace Dlg::Umbuchung__prozentual_;

class CUmbuchung__prozentual__Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override { ShowAccountsWhenPicked(*this, {Sollkonto, Habenkonto}); }

    void CheckInput() override {
        for (int id : {Bezeichnung, Habenkonto, Sollkonto})
            if (IsBlank(id)) Refuse(id, LoadStr(Str::InputRequired));
        // What is no number counts as 0 here. No amount contains a share of -100 percent.
        const double percentage = StrToDouble(GetSheet().GetValue(Prozentsatz).value_or(""));
        if (percentage == 0 || percentage == -100) Refuse(Prozentsatz, LoadStr(Str::InvalidPercentage));
    }
};

const RegisterForm<CUmbuchung__prozentual__Dialog> g_form(CUmbuchung__prozentual_::Type,
                                                          Dlg::Umbuchung__prozentual_::Dialog);

}  // namespace
