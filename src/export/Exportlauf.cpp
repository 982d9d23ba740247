// The run of an export: from its menu, or after the project was saved.
#include "export/Exportquellen.h"
#include "export/Exporttabelle.h"
#include "import/Import.h"
#include "platform/Resources.h"
#include "project/CProjekt.h"
#include "resources/strings/export.h"
#include "tree/CTreeDocument.h"
#include "util/Files.h"
#include "util/Jobs.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Programs.h"
#include "util/Strings.h"

namespace {

void Tell(const CString& text) { UserInterface::Current().ShowMessage(text, LoadStr(Str::ExportTitle)); }

bool IsOpenProject(const std::filesystem::path& file) {
    return std::ranges::any_of(CTreeDocument::GetOpen(), [&](auto document) {
        std::error_code missing;
        return std::filesystem::equivalent(file, ToRealPath(document->GetPathName()), missing);
    });
}

struct Ergebnis {
    int Zeilen, Unlesbar, OhneKonto;
};

Ergebnis WriteFile(CExport& definition, const CString& file) {
    const auto path = ToNewPath(file);
    if (IsOpenProject(path)) throw CFileException(LoadStr(Str::ExportOntoProject));
    // The bookings' flags may not have followed the last change yet.
    if (auto project = definition.GetRoot().As<CProjekt>()) project->ApplyFilter();
    const auto progress = UserInterface::Current().ShowProgress(LoadStr(Str::ExportTitle));
    progress->SetRange(0);
    progress->SetText(file);
    Exporttabelle table(definition, *progress);
    CDoExport run{{}, table, definition.Extra1};
    definition.ToTop(run);
    WriteFileSafely(path, table.GetText());
    return {table.CountRows(), run.Unlesbar, run.OhneKonto};
}

// Only collects the exports: their runs ask questions and wait, and the tree may change meanwhile.
struct Cafter_Save_Project : CSpider {
    std::vector<WeakEntry<CExport>> Exporte;
};

const auto g_export = Extend<CExport>().onSpider([](CExport& definition, Cafter_Save_Project& saved) {
    if (definition.bei_jedem_Speichern_des_Projektes_exportieren) saved.Exporte.emplace_back(&definition);
});

}  // namespace

void CExport::RunExport(bool fromMenu) {
    if (Dateiname.empty()) return Tell(LoadStr(Str::ExportWithoutFile));
    const CJobList::Hold hold(g_Jobs);
    const OutsideAction action = GetAction();
    Ergebnis done;
    try {
        done = WriteFile(*this, action.File);
    } catch (const CUserException&) {
        return;
    } catch (const std::exception& error) {
        return Tell(FormatStr(LoadStr(Str::ExportFailed), action.File) + "\n\n" + error.what());
    }
    CString text;
    auto add = [&](const CString& paragraph) { text += text.empty() ? paragraph : "\n\n" + paragraph; };
    if (fromMenu) add(FormatStr(LoadStr(Str::ExportWritten), {IntStr(done.Zeilen), action.File}));
    // After saving, this would be said each time; the messages list such bookings anyway.
    if (fromMenu && done.OhneKonto > 0) add(FormatStr(LoadStr(Str::ExportWithoutAccount), IntStr(done.OhneKonto)));
    if (done.Unlesbar > 0)
        add(FormatStr(LoadStr(done.Unlesbar == 1 ? Str::ExportLeftOutOne : Str::ExportLeftOutMany),
                      {action.File, IntStr(done.Unlesbar)}));
    if (Programm_nach_Export_starten &&
        !RunCommand(action.Command, Warten_nach_Programmausfuhrung, LoadStr(Str::ExportTitle)).Started)
        add(FormatStr(LoadStr(Str::ExportProgramNotStarted), action.File) + "\n\n" + action.Command);
    if (!text.empty()) Tell(text);
}

void CProjekt::AfterSaving() {
    DeleteImportedFiles(*GetDocument());
    Cafter_Save_Project saved;
    Spider(saved);
    for (auto& definition : saved.Exporte) {
        // An export without a file does nothing but say so, and needs no permission.
        const bool allowed = definition && (definition->Dateiname.empty() ||
                                            GetDocument()->GetPermissions().Ask(definition->GetAction()));
        if (allowed && definition) definition->RunExport();
    }
}
