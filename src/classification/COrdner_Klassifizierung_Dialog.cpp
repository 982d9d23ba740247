// The form of a classification folder. Its filter is set in the project's form.
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeFormView.h"
#include "resources/dialogs/Ordner_Klassifizierung.h"
#include "resources/strings/forms.h"

namespace {

class COrdner_Klassifizierung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        if (IsBlank(Dlg::Ordner_Klassifizierung::Bezeichnung))
            Refuse(Dlg::Ordner_Klassifizierung::Bezeichnung, LoadStr(Str::InputRequired));
    }
};

const RegisterForm<COrdner_Klassifizierung_Dialog> g_form(COrdner_Klassifizierung::Type,
                                                          Dlg::Ordner_Klassifizierung::Dialog);

}  // namespace
