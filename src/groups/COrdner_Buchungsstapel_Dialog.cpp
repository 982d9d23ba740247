// The form of the folder of batches: the button that starts a new one.
#include "controls/CTreeFormView.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "resources/dialogs/Ordner_Buchungsstapel.h"

namespace {

class COrdner_Buchungsstapel_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void OnButton(int) override {
        if (auto folder = static_cast<COrdner_Buchungsstapel*>(GetEntry())) folder->OnNeuerBuchungsstapel();
    }
};

const RegisterForm<COrdner_Buchungsstapel_Dialog> g_form(COrdner_Buchungsstapel::Type,
                                                         Dlg::Ordner_Buchungsstapel::Dialog);

}  // namespace
