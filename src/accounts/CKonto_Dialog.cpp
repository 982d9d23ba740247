// The form of an account.
#include "accounts/Kontonummern.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Konto.h"
#include "resources/strings/accounts.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

class CKonto_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        Bind<CKonto>(Dlg::Konto::Buchungsanzahl,
                     [](const CKonto& account) { return IntStr(account.GetBuchungsanzahl()); });
        m_opened = GetAccount().GetToolTip();
    }

    // A name that a file has brought stays until the user changes it.
    void CheckInput() override {
        const CString name = GetSheet().GetText(Dlg::Konto::Bezeichnung).Trimmed();
        if (!IsBlank(Dlg::Konto::ID) || name == m_opened) return;
        if (Kontonamen(*GetAccount().GetDocument()).IsTaken(name, &GetAccount()))
            Refuse(Dlg::Konto::Bezeichnung, FormatStr(LoadStr(Str::AccountNameTaken), name));
    }

private:
    const CKonto& GetAccount() const { return static_cast<const CKonto&>(*GetEntry()); }

    CString m_opened;  // the account's number when the form was opened or, without one, its name
};

const RegisterForm<CKonto_Dialog> g_form(CKonto::Type, Dlg::Konto::Dialog);

}  // namespace
