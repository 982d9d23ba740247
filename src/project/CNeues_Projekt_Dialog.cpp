// The dialog "New project".
#include "controls/CQuestionDialog.h"
#include "project/CNeues_Projekt.h"

namespace {

constexpr int Specification = 1000;

class CNeues_Projekt_Dialog : public CQuestionDialog {
public:
    using CQuestionDialog::CQuestionDialog;

protected:
    void InitValues() override {
        GetSheet().Get<ReferencePicker>(Specification)->SetChoices(CNeues_Projekt::GetVorgaben);
        CQuestionDialog::InitValues();
    }
};

const RegisterDialog<CNeues_Projekt, CNeues_Projekt_Dialog> g_dialog(11113);

}  // namespace
