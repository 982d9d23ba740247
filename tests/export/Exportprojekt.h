// The association's books with a folder to export to.
#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "Beispielprojekt.h"
#include "export/CExport.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "util/Files.h"
#include "util/Paths.h"

class Exporte : public testing::Test, protected Beispielprojekt {
protected:
    CString GetPath(const CString& name) const { return Folder.path().toStdString() + "/" + name; }
    CString Read(const CString& name) const { return ReadWholeFile(ToRealPath(GetPath(name))); }

    // Without names of columns, the export keeps those that it starts with.
    CExport& AddExport(CTreeEntry& owner, const CString& columns = {}, const CString& file = "out.txt") {
        auto& definition = *InsertNew<CExport>(owner, {.Index = -1});
        definition.Dateiname = GetPath(file);
        if (columns.empty()) return definition;
        while (!definition.Felder.IsEmpty()) DeleteEntry(definition.Felder[0]);
        for (auto& name : SplitNames(columns)) InsertNew<CExport_Feld>(definition, {.Index = -1})->Feldname = name;
        return definition;
    }
    CString Export(CExport& definition) {
        definition.OnCommand(Cmd::ExportRun);
        return ReadWholeFile(ToRealPath(definition.Dateiname));
    }

    QTemporaryDir Folder;
    ScriptedUser User;
};
