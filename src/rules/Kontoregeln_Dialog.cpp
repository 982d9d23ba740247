// The forms of an account's rules and of their folder.
#include "bookings/Splitprufung_Window.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Ordner_Regel.h"
#include "resources/dialogs/Wenn_als_Habenkonto_verwendet.h"
#include "resources/dialogs/Wenn_als_Sollkonto_verwendet.h"
#include "resources/dialogs/Wenn_als_Splitkonto_verwendet.h"
#include "resources/strings/account_rules.h"
#include "resources/strings/bookings.h"
#include "resources/strings/forms.h"
#include "resources/strings/group_rules.h"
#include "rules/COrdner_Regel.h"

namespace {

namespace Debit = Dlg::Wenn_als_Sollkonto_verwendet;
namespace Credit = Dlg::Wenn_als_Habenkonto_verwendet;

// The forms of the two rules have the same controls in another order.
template <Kontorolle Seite>
class Kontoregel_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        CheckSplit(*this, Debit::SollSplit, Debit::Soll_Split__);
        CheckSplit(*this, Debit::HabenSplit, Debit::Haben_Split__);
        const auto accounts = Seite == Soll ? std::array<int, 3>{Debit::SollSplit, Debit::Haben, Debit::HabenSplit}
                                            : std::array<int, 3>{Credit::Soll, Credit::SollSplit, Credit::HabenSplit};
        if (std::ranges::all_of(accounts, [this](int id) { return IsBlank(id); }))
            Refuse(accounts.front(), LoadStr(Str::NoAccountSelected));
    }
};
using CWenn_als_Sollkonto_verwendet_Dialog = Kontoregel_Dialog<Soll>;
using CWenn_als_Habenkonto_verwendet_Dialog = Kontoregel_Dialog<Haben>;

class CWenn_als_Splitkonto_verwendet_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        using Dlg::Wenn_als_Splitkonto_verwendet::Prozentsatz;
        const double value = GetNumber(Prozentsatz);
        if (value == 0) Refuse(Prozentsatz, LoadStr(Str::InputRequired));
        if (value == -100) Refuse(Prozentsatz, LoadStr(Str::InvalidSplitPercentage));
    }
};

const RegisterForm<> g_folder(COrdner_Regel::Type, Dlg::Ordner_Regel::Dialog);
const RegisterForm<CWenn_als_Sollkonto_verwendet_Dialog> g_debit(CWenn_als_Sollkonto_verwendet::Type, Debit::Dialog);
const RegisterForm<CWenn_als_Habenkonto_verwendet_Dialog> g_credit(CWenn_als_Habenkonto_verwendet::Type,
                                                                   Credit::Dialog);
const RegisterForm<CWenn_als_Splitkonto_verwendet_Dialog> g_split(CWenn_als_Splitkonto_verwendet::Type,
                                                                  Dlg::Wenn_als_Splitkonto_verwendet::Dialog);

}  // namespace
