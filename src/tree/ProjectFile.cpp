// Project files: opening, saving and the backup.
#include "tree/ProjectFile.h"

#include <tinyxml2.h>

#include "platform/CArchive.h"
#include "platform/Settings.h"
#include "resources/strings/files.h"
#include "tree/CTreeDocument.h"
#include "tree/EmergencyCopy.h"
#include "tree/EntryType.h"
#include "tree/Observers.h"
#include "tree/Panes.h"
#include "tree/ProjectRoot.h"
#include "util/Dates.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Jobs.h"
#include "util/LargePages.h"
#include "util/Options.h"
#include "util/RecentFiles.h"
#include "util/Strings.h"

namespace fs = std::filesystem;

namespace {

constexpr int32_t FormatNumber = 1;
constexpr const char* RootTag = "Projekt";

bool IsXml(const CString& path) {
    const CString extension = GetFileExtension(path).Lower();
    return extension == ".xpek" || extension == ".tmp_xpek" || extension == ".xbak";
}
// A backup that is opened itself gets other names for its copies: it must neither take those of the project that it
// belongs to, nor be its own backup.
CString GetNameBeside(const CString& path, const CString& extension) {
    const CString own = GetFileExtension(path).Lower();
    return own.IsEmpty() || own == ".pek" || own == ".xpek" ? ChangeExtension(path, extension) : path + "." + extension;
}
CString GetBackupName(const CString& path) { return GetNameBeside(path, IsXml(path) ? "xbak" : "bak"); }

void WriteRecord(CTreeEntry& root, const ByteSink& put) {
    CArchive archive(put);
    archive << FormatNumber;
    root.Serialize(archive);
    archive.Flush();
}

void ReadRecord(CTreeEntry& root, std::string_view bytes) {
    CArchive archive(bytes);
    int32_t format;
    archive >> format;
    if (format != FormatNumber)
        archive.Refuse("It has the unknown format " + std::to_string(format) + ": was it written by a newer program?");
    root.Serialize(archive);
    if (archive.GetRemaining() > 0) archive.Refuse("There is more than belongs to the project");
}

class XmlFile : public tinyxml2::XMLPrinter {
public:
    explicit XmlFile(const ByteSink& put) : m_put(put) {}
    void Flush() {
        m_put(m_text);
        m_text.clear();
    }

private:
    using XMLPrinter::Write;
    void Write(const char* text, size_t length) override { m_text.append(text, length); }
    void Putc(char character) override { m_text += character; }
    // Every element stands in a line of its own.
    void PrintSpace(int depth) override {
        // Refuses what the reader would refuse: it takes only so many elements inside one another, the document itself
        // being one.
        if (depth + 2 >= TINYXML2_MAX_ELEMENT_DEPTH)
            throw CFileException(
                "The entries lie too deep inside one another for this format. A file of the format \".pek\" can hold "
                "them.");
        if (m_text.size() >= 1 << 18) Flush();
        m_text.append(static_cast<size_t>(depth) * 4, ' ');
    }

    const ByteSink& m_put;
    std::string m_text;
};

void WriteXml(const CTreeEntry& root, const ByteSink& put) {
    XmlFile file(put);
    file.PushDeclaration("xml version=\"1.0\" ");
    file.OpenElement("Root");
    root.WriteXML(file, RootTag);
    file.CloseElement();
    file.Flush();
}

void ReadXml(CTreeEntry& root, std::string_view bytes) {
    tinyxml2::XMLDocument document;
    if (document.Parse(bytes.data(), bytes.size()) != tinyxml2::XML_SUCCESS)
        throw CFileException("Line " + std::to_string(document.ErrorLineNum()) + " is no valid XML (" +
                             document.ErrorName() + ").");
    const auto top = document.RootElement();
    const auto element = top ? top->FirstChildElement(RootTag) : nullptr;
    if (!element) throw CFileException("It holds no element \"Projekt\".");
    root.ReadXML(*element);
}

// Gives a copy the rights of its file, so that nobody can read more than before. But the next copy has to replace this
// one, and some file systems know no rights.
void SetRights(const fs::path& copy, const fs::path& file) {
    std::error_code error;
    const fs::file_status status = fs::status(file, error);
    if (fs::exists(status)) fs::permissions(copy, status.permissions() | fs::perms::owner_write, error);
}

// The backup is the old file itself under another name: saving then replaces only the file under the first name.
void MakeBackup(const fs::path& file, const fs::path& backup) {
    const fs::path real = fs::canonical(file), beside = backup.native() + "~";
    std::error_code error;
    fs::remove(beside, error);
    fs::create_hard_link(real, beside, error);
    if (error) WriteFileSafely(beside, ReadWholeFile(real), [&](const fs::path& copy) { SetRights(copy, real); });
    fs::rename(beside, backup, error);
    // Needed after success, too: renaming does nothing where a killed save has made the backup already.
    fs::remove(beside);
    if (error) throw CFileException("No backup " + FromRealPath(backup) + ": " + FromUtf8(error.message()));
}

// Whether somebody else has written the project's file since it was last read or written here: on another computer, or
// by copying something over it.
bool IsForeign(const fs::path& file, const CString& project, const FileLock* lock) {
    return lock && file == ToNewPath(project) && !lock->Version.IsStill(file);
}
bool AskReplaceVersion(const CString& path) {
    const CString question =
        FormatStr(LoadStr(Str::AskReplaceVersion), {path, DateTimeStr(GetFileModificationTime(path))});
    return UserInterface::Current().Ask(question, UserInterface::Buttons::NoYes) == UserInterface::Answer::Yes;
}

// Shows what stops the operation, unless the user knows it already.
bool Attempt(const CString& failure, const std::function<void()>& operation) {
    try {
        operation();
        return true;
    } catch (const CUserException&) {
    } catch (const std::exception& error) {
        const Unasked unasked;
        UserInterface::Current().ShowMessage(failure + "\n" + error.what());
    }
    return false;
}

// Escape opens nothing and keeps the copy.
bool AskRestore(const CString& question) {
    const Unasked unasked;
    const auto answer = UserInterface::Current().Ask(question, UserInterface::Buttons::YesNoCancel);
    if (answer == UserInterface::Answer::Cancel) throw CUserException();
    return answer == UserInterface::Answer::Yes;
}
bool AskRestoreOwn(const CString& project) {
    return AskRestore(FormatStr(LoadStr(Str::AskRestoreUnsaved), project, FormatStyle::Printf));
}
// A copy without a note may be all that is left of somebody else's work: when the user refuses it, it stays, and is not
// asked about again. Null unless it is to be restored.
std::unique_ptr<EmergencyCopy> AskRestoreTheirs(const CString& project) {
    const CString file = GetCopyName(project), refused = "Refused copies";
    auto copy = std::make_unique<EmergencyCopy>(project);
    try {
        copy->Theirs = FileVersion(ToNewPath(file));
    } catch (const std::exception&) {
        return {};  // there is none
    }
    const CString name = std::to_string(copy->Theirs.Checksum), time = DateTimeStr(GetFileModificationTime(file));
    if (Settings::User().Has(refused, name)) return {};
    if (AskRestore(FormatStr(LoadStr(Str::AskRestoreTheirs), {project, time}))) return copy;
    Settings::User().Set(refused, name, 1);
    return {};
}

std::unique_ptr<Progress> ShowProgress(StringId text, const CString& path) {
    return UserInterface::Current().ShowProgress(FormatStr(LoadStr(text), path));
}

}  // namespace

CString GetCopyName(const CString& project) { return GetNameBeside(project, IsXml(project) ? "tmp_xpek" : "tmp_pek"); }

void CTreeDocument::Read(const CString& path) {
    auto root = m_root->GetType().Create();
    const std::string bytes = ReadWholeFile(ToRealPath(path));
    PrepareHeap(bytes.size() * 10);  // more than the entries, their balances and a parsed XML text take
    try {
        IsXml(path) ? ReadXml(*root, bytes) : ReadRecord(*root, bytes);
    } catch (const std::exception& error) {
        throw CFileException(path + ": " + error.what());
    }
    SetRootEntry(std::move(root));
    if (auto project = dynamic_cast<ProjectRoot*>(m_root.get())) project->AfterReading();
}

void CTreeDocument::Write(const CString& path, bool replacesProject,
                          const EmergencyCopy::BeforeReplace& beforeReplace) {
    FollowRenames();
    const fs::path file = ToNewPath(path), project = ToRealPath(m_path);
    const bool isProject = m_lock && m_lock->Holds(file);
    replacesProject |= isProject;
    std::optional<FileLock> target;
    if (!isProject) target.emplace(file);

    std::shared_ptr<FileLock> lock;
    const auto make = [&](const ByteSink& put) { IsXml(path) ? WriteXml(*m_root, put) : WriteRecord(*m_root, put); };
    WriteFileSafely(file, make, [&](const fs::path& written) {
        if (replacesProject) {
            if ((!(m_backupMade && isProject) || IsForeign(file, m_path, m_lock.get())) && fs::exists(file))
                MakeBackup(file, ToNewPath(GetBackupName(path)));
            lock = std::make_shared<FileLock>(written);
            lock->Version = FileVersion(written);
        } else {
            SetRights(written, project);
        }
        if (beforeReplace) beforeReplace(FileVersion(written));
    });
    if (replacesProject) {
        m_lock = std::move(lock);
        m_backupMade = true;
    }
}

bool CTreeDocument::OnOpenDocument(const CString& path) {
    return Attempt("The project can't be opened. Its file stays as it is.", [&] {
        const CJobList::Hold hold(g_Jobs);
        const CString file = FromRealPath(fs::absolute(ToRealPath(path)));
        auto copy = EmergencyCopy::FindLeft(file);
        auto lock = std::make_shared<FileLock>(ToRealPath(file));
        const bool isOwn = copy != nullptr;
        const bool restore = isOwn ? AskRestoreOwn(file) : (copy = AskRestoreTheirs(file)) != nullptr;
        // Escape does not get here: the project stays in the list by which the next start finds unsaved work.
        if (!restore && GetPathType(file) <= PathMissing) RemoveRecentFile(path);
        const auto read = [&](const CString& from) {
            const auto progress = ShowProgress(Str::Loading, file);
            Read(from);
        };
        const bool restored = restore && Attempt("The unsaved work can't be read. It stays where it is.",
                                                 [&] { read(isOwn ? copy->GetFile() : GetCopyName(file)); });
        if (restored) {
            lock->Version = copy->Origin;
            m_copy = std::move(copy);
        } else {
            // A refused copy is deleted also when the project's file has gone: else each start would offer it again.
            if (isOwn && !restore && GetPathType(file) == PathMissing) {
                copy->Delete();
                throw CUserException();
            }
            lock->Version = FileVersion(ToRealPath(file));
            read(file);
            if (isOwn && !restore) copy->Delete();
        }

        m_path = file;
        m_lock = std::move(lock);
        m_backupMade = false;
        SetModifiedFlag(restored);
        if (restored) PostAutoSave();
        AddRecentFile(file);
        m_permissions.OnOpened(m_path);
        if (auto project = dynamic_cast<ProjectRoot*>(m_root.get())) project->AfterOpening();
    });
}

bool CTreeDocument::Restore(std::unique_ptr<EmergencyCopy> copy) {
    return Attempt("The unsaved project can't be restored. Its copy stays as it is.", [&] {
        const CJobList::Hold hold(g_Jobs);
        if (!AskRestoreOwn(copy->Project)) {
            copy->Delete();
            throw CUserException();
        }
        Read(copy->GetFile());
        m_title = copy->Project;
        m_copy = std::move(copy);
        SetModifiedFlag();
    });
}

bool CTreeDocument::ReadAsTemplate(const CString& path) {
    return Attempt("The project can't be taken as a pattern.", [&] {
        Read(path);
        m_title = GetFileTitle(path) + " 1";
        SetModifiedFlag();
    });
}

bool CTreeDocument::OnSaveDocument(const CString& path) {
    const auto root = dynamic_cast<ProjectRoot*>(m_root.get());
    const CJobList::Hold hold(g_Jobs);
    const ScopedValue saving(m_saving, true);
    // The user goes on typing while the project is saved.
    const Unasked unasked;
    const bool saved = CommitViews() && Attempt("The project was not saved.", [&] {
                           if (root) root->BeforeSaving();
                           const CString file = FromRealPath(fs::absolute(ToNewPath(path)));
                           // Asked before the progress begins, which keeps the keys from a question.
                           if (IsForeign(ToNewPath(file), m_path, m_lock.get()) && !AskReplaceVersion(file))
                               throw CUserException();
                           const auto progress = ShowProgress(Str::SavingTo, file);
                           Write(file, true);
                           if (m_copy) m_copy->DeleteTheirs();
                           RemoveCopy();
                           // A copy beside another name belongs to the project that was replaced.
                           if (std::exchange(m_path, file) != file) {
                               if (const auto replaced = EmergencyCopy::FindLeft(file)) replaced->Delete();
                               std::error_code error;
                               fs::remove(ToNewPath(GetCopyName(file)), error);
                           }
                           m_permissions.OnSaved(file);
                           g_Jobs.RemoveJob("AutoSave", this);
                           m_autoSaveBy = 0;
                           AddRecentFile(file);
                           m_modified = false;
                           g_DocumentChanged.Notify(*this);
                       });
    if (saved && root)
        Attempt("The project was saved, but not all that follows was done.", [&] { root->AfterSaving(); });
    // Changes that are made during the saving post no job.
    if (m_modified) PostAutoSave();
    return saved;
}

bool CTreeDocument::Save() {
    const bool mayWrite = GetPathType(m_path) != PathFile || IsWritableFile(ToRealPath(m_path));
    return !m_path.IsEmpty() && mayWrite ? OnSaveDocument(m_path) : SaveAs();
}

PathParts SplitProjectPath(const CString& path) {
    constexpr std::string_view own[] = {".pek", ".xpek", ".bak", ".xbak", ".tmp_pek", ".tmp_xpek"};
    PathParts parts = SplitFilePath(path);
    if (std::ranges::count(own, std::string_view(parts.Extension.Lower())) == 0)
        parts.Name += std::exchange(parts.Extension, {});
    return parts;
}

UserInterface::FileQuestion GetFileQuestion(const CTreeDocument& document, const CString& extension) {
    const CString& path = document.GetPathName();
    UserInterface::FileQuestion question;
    question.Save = true;
    question.Folder = path.IsEmpty() ? CString(g_Options.Verzeichnis_Projekte) : GetFileDirectory(path);
    question.Extension = extension;
    question.Name = SplitProjectPath(document.GetTitle()).Name + extension;
    return question;
}

bool CTreeDocument::SaveAs(const CString& extension) {
    auto question = GetFileQuestion(*this, !extension.IsEmpty() ? extension : IsXml(m_path) ? ".xpek" : ".pek");
    question.Filters = {LoadStr(Str::ProjectFilter), LoadStr(Str::XmlProjectFilter)};
    if (IsXml(question.Name)) std::swap(question.Filters[0], question.Filters[1]);
    const auto path = UserInterface::Current().ChooseFile(question);
    return path && OnSaveDocument(*path);
}

bool CTreeDocument::SaveCopy(const CString& path) {
    return CommitViews() && Attempt("The copy was not saved.", [&] {
               const auto progress = ShowProgress(Str::SavingTo, path);
               Write(path);
           });
}

CString CTreeDocument::GetTitle() const {
    if (!m_path.IsEmpty()) return GetFileName(m_path);
    return m_title.IsEmpty() ? LoadStr(Str::Untitled) : m_title;
}

bool CTreeDocument::SaveModified() {
    if (!CommitViews()) return false;
    if (!m_modified) return true;
    const CString question =
        FormatStr(LoadStr(Str::AskSaveChanges), m_path.IsEmpty() ? GetTitle() : m_path, FormatStyle::Printf);
    switch (UserInterface::Current().Ask(question, UserInterface::Buttons::YesNoCancel)) {
        case UserInterface::Answer::Yes:
            return Save();
        case UserInterface::Answer::No:
            return true;
        default:
            return false;
    }
}

void CTreeDocument::OnCloseDocument() {
    g_Jobs.RemoveJobsOf(this);
    RemoveCopy();
    g_DocumentClosed.Notify(*this);
    m_closing = true;
    m_lock.reset();
}
