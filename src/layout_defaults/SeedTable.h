// The records that the seeding and the reset write. Each file of this folder adds those of its own tables.
#pragma once

#include "layout_defaults/ShippedLayout.h"
#include "layout_defaults/ToolbarFormat.h"
#include "platform/Settings.h"

struct SeedRecord {
    CString Section;
    CString Key;
    Settings::Value Value;
    // The value is written when this key is missing; null: when Key is.
    const char* TestKey = nullptr;
};

class SeedTable {
public:
    // The records that follow lie in this section.
    SeedTable& In(CString section) {
        m_section = std::move(section);
        return *this;
    }
    SeedTable& Add(CString key, Settings::Value value, const char* testKey = nullptr) {
        Records.push_back({m_section, std::move(key), std::move(value), testKey});
        return *this;
    }

    std::vector<SeedRecord> Records;

private:
    CString m_section;
};

inline constexpr char WindowPlacementSection[] = "Settings\\WindowPlacement";

// All records, the sections in the order of their names.
std::vector<SeedRecord> GetSeedRecords();

void AddBarStates(SeedTable& table);
void AddProgramSettings(SeedTable& table);
void AddControlBars(SeedTable& table);
void AddDockingLayout(SeedTable& table);
void AddToolbars(SeedTable& table);
void AddMenuBars(SeedTable& table);
void AddWindowPlacement(SeedTable& table);

// Begins the section of a toolbar or a menu bar.
SeedTable& AddNameAndButtons(SeedTable& table, int number, const CString& name, const std::vector<ToolbarItem>& items);
// The stored number of the picture that a command has on the shipped toolbars, or ToolbarItem::NoImage.
int GetToolbarImage(int command);

// A row of the table in ControlBars.cpp. Other parts of the layout store some of its values a second time.
struct ControlBar {
    int Number;
    bool Visible, Floating;
    DockEdge Edge;
    int Row, FloatingWidth;
    LayoutRect Docked, Floated;
};
// Null for an unknown number.
const ControlBar* FindControlBar(int number);
// The numbers of the sections of the bar that holds tabs, and of the two menu bars.
inline constexpr int TabbedBarNumber = -1, MenuBarNumber = 1500, OlderMenuBarNumber = 593980;
