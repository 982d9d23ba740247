// The form of a classification folder. Its filter is set in the project's form.
#include "classification/COrdner_Klassifizierung.h"
#include "controls/CTreeFormView.h"
#include "platform/Resources.h"

namespace {

class COrdner_Klassifizierung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void CheckInput() override {
        if (GetSheet().GetText(5501).Trimmed().empty()) Refuse(5501, LoadStringResource(19019));
    }
};

const RegisterForm<COrdner_Klassifizierung_Dialog> g_form(COrdner_Klassifizierung::Type, 1697);

}  // namespace
