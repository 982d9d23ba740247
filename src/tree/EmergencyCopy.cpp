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

// A disk stays full for a while, and each attempt would interrupt the user again.
bool g_isFailureKnown = false;

constexpr const char *OwnName = "copy.tmp_pek", *NoteName = "note";

CString GetFolders() { return GetAppDataFolder() + "KaluAccounting/Unsaved/"; }

// What an entry is called must lead its references to it in the copy too: a name or number that is empty for the
// moment, or that another entry has, is none yet.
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
    for (const CString& name : GetFileNames(GetFolders())) {
        try {
            auto copy = std::make_unique<EmergencyCopy>(CString());
            copy->m_folder = GetFolders() + name + "/";
            copy->m_lock = std::make_unique<FileLock>(ToNewPath(copy->m_folder));
            // An earlier version gave it the title of the project as its name, and no note.
            for (const CString& file : GetFileNames(copy->m_folder))
                if (file != OwnName && file != NoteName && GetFileExtension(file) == ".tmp_pek") {
                    WriteFileSafely(ToNewPath(copy->m_folder + NoteName), "0 0\n" + GetFileTitle(file));
                    fs::rename(ToNewPath(copy->m_folder + file), ToNewPath(copy->m_folder + OwnName));
                }
            std::istringstream note(ReadWholeFile(ToNewPath(copy->m_folder + NoteName)));
            note >> copy->Origin.Checksum >> copy->m_beside.Checksum >> std::ws;
            std::getline(note, copy->Project, '\0');
            const FileLock free(ToRealPath(copy->Project));
            left.push_back(std::move(copy));
        } catch (const std::exception&) {
            // A running program is at work on it or on its project, or was cut off before there was one.
        }
    }
    return left;
}

std::unique_ptr<EmergencyCopy> EmergencyCopy::FindLeft(const CString& project) {
    for (auto& copy : FindLeft()) {
        const bool isSame = IsSameFile(copy->Project, project);
        // Copied together with its project, it still belongs to the one that it was made for.
        if (!isSame && copy->IsThere()) continue;
        copy->Project = project;
        if ((isSame || copy->m_beside.Checksum) && copy->IsThere()) return std::move(copy);
        // There is only the note, unless the drive with both is away.
        if (isSame && GetPathType(project) == PathFile) copy->Delete();
    }
    return {};
}

CString EmergencyCopy::GetFile() const { return m_beside.Checksum ? GetCopyName(Project) : m_folder + OwnName; }

bool EmergencyCopy::HasFile() const {
    std::error_code gone;
    return fs::is_regular_file(ToNewPath(GetFile()), gone);
}

bool EmergencyCopy::IsThere() const { return HasFile() && (!m_beside.Checksum || HasPlaceBeside()); }

// What another computer has put there holds what somebody else has not saved yet.
bool EmergencyCopy::HasPlaceBeside() const { return m_beside.IsStill(ToNewPath(GetCopyName(Project))); }

void EmergencyCopy::Write(const FileVersion& origin, const std::function<void(const CString& file)>& write) {
    const auto writeBeside = [&] {
        try {
            if (!HasPath() || GetPathType(Project) != PathFile || !HasPlaceBeside()) return false;
            write(GetCopyName(Project));
            m_beside = FileVersion(ToNewPath(GetCopyName(Project)));
            return true;
        } catch (const std::exception&) {
            return false;  // the folder is full or closed: any other place will do
        }
    };
    const bool isBeside = writeBeside();
    try {
        if (!m_lock || GetPathType(m_folder) != PathFolder) {
            fs::create_directories(ToNewPath(GetFolders()));
            std::string folder = ToNewPath(GetFolders() + "XXXXXX");
            if (!mkdtemp(folder.data())) throw std::system_error(errno, std::system_category(), folder);
            m_lock = std::make_unique<FileLock>(folder);
            m_folder = FromRealPath(folder) + "/";
        }
        const CString own = m_folder + OwnName;
        if (!isBeside) write(own), RemoveBeside();
        WriteFileSafely(ToNewPath(m_folder + NoteName),
                        std::to_string(origin.Checksum) + " " + std::to_string(m_beside.Checksum) + "\n" + Project);
        std::error_code error;
        if (isBeside) fs::remove(ToNewPath(own), error);
    } catch (const std::exception&) {
        if (!isBeside) throw;
    }
}

void EmergencyCopy::RemoveBeside() {
    std::error_code error;
    if (HasPlaceBeside()) fs::remove(ToNewPath(GetCopyName(Project)), error);
    m_beside = FileVersion();
}

void EmergencyCopy::Delete() {
    std::error_code error;
    RemoveBeside();
    if (m_lock) fs::remove_all(ToNewPath(m_folder), error);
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
        entry->TakeFields(*source, [&] { return !entry->GetType().Named || HasCompleteName(*entry, before); });
        copy->UpdateNames(entry);
    }
    return copy;
}

// Half a minute after the last change, but at least once a minute while changes go on: people who enter one booking
// after the other never pause. But waiting for it takes at most a fiftieth of their time.
void CTreeDocument::PostAutoSave() {
    constexpr uint64_t Pause = 30'000, Longest = 55'000;
    const uint64_t now = GetTickCount64();
    if (!m_autoSaveBy) m_autoSaveBy = now + std::max(Longest, 50 * m_copyTook);
    const uint64_t left = m_autoSaveBy > now ? m_autoSaveBy - now : 0;
    g_Jobs.PostJob(
        "AutoSave", static_cast<int>(std::min(left, Pause)), [this] { AutoSave(); }, this);
}

void CTreeDocument::AutoSave() {
    // In a synchronised folder, another computer may delete or replace the copy: it is looked after each minute.
    constexpr int UntilNextLook = 60'000;
    try {
        // When none is due, nothing is new, or a copy was made while a question was open.
        if (m_autoSaveBy || (m_copy && !m_copy->IsThere())) SaveForEmergency();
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
    m_autoSaveBy = 0;
    const auto typed = GetTyped();
    if (!m_modified && typed.empty()) return RemoveCopy();

    const uint64_t start = GetTickCount64();
    const auto copy = typed.empty() ? nullptr : CopyWith(typed);
    if (!m_copy) m_copy = std::make_unique<EmergencyCopy>(m_path.IsEmpty() ? GetTitle() : m_path);
    m_copy->Write(m_lock ? m_lock->Version : FileVersion(),
                  [&](const CString& file) { (copy ? *copy : *this).Write(file); });
    m_copyTook = GetTickCount64() - start;
}

void CTreeDocument::RemoveCopy() {
    if (m_copy) m_copy->Delete();
    m_copy.reset();
}
