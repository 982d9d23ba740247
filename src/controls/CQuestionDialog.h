// The dialog of a question that entries ask by ShowDialog. The question's table names its fields, and
// resources/dialogs/ their controls. One line gives a question its dialog:
//
//     const RegisterDialog<CBuchungsuebernahme> g_dialog(Dlg::Buchungsuebernahme::Dialog);
#pragma once

#include "controls/CDialogEx.h"
#include "controls/ControlSheet.h"
#include "platform/UserInterface.h"
#include "tree/TypeTable.h"
#include "util/Registry.h"

class CQuestionDialog : public CDialogEx {
    Q_OBJECT

public:
    CQuestionDialog(DialogId dialog, const TypeTable& table, void* question);

protected:
    void InitValues() override;
    void accept() override;
    ControlSheet& GetSheet() const { return *m_sheet; }
    // These controls are there only while the check box is ticked; the dialog's height follows.
    void ShowOnlyWith(int box, const std::vector<int>& controls);

private:
    const Field* GetField(const ControlSpec& spec) const;

    const TypeTable& m_table;
    void* m_question;
    ControlSheet* m_sheet;
};

template <class Question>
inline bool g_hasDialog = false;

template <class Question, class Dialog = CQuestionDialog>
struct RegisterDialog {
    explicit RegisterDialog(DialogId dialog, std::source_location where = std::source_location::current()) {
        if (std::exchange(g_hasDialog<Question>, true)) NoteSlip("The question's dialog is registered twice", where);
        DialogFor<Question>() = [dialog](Question& question) {
            return Dialog(dialog, Question::Type, &question).DoModal() == CDialogEx::Ok;
        };
    }
};
