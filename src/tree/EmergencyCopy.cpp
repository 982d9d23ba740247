// The copy for emergencies: what the next start offers when the program was cut off. It lies beside the project file
// or, where that can't be, in a folder of its own among the program's data, which is locked while the project is open.
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "tree/EntryType.h"
#include "tree/FileLock.h"
#include "tree/Panes.h"
#include "tree/ProjectFile.h"
#include "util/Files.h"
#include "util/Guards.h"
#include "util/Paths.h"

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {

constexpr const char* Extension = ".tmp_pek";

// Work that waits behind a question may hold parts of an entry, which must stay where they are.
bool g_workWaits = false;

// A disk stays full for a while, and each attempt would interrupt the user again.
bool g_isFailureKnown = false;

fs::path GetOwnFolders() { return ToNewPath(GetAppDataFolder() + "KaluAccounting/Unsaved"); }

// One that has come from another computer is not ours: it holds what somebody else has not saved yet.
bool HasCopy(const FileLock* lock, const fs::path& copy) {
    try {
        return lock && lock->Copy && fs::is_regular_file(copy) && lock->Copy->IsStill(copy);
    } catch (const std::exception&) {
        return false;
    }
}

// What an entry is called must lead its references to it in the copy too: a name that is empty for the moment, or that
// another entry has, is none yet.
bool HasCompleteName(const CTreeEntry& entry, const EntryNames& before) {
    const EntryNames now(entry);
    if (now == before) return true;
    const auto others = entry.GetDocument()->FindNamesakes(entry.GetType(), now.Title);
    return !now.Title.Trimmed().empty() && std::ranges::all_of(others, [&](auto other) { return other == &entry; });
}

// Of all that may be called after the entry, with itself.
std::vector<EntryNames> GetNamesAround(CTreeEntry& entry) {
    std::vector<EntryNames> names;
    const auto add = [&](CTreeEntry& named) {
        if (named.GetType().Named) names.emplace_back(named);
    };
    for (CTreeEntry* above = &entry; above; above = above->GetParent()) add(*above);
    ForEachTreeEntry(entry, add);
    return names;
}

// The entry holds what is typed while "write" runs, as in a change that fails: nobody hears of it. False, with nothing
// written, where a name would change, which references had to follow.
bool WriteAsTyped(CTreeEntry& entry, const CTreeEntry& typed, const std::function<void()>& write) {
    struct TakenBack {
        bool Written;
    };
    if (entry.IsChanging() || g_workWaits) return false;
    const auto names = GetNamesAround(entry);
    const auto change = [&] {
        entry.TakeFields(typed, [] { return true; });
        if (GetNamesAround(entry) != names) throw TakenBack{false};
        write();
        throw TakenBack{true};
    };
    try {
        ChangeEntry(entry, change, {.Ask = Asked::Nobody});
    } catch (const TakenBack& end) {
        return end.Written;
    }
    return false;
}

}  // namespace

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
// after the other never pause. A copy that can be felt comes less often.
void CTreeDocument::PostAutoSave() {
    constexpr uint64_t Pause = 30'000, Longest = 55'000, LongestWhereSlow = 300'000;
    const uint64_t now = GetTickCount64();
    if (!m_autoSaveBy) m_autoSaveBy = now + (m_isCopySlow ? LongestWhereSlow : Longest);
    const uint64_t left = m_autoSaveBy > now ? m_autoSaveBy - now : 0;
    g_Jobs.PostJob(
        "AutoSave", static_cast<int>(std::min(left, Pause)), [this] { AutoSave(); }, this);
}

void CTreeDocument::AutoSave() {
    // In a synchronised folder, another computer may delete or replace the copy: it is looked after each minute.
    constexpr int UntilNextLook = 60'000;
    const auto isBeside = [this] { return m_lock && m_lock->Copy; };
    const bool isLost = isBeside() && !HasCopy(m_lock.get(), ToNewPath(GetAutoSaveName(m_path)));
    try {
        // When none is due, nothing is new, or a copy was made while a question was open.
        if (m_autoSaveBy || isLost) SaveForEmergency();
        g_isFailureKnown = false;
        if (isBeside())
            g_Jobs.PostJob(
                "AutoSave", UntilNextLook, [this] { AutoSave(); }, this);
    } catch (const std::exception& error) {
        if (!std::exchange(g_isFailureKnown, true))
            Panes::Current().ShowError(CString("The copy for emergencies was not saved. ") + error.what());
        PostAutoSave();
    }
}

void CTreeDocument::AutoSaveIfOverdue() {
    const ScopedValue waits(g_workWaits, true);
    if (m_autoSaveBy && GetTickCount64() >= m_autoSaveBy && !IsInBulkChange()) AutoSave();
}

void CTreeDocument::SaveForEmergency() {
    constexpr uint64_t Slow = 500;
    const uint64_t start = GetTickCount64();
    m_autoSaveBy = 0;
    const auto typed = GetTyped();
    if (!m_modified && typed.empty()) return RemoveAutoSave();

    const CScopeGuard measure([&] { m_isCopySlow = GetTickCount64() - start > Slow; });
    const auto write = [this](CTreeDocument& content) {
        const fs::path copy = ToNewPath(GetAutoSaveName(m_path));
        if (m_lock && GetPathType(m_path) == PathFile && (HasCopy(m_lock.get(), copy) || !fs::exists(copy))) {
            try {
                content.Write(GetAutoSaveName(m_path));
                // It does not go on from what somebody else has saved meanwhile, and must look older, also where their
                // clock is fast.
                if (const fs::path saved = ToRealPath(m_path); !m_lock->Version.IsStill(saved))
                    fs::last_write_time(copy, std::min(fs::last_write_time(saved), fs::last_write_time(copy)) - 1h);
                m_lock->Copy = FileVersion(copy);
                return RemoveOwnCopy();
            } catch (const std::exception&) {
                // The folder is full or closed: any other place will do.
            }
        }
        content.Write(MakeOwnCopyName());
        RemoveCopyBeside();
    };
    if (typed.empty()) return write(*this);
    if (typed.size() == 1 && WriteAsTyped(*FindEntryById(typed[0]->GetId()), *typed[0], [&] { write(*this); })) return;
    write(*CopyWith(typed));
}

std::vector<CString> CTreeDocument::GetOwnCopies() {
    std::vector<CString> copies;
    const CString folders = FromRealPath(GetOwnFolders()) + "/";
    for (const CString& name : GetFileNames(folders)) {
        const CString folder = folders + name + "/";
        try {
            const FileLock free(ToNewPath(folder));
            for (const CString& file : GetFileNames(folder))
                if (GetFileExtension(file) == Extension) copies.push_back(folder + file);
        } catch (const CFileException&) {
            // A running program is at work on it.
        }
    }
    return copies;
}

CString CTreeDocument::MakeOwnCopyName() {
    if (!m_ownFolderLock || GetPathType(m_ownFolder) != PathFolder) {
        fs::create_directories(GetOwnFolders());
        std::string folder = GetOwnFolders() / "XXXXXX";
        if (!mkdtemp(folder.data())) throw std::system_error(errno, std::system_category(), folder);
        m_ownFolderLock = std::make_shared<FileLock>(folder);
        m_ownFolder = FromRealPath(folder) + "/";
    }
    return m_ownFolder + SplitProjectPath(GetTitle()).Name + Extension;
}

void CTreeDocument::RemoveOwnCopy() {
    std::error_code error;
    if (m_ownFolderLock) fs::remove_all(ToNewPath(m_ownFolder), error);
    m_ownFolderLock.reset();
}

void CTreeDocument::RemoveCopyBeside() {
    std::error_code error;
    const fs::path copy = ToNewPath(GetAutoSaveName(m_path));
    if (HasCopy(m_lock.get(), copy)) fs::remove(copy, error);
    if (m_lock) m_lock->Copy.reset();
}

void CTreeDocument::RemoveAutoSave() {
    RemoveCopyBeside();
    RemoveOwnCopy();
}
