// The forms of an import, of its fields, and of their rules and extra columns.
#include "controls/CTreeFormView.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Import_Feld.h"
#include "resources/dialogs/Import_aus_Textdatei.h"
#include "resources/dialogs/Nummernkreis.h"
#include "resources/dialogs/Suchtext.h"
#include "resources/dialogs/Vorzeichen.h"
#include "resources/dialogs/Zusatzspalte.h"
#include "resources/strings/import.h"
#include "resources/strings/text_files.h"
#include "tree/CTreeDocument.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Programs.h"
#include "util/Strings.h"

namespace {

class CImport_aus_Textdatei_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        GetSheet()
            .Get<ReferencePicker>(Dlg::Import_aus_Textdatei::Trennzeichen)
            ->SetChoices(CImport_aus_Textdatei::GetTrennzeichenNamen);
    }

    void OnButton(int id) override {
        using namespace Dlg::Import_aus_Textdatei;
        UserInterface::FileQuestion question;
        if (id == ChooseProgram) {
            question.Title = LoadStr(Str::ProgramSelection);
        } else {
            question.Folder = GetFileDirectory(GetSheet().GetText(Dateiname));
            const CString filter = LoadStr(Str::TextFileFilter);
            question.Filters = {filter.Left(filter.Find('|')), LoadStr(Str::ImportOtherFiles),
                                LoadStr(Str::ImportAllFiles)};
        }
        const auto path = UserInterface::Current().ChooseFile(question);
        if (!path) return;
        if (id != ChooseProgram) return GetSheet().SetTextNotify(Dateiname, *path);
        GetSheet().SetTextNotify(Programm, QuoteArgument(*path));
    }

    // Who changes the import here has seen what it does, and is not asked at the next opening.
    void OnWritten() override {
        auto& import = static_cast<CImport_aus_Textdatei&>(*GetEntry());
        if (auto document = import.GetDocument()) document->GetPermissions().Grant(import.GetOutsideAction());
    }
};

// A form that offers the columns of the file. Names may repeat, so it is the place in the list that gives the number.
class Spaltenwahl_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        auto picker = GetSheet().Get<ReferencePicker>(FindControl("Spaltenname_in_Textdatei"));
        const int number = FindControl("Spalte_in_Textdatei");
        picker->SetChoices([this] {
            if (m_names.empty() && GetEntry()) m_names = ReadSpaltennamen(Ask<CDateiInfo>(*GetEntry()));
            return m_names;
        });
        picker->PickByPosition([this, number] { return std::max(StrToInt(GetSheet().GetText(number)), 0) - 1; });
        connect(picker, &QComboBox::textActivated, this, [this, picker, number] {
            GetSheet().SetTextNotify(number, IntStr(picker->currentIndex() + 1));
            HandOver();
        });
    }

private:
    int FindControl(const CString& field) const {
        return std::ranges::find(GetSheet().GetSpecs(), field, &ControlSpec::Field)->Id;
    }
    Importzeile m_names;
};

const RegisterForm<CImport_aus_Textdatei_Dialog> g_import(CImport_aus_Textdatei::Type,
                                                          Dlg::Import_aus_Textdatei::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_field(CImport_Feld::Type, Dlg::Import_Feld::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_extra(CZusatzspalte::Type, Dlg::Zusatzspalte::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_sign(CVorzeichen::Type, Dlg::Vorzeichen::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_search(CSuchtext::Type, Dlg::Suchtext::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_range(CNummernkreis::Type, Dlg::Nummernkreis::Dialog);

}  // namespace
