// The same work on the example, with and without the English module, leaves the same files.
#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <fstream>
#include <map>
#include <set>

#include "Answering.h"
#include "accounts/CKonto.h"
#include "export/CExport.h"
#include "import/CImport_aus_Textdatei.h"
#include "platform/Clock.h"
#include "platform/Resources.h"
#include "project/CAlte_Buchungen_loeschen.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "templates/CMuster.h"
#include "templates/Musterbuchung.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Paths.h"

namespace {

namespace fs = std::filesystem;

template <class T>
std::vector<T*> GetAll(CTreeEntry& root) {
    std::vector<T*> all;
    ForEach<T>(root, [&](T& entry) { all.push_back(&entry); });
    return all;
}

// Runs every "New …" command of the entry, and adds the kinds that only files bring.
void MakeChildren(CTreeEntry& entry) {
    for (auto& list : entry.GetType().GetLists()) {
        for (auto& kind : list.Kinds)
            if (kind.GetId()) entry.OnCommand(kind.GetId());
        for (auto type : EntryType::GetAll())
            if (list.Stored && !type->IsAbstract() && list.MayHold(*type)) InsertChild(entry, list, type->Create());
    }
}

// Makes the children once for each kind of entry, in the example's own entry where there is one: that has something to
// export.
void MakeEveryKind(CTreeEntry& root) {
    std::set<const EntryType*> done;
    for (std::vector<CTreeEntry*> next = {&root}; !next.empty();) {
        std::vector<CTreeEntry*> unseen;
        auto collect = [&] {
            ForEachTreeEntry(root, [&](CTreeEntry& entry) {
                if (done.insert(&entry.GetType()).second) unseen.push_back(&entry);
                return true;
            });
        };
        collect();
        for (auto entry : next) MakeChildren(*entry);
        collect();
        next = unseen;
    }
    EXPECT_GE(done.size(), 58u);
}

std::map<std::string, std::string> KeepBooks(const CString& folder) {
    const ManualClock clock({2026, 12, 1, 12, 0, 0});
    ScriptedUser user;
    user.Answers.assign(20, UserInterface::Answer::Yes);
    fs::create_directory(folder.c_str());
    CTreeDocument document;
    EXPECT_TRUE(document.ReadAsTemplate(GetProgramDirectory() + "Example.pek"));
    EXPECT_TRUE(document.OnSaveDocument(folder + "books.xpek"));
    auto& project = document.GetRoot<CProjekt>();
    auto& bookings = *GetAll<CBuchungsgruppe>(project).front()->GetParent();
    auto newGroup = [&]() -> auto& { return *InsertNew<CBuchungsgruppe>(bookings); };

    ChangeEntry(project, [&] { project.Datumsbereich = true, project.max__Datum = {2026, 12, 31}; });
    for (auto konto : GetAll<CKonto>(project)) ChangeEntry(*konto, [&] { konto->Schatzwert_erstellen = true; });
    newGroup().OnCommand(Cmd::GroupEstimate);

    auto& group = newGroup();
    for (auto muster : GetAll<CMuster>(project)) MusterEinfuegen(*muster, &group);
    EXPECT_FALSE(group.Buchungen.IsEmpty());
    for (int command : {Cmd::BookingAsTemplate, Cmd::BookingReverse}) group.Buchungen.First()->OnCommand(command);
    group.OnCommand(Cmd::GroupAsBookmark);
    GetAll<CKonto>(project).back()->OnCommand(Cmd::AccountAsBookmark);

    const Answering<CAlte_Buchungen_loeschen> yearEnd([&](auto& choice) {
        choice.Stichtag = {2026, 3, 1}, choice.Eroeffnungsbuchungen_erstellen = true;
        choice.Eroeffnungskonto = GetAll<CKonto>(project).back()->GetTitle();
        return true;
    });
    DeleteOldBookings(newGroup());

    MakeEveryKind(project);
    // The rules are applied, and what is wrong with a booking is stored with it.
    for (auto booking : GetAll<CBuchung>(project)) booking->ApplyRegeln(), booking->PrepareDisplay();

    // Every export runs, and the imports beside it read its file again.
    for (int number = 0; auto exporter : GetAll<CExport>(project)) {
        const CString file = folder + std::to_string(++number) + ".txt";
        ChangeEntry(*exporter, [&] { exporter->Dateiname = file, exporter->Kopfzeile_erstellen = true; });
        exporter->RunExport();
        EXPECT_TRUE(fs::exists(file.c_str()));
        for (auto import : GetAll<CImport_aus_Textdatei>(*exporter->GetParent())) {
            if (import->GetParent() != exporter->GetParent()) continue;
            ChangeEntry(*import, [&] { import->Dateiname = file, import->Textdatei_enthalt_eine_Kopfzeile = true; });
            import->OnCommand(Cmd::ImportRun);
        }
    }
    EXPECT_TRUE(document.Save() && document.SaveCopy(folder + "copy.pek"));
    document.OnCloseDocument();

    std::map<std::string, std::string> files;
    for (auto& file : fs::directory_iterator(folder.c_str()))
        files[file.path().filename()] = (std::stringstream() << std::ifstream(file.path()).rdbuf()).str();
    fs::remove_all(folder.c_str());
    return files;
}

TEST(EnglishModule, GetsIntoNoProjectAndNoExport) {
    const QTemporaryDir home;
    const CString folder = home.path().toStdString() + "/books/";
    const auto builtIn = KeepBooks(folder);
    ASSERT_TRUE(LoadLanguageModule(ToRealPath(GetProgramDirectory() + "language/english.rcc")));
    auto english = KeepBooks(folder);
    UnloadLanguageModule();
    EXPECT_EQ(english.size(), builtIn.size());
    for (auto& [name, bytes] : builtIn) EXPECT_TRUE(english[name] == bytes) << name;
}

}  // namespace
