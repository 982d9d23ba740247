#include "accounts/CAutomaticRename.h"

#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/strings/import.h"
#include "resources/strings/operations.h"
#include "resources/strings/wording.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Split.h"
#include "util/Strings.h"
#include "util/TextFiles.h"

namespace {

constexpr int LongestLine = 32000;

// The new names by account number; the last line for a number holds.
std::unordered_map<CString, CString> ReadNames(CString text) {
    text.Remove('\r');
    std::unordered_map<CString, CString> names;
    for (auto& line : SplitQuoted(text, '\n', LongestLine))
        if (CString number, name; SplitAt(line, " ", number, name) && !number.Trim().empty() && !name.Trim().empty())
            names[number] = name;
    return names;
}

const auto g_folder = Extend<COrdner_Konten>().command(Cmd::AccountsTranslate, RunAutomaticRename);

}  // namespace

void RunAutomaticRename(COrdner_Konten& folder) {
    auto& user = UserInterface::Current();
    UserInterface::FileQuestion question;
    question.Filters = {LoadStr(Str::NamesFileFilter)};
    const auto path = user.ChooseFile(question);
    if (!path) return;
    CString text;
    if (!ReadTextFileEx(*path, text)) return user.ShowMessage(FormatStr(LoadStr(Str::NamesNotRead), *path));

    const auto names = ReadNames(text);
    std::vector<CKonto*> renamed;
    ForEach<CKonto>(folder, [&](CKonto& konto) {
        if (const auto found = names.find(konto.ID); found != names.end() && found->second != konto.Bezeichnung)
            renamed.push_back(&konto);
    });
    const CString count = IntStr(static_cast<int>(renamed.size()));
    const auto describe = [&](const CKonto* konto) {
        return FormatStr(LoadStr(Str::ImportChange), {konto->ID, konto->Bezeichnung, names.at(konto->ID)});
    };
    if (!AskBeforeChanging(renamed, FormatStr(LoadStr(Str::NamesQuestion), count), describe)) return;
    {
        const BulkChange bulk(*folder.GetDocument());
        // The account's number stays, so the user is not asked whether another account has it too.
        for (auto konto : renamed)
            ChangeEntry(
                *konto, [&] { konto->Bezeichnung = names.at(konto->ID); }, ByCode);
    }
    user.ShowMessage(FormatStr(LoadStr(Str::NamesTaken), count));
}
