// The form of a classification, under the name of its folder.
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Klassifizierung.h"

namespace {

class CKlassifizierung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    CString GetTitle() const override {
        auto folder = GetEntry() ? GetEntry()->FindParent<COrdner_Klassifizierung>() : nullptr;
        return folder ? folder->Bezeichnung : CString();
    }
};

const RegisterForm<CKlassifizierung_Dialog> g_form(CKlassifizierung::Type, Dlg::Klassifizierung::Dialog);

}  // namespace
