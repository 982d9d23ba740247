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
        // The picker looks like the place for the new project's name, so it takes no typing, and a click anywhere opens
        // the list.
        picker->GetEdit().setReadOnly(true);
        picker->GetEdit().setAttribute(Qt::WA_TransparentForMouseEvents);
        CQuestionDialog::InitValues();
    }
};

const RegisterDialog<CNeues_Projekt, CNeues_Projekt_Dialog> g_dialog(Dlg::Neues_Projekt::Dialog);

}  // namespace
