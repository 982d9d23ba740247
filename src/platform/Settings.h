// The user's settings, in the place of a registry: integers, texts and byte blocks under section and name, both without
// regard to case. Sections may hold backslashes.
//
// Kept in one text file. Changes are written together by Flush, which the program calls from its clock and at the end.
// Only changes are written: what another running program has stored meanwhile stays.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <variant>
#include <vector>

#include "platform/CString.h"

class Settings {
public:
    using Value = std::variant<int, CString, std::vector<uint8_t>>;

    // The file is read at once when it exists.
    explicit Settings(std::filesystem::path file);
    ~Settings();
    Settings(const Settings&) = delete;

    // The program's own: "settings" in the folder "kalu-accounting" of the user's configuration folder.
    static Settings& User();
    // Puts another store in that place (tests); null brings the real one back.
    static void UseInstead(Settings* settings);

    bool Has(const CString& section, const CString& name) const;
    // A value of another kind counts as missing.
    bool HasBytes(const CString& section, const CString& name) const;
    int GetInt(const CString& section, const CString& name, int missing = 0) const;
    CString GetText(const CString& section, const CString& name, const CString& missing = {}) const;
    std::vector<uint8_t> GetBytes(const CString& section, const CString& name) const;

    void Set(const CString& section, const CString& name, Value value);
    void Remove(const CString& section, const CString& name);
    // Removes the section with every section below it.
    void RemoveSection(const CString& section);
    std::vector<CString> GetNames(const CString& section) const;

    // Writes what has changed, by rename; false when that failed (it is tried again at the next call).
    bool Flush();
    // True once a change has rested for half a second.
    bool IsFlushDue() const;

private:
    struct NoCase {
        bool operator()(const CString& a, const CString& b) const { return a.CompareNoCase(b) < 0; }
    };
    using Sections = std::map<CString, std::map<CString, Value, NoCase>, NoCase>;
    struct Change {
        CString Section, Name;
        std::optional<Value> Now;  // nothing: removed
    };
    // Nothing when the file can't be read.
    std::optional<Sections> Read() const;
    const Value* Find(const CString& section, const CString& name) const;
    void NoteChange(Change change);

    std::filesystem::path m_file;
    Sections m_sections;
    std::vector<Change> m_changes;  // not written yet
    uint64_t m_changedAt = 0;
};
