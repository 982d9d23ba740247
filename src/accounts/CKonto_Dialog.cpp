// The form of an account.
#include "accounts/CKonto.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Konto.h"
#include "util/Numbers.h"

namespace {

class CKonto_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        Bind<CKonto>(Dlg::Konto::Buchungsanzahl,
                     [](const CKonto& account) { return IntStr(account.GetBuchungsanzahl()); });
    }
};

const RegisterForm<CKonto_Dialog> g_form(CKonto::Type, Dlg::Konto::Dialog);

}  // namespace
