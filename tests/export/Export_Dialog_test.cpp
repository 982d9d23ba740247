#include "controls/CTreeFormView.h"
#include "export/Exportprojekt.h"
#include "resources/dialogs/Export.h"

using namespace Dlg::Export;

TEST_F(Exporte, OnlyBookingsShowAnExtraOption) {
    for (CTreeEntry* owner : std::initializer_list<CTreeEntry*>{&GetBuchungen(), &GetKonten()}) {
        const auto form = CTreeFormView::Create(AddExport(*owner));
        auto& sheet = form->GetSheet();
        EXPECT_EQ(sheet.Get(Extra1)->isHidden(), owner == &GetKonten());
        EXPECT_TRUE(sheet.Get(Extra2)->isHidden() && sheet.Get(Extra3)->isHidden());
    }
}

TEST_F(Exporte, ChangingItInItsFormAllowsItButLookingAtItDoesNot) {
    auto& definition = AddExport(GetKonten());
    definition.bei_jedem_Speichern_des_Projektes_exportieren = definition.Programm_nach_Export_starten = true;
    const auto form = CTreeFormView::Create(definition);
    form->Commit();
    EXPECT_FALSE(Document.GetPermissions().Ask(definition.GetAction()));

    User.Files = {GetPath("new.csv"), "/my programs/send", std::nullopt};
    for (int id : {ChooseFile, ChooseProgram, ChooseFile}) Q_EMIT form->GetSheet().Clicked(id);
    form->Commit();
    EXPECT_EQ(definition.Dateiname, GetPath("new.csv"));
    EXPECT_EQ(definition.Programm, "\"/my programs/send\"");
    EXPECT_TRUE(Document.GetPermissions().Ask(definition.GetAction()));
}
