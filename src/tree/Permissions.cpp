#include "tree/Permissions.h"

#include <QCryptographicHash>

#include "platform/Settings.h"
#include "platform/UserInterface.h"
#include "resources/strings/permissions.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

// Names in the settings ignore case; paths and commands don't.
CString Digest(const CString& text) {
    return QCryptographicHash::hash(QByteArray::fromStdString(text), QCryptographicHash::Sha256).toHex().toStdString();
}

CString GetSection(const CString& project) { return "Permissions\\" + Digest(project); }

// The file with the place that it leads to: a link that came with the project can make any file look like a harmless
// one.
CString DescribeFile(const CString& file) {
    namespace fs = std::filesystem;
    const fs::path named = ToRealText(file);
    fs::path real = named;
    std::error_code error;
    for (int links = 0; links < 40 && fs::is_symlink(real, error); ++links)
        real = real.parent_path() / fs::read_symlink(real, error);
    real = fs::weakly_canonical(real, error);
    return error || real == named ? file : file + " -> " + FromRealPath(real);
}

CString GetKey(const OutsideAction& action) {
    return Digest(IntStr(action.What) + Digest(DescribeFile(action.File)) + Digest(action.Command));
}

bool OnlyReads(const OutsideAction& action) { return action.What == OutsideAction::Reads && action.Command.empty(); }

}  // namespace

bool Permissions::Ask(const OutsideAction& action) {
    if (OnlyReads(action)) return true;
    const CString key = GetKey(action);
    if (!m_answers.contains(key)) {
        const Unasked unasked;
        constexpr StringId what[] = {Str::PermitReading, Str::PermitDeleting, Str::PermitWriting};
        CString question = LoadStr(what[action.What]) + "\n" + DescribeFile(action.File) + "\n\n";
        if (!action.Command.empty()) question += LoadStr(Str::PermitCommand) + "\n" + action.Command + "\n\n";
        question += LoadStr(Str::PermitQuestion);
        Keep(key, UserInterface::Current().Ask(question, UserInterface::Buttons::NoYes) == UserInterface::Answer::Yes);
    }
    return m_answers[key];
}

void Permissions::Grant(const OutsideAction& action) {
    if (!OnlyReads(action)) Keep(GetKey(action), true);
}

void Permissions::Keep(const CString& key, bool allowed) {
    m_answers[key] = allowed;
    if (!m_project.empty()) Settings::User().Set(GetSection(m_project), key, allowed ? 1 : 0);
}

void Permissions::OnOpened(const CString& project) {
    m_project = project;
    m_answers.clear();
    const CString section = GetSection(project);
    for (const CString& key : Settings::User().GetNames(section))
        m_answers[key] = Settings::User().GetInt(section, key) == 1;
}

void Permissions::OnSaved(const CString& project) {
    if (std::exchange(m_project, project) == project) return;
    Settings::User().RemoveSection(GetSection(project));
    for (const auto& [key, allowed] : m_answers) Keep(key, allowed);
}
