// The forms of a report, its texts and its elements.
#include "controls/CTreeFormView.h"
#include "controls/Look.h"
#include "reports/CBericht_.h"
#include "reports/CBerichtstext.h"
#include "reports/CKonto_Gegenuberstellung.h"
#include "reports/CKonto_Summe.h"
#include "reports/CKontoauswertung.h"
#include "resources/dialogs/Bericht_.h"
#include "resources/dialogs/Berichtstext.h"
#include "resources/dialogs/Konto_Gegenuberstellung.h"
#include "resources/dialogs/Konto_Summe.h"
#include "resources/dialogs/Kontoauswertung.h"

namespace {

class CBerichtstext_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    // The text is shown in the font of the preview.
    void SetUp() override { GetSheet().Get(Dlg::Berichtstext::Text)->setFont(GetFont(0, true)); }
};

class CKontoauswertung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    // The note explains, and is no warning.
    void SetUp() override { SetBkColor(*GetSheet().Get(Dlg::Kontoauswertung::Hinweis), GetColors().Row); }
};

const RegisterForm<> g_report(CBericht_::Type, Dlg::Bericht_::Dialog);
const RegisterForm<CBerichtstext_Dialog> g_text(CBerichtstext::Type, Dlg::Berichtstext::Dialog);
const RegisterForm<CKontoauswertung_Dialog> g_evaluation(CKontoauswertung::Type, Dlg::Kontoauswertung::Dialog);
const RegisterForm<> g_sum(CKonto_Summe::Type, Dlg::Konto_Summe::Dialog);
const RegisterForm<> g_comparison(CKonto_Gegenuberstellung::Type, Dlg::Konto_Gegenuberstellung::Dialog);

}  // namespace
