// The forms of an import, of its fields, and of their rules and extra columns.
#include "controls/CTreeFormView.h"
#include "export/Exportquellen.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Import_Feld.h"
#include "resources/dialogs/Import_aus_Textdatei.h"
#include "resources/dialogs/Nummernkreis.h"
#include "resources/dialogs/Suchtext.h"
#include "resources/dialogs/Vorzeichen.h"
#include "resources/dialogs/Zusatzspalte.h"
#include "resources/strings/bookings.h"
#include "resources/strings/import.h"
#include "resources/strings/text_files.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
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
            question.Filters = {LoadStr(Str::DataFileTypes), LoadStr(Str::ImportAllFiles)};
        }
        const auto path = UserInterface::Current().ChooseFile(question);
        if (!path) return;
        if (id != ChooseProgram) return GetSheet().SetTextNotify(Dateiname, *path);
        GetSheet().SetTextNotify(Programm, QuoteArgument(*path));
    }

    // A user who changes the import here has seen what it does, and is not asked at the next opening.
    void OnWritten() override {
        auto& import = static_cast<CImport_aus_Textdatei&>(*GetEntry());
        if (auto document = import.GetDocument()) document->GetPermissions().Grant(import.GetOutsideAction());
        FindSpalten(import);
    }

private:
    // An export gives its columns the names of the fields, so an import that reads one back gets all its columns here.
    static void FindSpalten(CImport_aus_Textdatei& import) {
        if (!import.Textdatei_enthalt_eine_Kopfzeile || std::ranges::any_of(import.Felder, &CImport_Feld::HasSource))
            return;
        const Importzeile names = ReadSpaltennamen(Ask<CDateiInfo>(import));
        // Only the columns of the program's own exports are taken: the "ID" of another program means nothing here. No
        // other program has an account number by this name. In exports without one, all columns are known, but for the
        // empty ones that a spreadsheet writes behind its table; and not all are such single words as "ID", "Date" and
        // "Amount", which others use too.
        const auto exported = Ask<CExport_AddExportfield>(import).Felder;
        const auto isExported = [&](const CString& name) {
            return name.Trimmed().empty() ||
                   std::ranges::any_of(exported, [&](auto& c) { return c->GetProperty("Feldname") == name; });
        };
        if (std::ranges::find(names, LoadStr(Str::PropertyDebitNumber)) == names.end() &&
            (!std::ranges::all_of(names, isExported) ||
             std::ranges::none_of(names, [](auto& name) { return name.Contains(" "); })))
            return;
        for (auto& field : import.Felder) {
            const auto found = std::ranges::find(names, field.Importname);
            if (found == names.end() || field.Importname.empty()) continue;
            ChangeEntry(field, [&] {
                field.Spaltenname_in_Textdatei = *found;
                field.Spalte_in_Textdatei = static_cast<int>(found - names.begin()) + 1;
            });
        }
    }
};

// A form that offers the columns of the file. Names may repeat, so it is the place in the list that gives the number.
class Spaltenwahl_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        const auto& specs = GetSheet().GetSpecs();
        const auto find = [&](const char* field) {
            return std::ranges::find(specs, CString(field), &ControlSpec::Field);
        };
        const auto name = find("Spaltenname_in_Textdatei");
        m_name = name->Id, m_number = find("Spalte_in_Textdatei")->Id;
        const QRect place = name->Place.Rect;
        GetSheet().Add({.Id = Missing,
                        .Kind = "label",
                        .Text = LoadStr(Str::ImportNoSuchColumn),
                        .Place = {{place.right() + 8, place.y(), 120, place.height()}}});
        GetSheet().Show({Missing}, false);
        connect(&GetSheet(), &ControlSheet::Chosen, this, [this](int id) {
            if (id == m_name) TakeSpalte();
        });
        GetPicker().SetChoices([this] { return GetSpalten(); });
        GetPicker().PickByPosition([this] { return std::max(StrToInt(GetSheet().GetText(m_number)), 0) - 1; });
    }

    void CheckInput() override {
        if (GetSheet().IsEntered(m_name)) return TakeSpalte();
        if (!GetSheet().IsEntered(m_number)) return;
        // Takes the name of that column too: the old name would lead back to the column that was picked before.
        const size_t column = static_cast<size_t>(StrToInt(GetSheet().GetText(m_number))) - 1;
        const auto& names = GetSpalten();
        GetSheet().SetTextNotify(m_name, column < names.size() ? names[column].Trimmed() : CString());
    }

private:
    static constexpr int Missing = 5600;

    ReferencePicker& GetPicker() const { return *GetSheet().Get<ReferencePicker>(m_name); }
    // Read each time, since the file may be edited while the form is open.
    Importzeile GetSpalten() const {
        return GetEntry() ? ReadSpaltennamen(Ask<CDateiInfo>(*GetEntry())) : Importzeile();
    }

    // A typed text means the column of that name, or else the first column whose name begins like it.
    void TakeSpalte() {
        const CString typed = GetSheet().GetText(m_name).Trimmed();
        const auto& names = GetSpalten();
        const int count = static_cast<int>(names.size()), picked = GetPicker().currentIndex();
        const auto find = [&](auto matches) {
            return static_cast<int>(std::ranges::find_if(names, matches) - names.begin());
        };
        int column = count;
        if (picked >= 0 && picked < count && names[picked].Trimmed() == typed)
            column = picked;
        else if (!typed.empty())
            column = find([&](const CString& name) { return name.Trimmed() == typed; });
        if (column == count && !typed.empty())
            column = find([&](const CString& name) { return StartsWith(name.Trimmed().Upper(), typed.Upper()); });
        GetSheet().Show({Missing}, column == count && count > 0 && !typed.empty());
        if (typed.empty() && !GetSheet().IsEntered(m_number)) GetSheet().SetTextNotify(m_number, "0");
        if (column == count) return;
        GetPicker().setCurrentIndex(column);
        GetSheet().SetTextNotify(m_name, names[column].Trimmed());
        GetSheet().SetTextNotify(m_number, IntStr(column + 1));
        HandOver();
    }

    int m_name = 0, m_number = 0;
};

const RegisterForm<CImport_aus_Textdatei_Dialog> g_import(CImport_aus_Textdatei::Type,
                                                          Dlg::Import_aus_Textdatei::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_field(CImport_Feld::Type, Dlg::Import_Feld::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_extra(CZusatzspalte::Type, Dlg::Zusatzspalte::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_sign(CVorzeichen::Type, Dlg::Vorzeichen::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_search(CSuchtext::Type, Dlg::Suchtext::Dialog);
const RegisterForm<Spaltenwahl_Dialog> g_range(CNummernkreis::Type, Dlg::Nummernkreis::Dialog);

}  // namespace
