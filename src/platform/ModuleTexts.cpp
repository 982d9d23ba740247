#include "platform/ModuleTexts.h"

#include <map>
#include <stdexcept>

#include "platform/Resources.h"

namespace {

struct Line {
    CString Text;
    bool Idle = true;
};

std::map<CString, Line>& Lines() {
    static std::map<CString, Line> lines;
    return lines;
}

}  // namespace

void SetModuleTexts(const std::vector<CString>& lines) {
    Lines().clear();
    CString heading;
    for (CString line : lines) {
        if (!line.starts_with(' ')) {
            heading = line.Trimmed();
            continue;
        }
        const CString key = heading + " " + TakeWord(line);
        if (!Lines().emplace(key, Line{line}).second) throw std::logic_error("The module names " + key + " twice");
    }
}

bool ReplaceByModule(const CString& heading, const CString& name, CString& text) {
    if (Lines().empty()) return false;
    const auto found = Lines().find(heading + " " + name);
    if (found == Lines().end()) return false;
    Line& line = found->second;
    if (line.Text.Trimmed() != text.Trimmed()) line.Idle = false;
    text = line.Text;
    return true;
}

std::vector<CString> GetIdleModuleTexts() {
    std::vector<CString> idle;
    for (const auto& [key, line] : Lines())
        if (line.Idle) idle.push_back(key);
    return idle;
}
