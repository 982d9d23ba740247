// The forms of an export definition, its columns, and their conditions and rules.
#include <QCheckBox>

#include "controls/CTreeFormView.h"
#include "controls/QtText.h"
#include "export/CExport.h"
#include "export/Exportquellen.h"
#include "platform/UserInterface.h"
#include "resources/dialogs/Bedingung.h"
#include "resources/dialogs/Export.h"
#include "resources/dialogs/Export_Feld.h"
#include "resources/dialogs/Export_Textaustausch.h"
#include "resources/strings/export.h"
#include "resources/strings/text_files.h"
#include "util/Programs.h"

namespace {

using namespace Dlg::Export;

class CExport_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        GetSheet().Get<ReferencePicker>(Trennzeichen)->SetChoices([] {
            return std::vector{LoadStr(Str::SeparatorSemicolon), LoadStr(Str::SeparatorTab),
                               LoadStr(Str::SeparatorComma)};
        });
        const auto captions = Ask<CGetExportExtraoption>(*GetEntry()).Captions;
        for (auto caption = captions.begin(); int id : {Extra1, Extra2, Extra3}) {
            GetSheet().Get<QCheckBox>(id)->setText(ToQt(*caption));
            GetSheet().Show({id}, !caption++->empty());
        }
    }

    void OnButton(int id) override {
        UserInterface::FileQuestion question;
        if (id == ChooseFile) {
            // The file need not exist yet.
            question.Save = true;
            question.Filters = {LoadStr(Str::DataFileTypes), LoadStr(Str::ExportAllFiles)};
        } else {
            question.Title = LoadStr(Str::ProgramSelection);
        }
        const auto path = UserInterface::Current().ChooseFile(question);
        if (!path) return;
        if (id == ChooseFile) return GetSheet().SetTextNotify(Dateiname, *path);
        GetSheet().SetTextNotify(Programm, QuoteArgument(*path));
    }

    void OnWritten() override { static_cast<CExport*>(GetEntry())->Permit(); }
};

class CBedingung_Dialog : public CTreeFormView {
public:
    using CTreeFormView::CTreeFormView;

protected:
    void SetUp() override {
        GetSheet().Get<ReferencePicker>(Dlg::Bedingung::Beziehung)->SetChoices(CBedingung::GetBeziehungen);
    }
};

const RegisterForm<CExport_Dialog> g_export(CExport::Type, Dlg::Export::Dialog);
const RegisterForm<> g_field(CExport_Feld::Type, Dlg::Export_Feld::Dialog);
const RegisterForm<CBedingung_Dialog> g_condition(CBedingung::Type, Dlg::Bedingung::Dialog);
const RegisterForm<> g_replacement(CExport_Textaustausch::Type, Dlg::Export_Textaustausch::Dialog);

}  // namespace
