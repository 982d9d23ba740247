// The questions that booking groups ask in dialogs of their own.
#include <QDialogButtonBox>
#include <QPushButton>

#include "controls/CQuestionDialog.h"
#include "groups/CBuchungsuebernahme.h"
#include "groups/CVerzeichnis_erstellen.h"

namespace {

// Yes and No both count as an answer, so that "Ask always." is kept with either.
class CVerzeichnis_erstellen_Dialog : public CQuestionDialog {
public:
    CVerzeichnis_erstellen_Dialog(int dialog, const TypeTable& table, CVerzeichnis_erstellen* question)
        : CQuestionDialog(dialog, table, question) {
        GetButtons().clear();
        auto yes = GetButtons().addButton(QStringLiteral("Yes"), QDialogButtonBox::AcceptRole);
        GetButtons().addButton(QStringLiteral("No"), QDialogButtonBox::AcceptRole);
        connect(&GetButtons(), &QDialogButtonBox::clicked, this,
                [=](QAbstractButton* button) { question->Anlegen = button == yes; });
    }
};

const RegisterDialog<CBuchungsuebernahme> g_takeOver(2124);
const RegisterDialog<CVerzeichnis_erstellen, CVerzeichnis_erstellen_Dialog> g_createFolder(1981);

}  // namespace
