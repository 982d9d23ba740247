// The questions that booking groups ask in dialogs of their own.
#include <QDialogButtonBox>
#include <QPushButton>

#include "controls/CQuestionDialog.h"
#include "controls/Exchange.h"
#include "controls/QtText.h"
#include "groups/CBuchungsuebernahme.h"
#include "groups/CSchatzung.h"
#include "groups/CVerzeichnis_erstellen.h"
#include "platform/Clock.h"
#include "resources/dialogs/Buchungsuebernahme.h"
#include "resources/dialogs/Schatzung.h"
#include "resources/dialogs/Verzeichnis_erstellen.h"
#include "resources/strings/wording.h"

namespace {

class CBuchungsuebernahme_Dialog : public CQuestionDialog {
public:
    CBuchungsuebernahme_Dialog(DialogId dialog, const TypeTable& table, void* question)
        : CQuestionDialog(dialog, table, question) {
        using namespace Dlg::Buchungsuebernahme;
        // A range that is switched on starts as today.
        connect(&GetSheet(), &ControlSheet::Clicked, this, [this](int id) {
            if (id != Datumsbereich || !GetSheet().IsChecked(id)) return;
            for (int date : {min__Datum, max__Datum}) GetSheet().SetText(date, ShowDate(GetCurrentTime()));
        });
    }
};

// Yes and No both count as an answer, so that "Ask always." is kept with either.
class CVerzeichnis_erstellen_Dialog : public CQuestionDialog {
public:
    CVerzeichnis_erstellen_Dialog(DialogId dialog, const TypeTable& table, CVerzeichnis_erstellen* question)
        : CQuestionDialog(dialog, table, question) {
        GetButtons().clear();
        auto yes = GetButtons().addButton(ToQt(LoadStr(Str::Yes)), QDialogButtonBox::AcceptRole);
        GetButtons().addButton(ToQt(LoadStr(Str::No)), QDialogButtonBox::AcceptRole);
        connect(&GetButtons(), &QDialogButtonBox::clicked, this,
                [=](QAbstractButton* button) { question->Anlegen = button == yes; });
    }
};

class CSchatzung_Dialog : public CQuestionDialog {
public:
    using CQuestionDialog::CQuestionDialog;

protected:
    void InitValues() override {
        CQuestionDialog::InitValues();
        // The question stands at the end of the text.
        GetSheet().Get<CMemoEdit>(Dlg::Schatzung::Info)->moveCursor(QTextCursor::End);
    }
};

const RegisterDialog<CSchatzung, CSchatzung_Dialog> g_estimate(Dlg::Schatzung::Dialog);
const RegisterDialog<CBuchungsuebernahme, CBuchungsuebernahme_Dialog> g_takeOver(Dlg::Buchungsuebernahme::Dialog);
const RegisterDialog<CVerzeichnis_erstellen, CVerzeichnis_erstellen_Dialog> g_createFolder(
    Dlg::Verzeichnis_erstellen::Dialog);

}  // namespace
