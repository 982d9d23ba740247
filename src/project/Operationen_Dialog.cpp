// The questions before an operation on the whole project.
#include "controls/CQuestionDialog.h"
#include "controls/Exchange.h"
#include "project/CAlte_Buchungen_loeschen.h"
#include "project/CKonto_suchen_und_ersetzen.h"
#include "resources/dialogs/Alte_Buchungen_loeschen.h"
#include "resources/dialogs/Konto_suchen_und_ersetzen.h"
#include "resources/strings/operations.h"
#include "resources/strings/wording.h"
#include "tree/CTreeDocument.h"

namespace {

using namespace Dlg::Alte_Buchungen_loeschen;

class CAlte_Buchungen_loeschen_Dialog : public CQuestionDialog {
public:
    CAlte_Buchungen_loeschen_Dialog(DialogId dialog, const TypeTable& table, CAlte_Buchungen_loeschen* question)
        : CQuestionDialog(dialog, table, question), m_group(*question->Gruppe) {
        ShowOnlyWith(Eroeffnungsbuchungen_erstellen, {KontoLabel, Eroeffnungskonto, Hinweis});
    }

protected:
    bool IsInputValid() override {
        auto& sheet = GetSheet();
        if (!ReadDate(sheet.GetText(Stichtag)).IsValid()) sheet.Refuse(Stichtag, LoadStr(Str::DateRefused));
        if (sheet.IsChecked(Eroeffnungsbuchungen_erstellen) &&
            !m_group.GetDocument()->FindByName<CKonto>(m_group, sheet.GetText(Eroeffnungskonto)))
            sheet.Refuse(Eroeffnungskonto, LoadStr(Str::InvalidEntry));
        return true;
    }

private:
    const CBuchungsgruppe& m_group;
};

class CKonto_suchen_und_ersetzen_Dialog : public CQuestionDialog {
public:
    CKonto_suchen_und_ersetzen_Dialog(DialogId dialog, const TypeTable& table, CKonto_suchen_und_ersetzen* question)
        : CQuestionDialog(dialog, table, question), m_selected(*question->Ausgewahlt) {}

protected:
    bool IsInputValid() override {
        using namespace Dlg::Konto_suchen_und_ersetzen;
        auto& sheet = GetSheet();
        if (sheet.GetText(Suchtext).Trimmed().empty()) sheet.Refuse(Suchtext, LoadStr(Str::InvalidEntry));
        if (!m_selected.GetDocument()->FindByName<CKonto>(m_selected, sheet.GetText(Ersatztext)))
            sheet.Refuse(Ersatztext, LoadStr(Str::InvalidEntry));
        return true;
    }

private:
    const CTreeEntry& m_selected;
};

const RegisterDialog<CAlte_Buchungen_loeschen, CAlte_Buchungen_loeschen_Dialog> g_yearEnd(Dialog);
const RegisterDialog<CKonto_suchen_und_ersetzen, CKonto_suchen_und_ersetzen_Dialog> g_replace(
    Dlg::Konto_suchen_und_ersetzen::Dialog);

}  // namespace
