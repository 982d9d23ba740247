#include "accounts/CAutomaticRename.h"

#include "platform/UserInterface.h"
#include "resources/menus.h"
#include "resources/strings/operations.h"
#include "resources/strings/wording.h"
#include "tree/Changes.h"
#include "util/Numbers.h"
#include "util/Split.h"
#include "util/Strings.h"
#include "util/TextFiles.h"

namespace {

constexpr int LongestLine = 32000;

// By number; the last line for one holds.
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
    int count = 0;
    {
        const BulkChange bulk(*folder.GetDocument());
        ForEach<CKonto>(folder, [&](CKonto& konto) {
            const auto found = names.find(konto.ID);
            if (found == names.end()) return;
            // Its number stays, so nobody is asked whether another account has it too.
            count += ChangeEntry(
                konto, [&] { konto.Bezeichnung = found->second; }, ByCode);
        });
    }
    user.ShowMessage(FormatStr(LoadStr(Str::NamesTaken), IntStr(count)));
}
