// The dialog "New project".
#include "controls/CQuestionDialog.h"
#include "project/CNeues_Projekt.h"
#include "resources/dialogs/Neues_Projekt.h"

namespace {

class CNeues_Projekt_Dialog : public CQuestionDialog {
public:
    using CQuestionDialog::CQuestionDialog;

protected:
    void InitValues() override {
        auto picker = GetSheet().Get<ReferencePicker>(Dlg::Neues_Projekt::Vorgabe);
        picker->SetChoices(CNeues_Projekt::GetVorgaben);
        // It looks like the place for the new project's name.
        picker->GetEdit().setReadOnly(true);
        CQuestionDialog::InitValues();
    }
};

const RegisterDialog<CNeues_Projekt, CNeues_Projekt_Dialog> g_dialog(Dlg::Neues_Projekt::Dialog);

}  // namespace
