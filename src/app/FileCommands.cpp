// Opening, saving and closing projects, and leaving the program.
#include "app/CMainFrame.h"
#include "app/FrameCommands.h"
#include "app/ProjectWindow.h"
#include "platform/UserInterface.h"
#include "project/CNeues_Projekt.h"
#include "resources/menus.h"
#include "resources/strings/files.h"
#include "resources/strings/frame.h"
#include "resources/strings/import.h"
#include "tree/CTreeDocument.h"
#include "tree/ProjectFile.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/RecentFiles.h"
#include "util/Strings.h"

namespace {

FrameCommand WithProject(int command, std::function<void(ProjectWindow&)> run) {
    return {command, [run] { run(*g_pMainFrame->GetActiveProject()); },
            [](CCmdUI& state) { state.Enable(g_pMainFrame->GetActiveProject() != nullptr); }};
}

void NewProject() {
    CNeues_Projekt choice;
    if (!ShowDialog(choice)) return;
    auto document = std::make_unique<CTreeDocument>();
    const bool filled = choice.Create(*document);
    auto& project = g_pMainFrame->AddProject(std::move(document));
    // The user names the new project's file at once.
    if (filled) project.GetDocument().SaveAs(choice.GetExtension());
}

void ConvertToXml(ProjectWindow& project) {
    const CString xml = ".xpek";
    auto question = GetFileQuestion(project.GetDocument(), xml);
    question.Extension = {};  // the extension is added below, where it also replaces ".pek"
    question.Filters = {LoadStr(Str::ConvertToXmlFilter)};
    const auto typed = UserInterface::Current().ChooseFile(question);
    if (!typed) return;
    // The extension decides the format. What follows a dot in "Books 1.2024" is part of the name.
    CString path = *typed;
    if (const CString extension = GetFileExtension(path).Lower(); extension != xml) {
        path = extension == ".pek" ? ChangeExtension(path, xml) : path + xml;
        // The dialog has asked only about the name that was typed.
        std::error_code error;
        const Unasked unasked;
        if (std::filesystem::exists(ToNewPath(path), error) && !AskYesNo(FormatStr(LoadStr(Str::AskReplaceFile), path)))
            return;
    }
    project.GetDocument().SaveCopy(path);
}

void OpenProject() {
    UserInterface::FileQuestion question;
    question.Folder = g_Options.Verzeichnis_Projekte;
    question.Filters = {LoadStr(Str::AllProjectsFilter), LoadStr(Str::ProjectFilter), LoadStr(Str::XmlProjectFilter),
                        LoadStr(Str::ImportAllFiles)};
    if (const auto path = UserInterface::Current().ChooseFile(question)) g_pMainFrame->OpenDocumentFile(*path);
}

std::vector<FrameCommand> RecentFileCommands() {
    std::vector<FrameCommand> commands;
    for (int command = Cmd::RecentFile1; IsRecentFileCommand(command); ++command) {
        const size_t i = command - Cmd::RecentFile1;
        commands.push_back({command, [i] { g_pMainFrame->OpenDocumentFile(GetRecentFiles().at(i)); },
                            [i](CCmdUI& state) {
                                std::vector<CString> files = GetRecentFiles();
                                if (i >= files.size()) return;
                                files[i].Replace("&", "&&");
                                state.Enable();
                                state.SetText(FormatStr("&%1 %2", {CString(std::to_string(i + 1)), files[i]}));
                            }});
    }
    return commands;
}

const FrameCommands g_recentFiles(RecentFileCommands());
const FrameCommands g_commands({
    {Cmd::NewProject, NewProject},
    {Cmd::OpenExample, [] { g_pMainFrame->OpenExample(); }},
    {Cmd::OpenProject, OpenProject},
    {Cmd::ConvertToXml, [] { ConvertToXml(*g_pMainFrame->GetActiveProject()); },
     [](CCmdUI& state) {
         const ProjectWindow* project = g_pMainFrame->GetActiveProject();
         state.Enable(project && GetFileExtension(project->GetDocument().GetPathName()).Lower() != ".xpek");
     }},
    WithProject(Cmd::CloseProject, [](ProjectWindow& project) { g_pMainFrame->CloseProject(project); }),
    WithProject(Cmd::Save, [](ProjectWindow& project) { project.GetDocument().Save(); }),
    WithProject(Cmd::SaveAs, [](ProjectWindow& project) { project.GetDocument().SaveAs(); }),
    {Cmd::Exit, [] { g_pMainFrame->close(); }},
});

}  // namespace

bool IsRecentFileCommand(int command) { return command >= Cmd::RecentFile1 && command <= Cmd::RecentFile8; }
