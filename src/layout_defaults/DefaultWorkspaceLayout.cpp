#include "layout_defaults/DefaultWorkspaceLayout.h"

#include <algorithm>

#include "layout_defaults/SeedTable.h"

std::vector<SeedRecord> GetSeedRecords() {
    SeedTable table;
    for (const auto add : {AddBarStates, AddProgramSettings, AddControlBars, AddDockingLayout, AddMenuBars, AddToolbars,
                           AddWindowPlacement})
        add(table);
    std::ranges::stable_sort(table.Records, {},
                             [](const SeedRecord& record) { return std::string_view(record.Section); });
    return std::move(table.Records);
}

// A number or a text that reads -99 counts as missing, and so does a value of another kind.
static bool IsMissing(const Settings& settings, const SeedRecord& record) {
    const CString& key = record.TestKey ? CString(record.TestKey) : record.Key;
    if (std::holds_alternative<int>(record.Value)) return settings.GetInt(record.Section, key, -99) == -99;
    if (std::holds_alternative<CString>(record.Value)) return settings.GetText(record.Section, key, "-99") == "-99";
    return !settings.HasBytes(record.Section, key);
}

void SeedDefaultWorkspaceLayout() {
    Settings& settings = Settings::User();
    for (SeedRecord& record : GetSeedRecords()) {
        if (IsMissing(settings, record)) settings.Set(record.Section, record.Key, std::move(record.Value));
    }
}

void WriteDefaultWorkspaceLayout() {
    for (SeedRecord& record : GetSeedRecords()) {
        const std::string_view section = record.Section;
        const bool layout = section.starts_with("BarState-") || section.starts_with("Settings\\");
        if (layout && section != WindowPlacementSection)
            Settings::User().Set(record.Section, record.Key, std::move(record.Value));
    }
}
