// The example's books with a group "Bank", and short ways to set up an import and run it on a text.
#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <fstream>

#include "Beispielprojekt.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/UserInterface.h"
#include "resources/menus.h"

class Importe : public testing::Test, protected Beispielprojekt {
protected:
    Importe() {
        Change(Bank, [&] { Bank.Bezeichnung = "Bank"; });
    }

    // The properties that are named get the columns 1, 2, …
    CImport_aus_Textdatei& Define(CTreeEntry& owner, const CString& properties = {}) {
        EXPECT_TRUE(owner.OnCommand(Cmd::NewImport_aus_Textdatei));
        auto& import = static_cast<CImport_aus_Textdatei&>(owner.GetChildArray("Import aus Textdatei")->At(0));
        import.Dateiname = Path;
        for (int column = 0; auto& name : SplitNames(properties)) Feld(import, name).Spalte_in_Textdatei = ++column;
        return import;
    }
    static CImport_Feld& Feld(CImport_aus_Textdatei& import, const CString& name) {
        for (auto& field : import.Felder)
            if (field.Importname == name) return field;
        throw std::logic_error("no field " + name);
    }
    template <class T>
    static T& Add(CImport_Feld& field, int column) {
        auto& child = *InsertNew<T>(field, {.Index = -1});
        child.Spalte_in_Textdatei = column;
        return child;
    }
    void Write(const std::string& text) const { std::ofstream(Path) << text; }
    // Runs the import on this text, and returns what the user is told.
    CString Run(CImport_aus_Textdatei& import, const std::string& text) {
        Write(text);
        return Run(import);
    }
    CString Run(CImport_aus_Textdatei& import) {
        User.Said.clear(), User.Answers = {Says, Says}, Asked.clear();
        import.OnCommand(Cmd::ImportRun);
        for (size_t left = User.Answers.size(); left < 2; ++left)
            Asked += User.Said.at(0), User.Said.erase(User.Said.begin());
        EXPECT_LE(User.Said.size(), 1u);
        return User.Said.empty() ? CString() : User.Said[0];
    }
    // These properties of each entry, as "a|b; a|b".
    template <class T>
    static CString Show(const ChildList<T>& entries, const CString& properties) {
        CString text;
        for (auto& entry : entries)
            for (int i = 0; auto& name : SplitNames(properties))
                text += (i++ ? "|" : text.empty() ? "" : "; ") + entry.GetProperty(name);
        return text;
    }
    ChildList<CBuchung>& Imported() { return Bank.Buchungsgruppen.First()->Buchungen; }

    ScriptedUser User;
    // The answer to whether bookings that are there may change, and to whether they may come a second time.
    UserInterface::Answer Says = UserInterface::Answer::Yes;
    CString Asked;
    QTemporaryDir Temporary;
    const CString Folder = Temporary.path().toStdString() + "/", Path = Folder + "auszug.csv";
    CBuchungsgruppe& Bank = *InsertNew<CBuchungsgruppe>(GetBuchungen());
};
