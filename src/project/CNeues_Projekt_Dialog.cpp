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
        GetSheet().Get<ReferencePicker>(Dlg::Neues_Projekt::Vorgabe)->SetChoices(CNeues_Projekt::GetVorgaben);
        CQuestionDialog::InitValues();
    }
};

const RegisterDialog<CNeues_Projekt, CNeues_Projekt_Dialog> g_dialog(Dlg::Neues_Projekt::Dialog);

}  // namespace
