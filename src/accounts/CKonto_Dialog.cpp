// The form of an account.
#include "accounts/CKonto.h"
#include "controls/CTreeFormView.h"
#include "util/Numbers.h"

namespace {

class CKonto_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        Bind<CKonto>(5514, [](const CKonto& account) { return IntStr(account.GetBuchungsanzahl()); });
    }

    void UpdateControls() override {
        const bool estimated = GetSheet().IsChecked(5511);
        Enable({5510, 5500, 5509, 5503, 5508}, estimated);
        Enable({5502}, estimated && GetSheet().IsChecked(5503));
        Enable({5507, 5505}, estimated && GetSheet().IsChecked(5508));
    }
};

const RegisterForm<CKonto_Dialog> g_form(CKonto::Type, 1173);

}  // namespace
