#include "tree/EmergencyCopy.h"

#include "platform/Clock.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/Panes.h"
#include "tree/ProjectFile.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace fs = std::filesystem;

namespace {

// Keeps each attempt from interrupting the user again, since a disk stays full for a while.
bool g_isFailureKnown = false;

constexpr const char* NoteName = "note";

CString GetFolders() { return GetAppDataFolder() + "KaluAccounting/Unsaved/"; }

// References in the copy find an entry by its names. So a name or number is not complete yet while it is empty, or
// while another entry has it.
bool HasCompleteName(const CTreeEntry& entry, const EntryNames& before) {
    const EntryNames now(entry);
    const auto isFree = [&](const CString& name) {
        const auto others = entry.GetDocument()->FindNamesakes(entry.GetType(), name);
        return std::ranges::all_of(others, [&](auto other) { return other == &entry; });
    };
    return now == before ||
           (!now.Title.Trimmed().empty() && isFree(now.Title) && (!now.HasNumber() || isFree(now.ToolTip)));
}

}  // namespace

std::vector<std::unique_ptr<EmergencyCopy>> EmergencyCopy::FindLeft() {
    std::vector<std::unique_ptr<EmergencyCopy>> left;
    // The newest copy comes first: a project has a second one where the other could not be read.
    std::vector<CString> names = GetFileNames(GetFolders());
    std::ranges::sort(names, std::greater(), [](const CString& name) {
        return GetFileModificationTime(GetFolders() + name + "/" + NoteName).GetValue();
    });
    for (const CString& name : names) {
        try {
            auto copy = std::make_unique<EmergencyCopy>(CString());
            copy->m_folder = GetFolders() + name + "/";
            copy->m_lock = std::make_unique<FileLock>(ToNewPath(copy->m_folder));
            // An earlier version of the program named the copy after the project's title, and wrote no note.
            for (const CString& file : GetFileNames(copy->m_folder))
                if (const CString path = copy->m_folder + file;
                    file.ends_with(".tmp_pek") && path != copy->GetOwnName()) {
                    copy->Project = GetFileTitle(file);
                    copy->WriteNote(FileVersion());
                    fs::rename(ToNewPath(path), ToNewPath(copy->GetOwnName()));
                }
            std::istringstream note(ReadWholeFile(ToNewPath(copy->m_folder + NoteName)));
            for (FileVersion* version : {&copy->Origin, &copy->Theirs, &copy->m_beside[0], &copy->m_beside[1]})
                note >> version->Checksum;
            std::getline(note >> std::ws, copy->Project, '\0');
            left.push_back(std::move(copy));
        } catch (const std::exception&) {
            // A running program is at work on this copy, or a program was cut off before it had written the note.
        }
    }
    return left;
}

std::unique_ptr<EmergencyCopy> EmergencyCopy::FindLeft(const CString& project) {
    for (auto& copy : FindLeft()) {
        const bool isSame = IsSameFile(copy->Project, project);
        if (copy->GetFile().IsEmpty())
            copy->Project = project;
        else if (!isSame)
            continue;
        if (!copy->GetFile().IsEmpty()) return std::move(copy);
        // Only the note is left, unless project and copy are on a drive that is missing now.
        if (isSame && GetPathType(project) == PathFile) copy->Delete();
    }
    return {};
}

CString EmergencyCopy::GetOwnName() const { return m_folder + "copy.tmp_pek"; }

bool EmergencyCopy::IsBeside() const {
    const fs::path file = ToNewPath(GetCopyName(Project));
    return std::ranges::any_of(m_beside, [&](const FileVersion& version) { return version.IsAt(file); });
}

CString EmergencyCopy::GetFile() const {
    // While there is a copy among the program's data, one that still lies beside the project is older.
    if (m_lock && GetPathType(GetOwnName()) == PathFile) return GetOwnName();
    return IsBeside() ? GetCopyName(Project) : CString();
}

void EmergencyCopy::WriteNote(const FileVersion& beside) {
    if (!m_lock || GetPathType(m_folder) != PathFolder) {
        fs::create_directories(ToNewPath(GetFolders()));
        std::string folder = ToNewPath(GetFolders() + "XXXXXX");
        if (!mkdtemp(folder.data())) throw std::system_error(errno, std::system_category(), folder);
        m_lock = std::make_unique<FileLock>(folder);
        m_folder = FromRealPath(folder) + "/";
    }
    std::string note;
    for (const FileVersion& version : {Origin, Theirs, beside, m_beside[0]})
        note += std::to_string(version.Checksum) + " ";
    WriteFileSafely(ToNewPath(m_folder + NoteName), note + "\n" + Project);
}

void EmergencyCopy::Write(const Writer& write) {
    const CString beside = GetCopyName(Project), before = GetFile();
    // A copy that another computer has put there holds what somebody else has not saved yet.
    const bool isFree = before == beside || (before.IsEmpty() && GetPathType(beside) == PathMissing);
    if (isFree && HasPath() && GetPathType(Project) == PathFile) {
        try {
            FileVersion next;
            write(beside, [&](const FileVersion& complete) {
                next = complete;
                try {
                    WriteNote(next);
                } catch (const std::exception&) {
                    // The copy beside the project will be found without a note too.
                }
            });
            m_beside = {next, m_beside[0]};
            return;
        } catch (const std::exception&) {
            // The project's folder is full or closed: the copy goes among the program's data.
        }
    }
    WriteNote(m_beside[0]);
    write(GetOwnName(), {});
    RemoveBeside();
}

void EmergencyCopy::RemoveBeside() {
    std::error_code error;
    if (IsBeside()) fs::remove(ToNewPath(GetCopyName(Project)), error);
}

void EmergencyCopy::Delete() {
    std::error_code error;
    RemoveBeside();
    if (m_lock) fs::remove_all(ToNewPath(m_folder), error);
}

void EmergencyCopy::DeleteTheirs() {
    std::error_code error;
    if (const fs::path file = ToNewPath(GetCopyName(Project)); Theirs.IsAt(file)) fs::remove(file, error);
}

std::vector<std::unique_ptr<CTreeEntry>> CTreeDocument::GetTyped() const {
    std::vector<std::unique_ptr<CTreeEntry>> typed;
    for (const TreeView* view : m_views) {
        auto copy = view->GetTyped();
        const CTreeEntry* entry = copy ? FindEntryById(copy->GetId()) : nullptr;
        if (entry && !copy->IsEqual(*entry)) typed.push_back(std::move(copy));
    }
    return typed;
}

std::unique_ptr<CTreeEntry> CTreeDocument::GetTyped(const CTreeEntry& entry) const {
    for (auto& typed : GetTyped())
        if (typed->GetId() == entry.GetId()) return std::move(typed);
    return nullptr;
}

std::unique_ptr<CTreeDocument> CTreeDocument::CopyWith(const std::vector<std::unique_ptr<CTreeEntry>>& typed) const {
    auto copy = std::make_unique<CTreeDocument>(m_root->GetType().Name);
    copy->m_modified = copy->m_closing = true;  // nobody follows its changes
    copy->m_path = m_path;
    copy->SetRootEntry(m_root->CloneForPaste());
    const BulkChange bulk(*copy);
    for (auto& source : typed) {
        CTreeEntry* entry = copy->FindEntryById(source->GetId());
        if (!entry) continue;
        const EntryNames before(*entry);
        const auto keepBelow = entry->KeepBelow();
        entry->TakeFields(*source, [&] { return !entry->GetType().Named || HasCompleteName(*entry, before); });
        copy->OnEntryChanged(*entry);
        if (keepBelow) keepBelow();
    }
    return copy;
}

// The copy is written half a minute after the last change, but at least once a minute while changes go on: people who
// enter one booking after the other never pause. But waiting for it takes at most a fiftieth of their time.
void CTreeDocument::PostAutoSave() {
    constexpr uint64_t Pause = 30'000, Longest = 55'000;
    const uint64_t now = GetTickCount64();
    if (!m_autoSaveBy) m_autoSaveBy = now + std::max(Longest, 50 * m_copyTook);
    const uint64_t left = m_autoSaveBy > now ? m_autoSaveBy - now : 0;
    g_Jobs.PostJob(
        "AutoSave", static_cast<int>(std::min(left, Pause)), [this] { AutoSave(); }, this);
}

void CTreeDocument::AutoSave() {
    // In a synchronised folder, another computer may delete or replace the copy: each minute the program looks whether
    // it is still there.
    constexpr int UntilNextLook = 60'000;
    try {
        // No copy is due when nothing is new, or when one was made while a question was open.
        if (m_autoSaveBy || (m_copy && m_copy->GetFile().IsEmpty())) SaveForEmergency();
        g_isFailureKnown = false;
        if (m_copy)
            g_Jobs.PostJob(
                "AutoSave", UntilNextLook, [this] { AutoSave(); }, this);
    } catch (const std::exception& error) {
        if (!std::exchange(g_isFailureKnown, true))
            Panes::Current().ShowError(CString("The copy for emergencies was not saved. ") + error.what());
        PostAutoSave();
    }
}

void CTreeDocument::AutoSaveIfOverdue() {
    if (m_autoSaveBy && GetTickCount64() >= m_autoSaveBy && !IsInBulkChange()) AutoSave();
}

void CTreeDocument::SaveForEmergency() {
    const uint64_t start = GetTickCount64();
    m_autoSaveBy = 0;
    const auto typed = GetTyped();
    if (!m_modified && typed.empty()) return RemoveCopy();

    const auto copy = typed.empty() ? nullptr : CopyWith(typed);
    if (!m_copy) m_copy = std::make_unique<EmergencyCopy>(m_path.IsEmpty() ? GetTitle() : m_path);
    if (m_lock) m_copy->Origin = m_lock->Version;
    m_copy->Write([&](const CString& file, const EmergencyCopy::BeforeReplace& beforeReplace) {
        (copy ? *copy : *this).Write(file, false, beforeReplace);
    });
    m_copyTook = GetTickCount64() - start;
}

void CTreeDocument::RemoveCopy() {
    if (m_copy) m_copy->Delete();
    m_copy.reset();
}
