#include "platform/Resources.h"

#include <QDir>
#include <QFile>
#include <QResource>
#include <stdexcept>
#include <unordered_map>

#include "platform/ModuleTexts.h"
#include "platform/ResourceNames.h"

namespace {

const QString BuiltIn = QStringLiteral(":/resources/");
const QString ModuleRoot = QStringLiteral("/language");
const QString Module = QStringLiteral(":/language/resources/");

std::optional<std::string> ReadFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    return file.readAll().toStdString();
}

CString Unescape(std::string_view utf8) {
    std::string text;
    for (size_t i = 0; i < utf8.size(); ++i) {
        const char next = i + 1 < utf8.size() ? utf8[i + 1] : 0;
        if (utf8[i] != '\\' || (next != 'n' && next != 't' && next != '\\')) {
            text += utf8[i];
            continue;
        }
        text += next == 'n' ? '\n' : next == 't' ? '\t' : '\\';
        ++i;
    }
    return FromUtf8(text);
}

std::vector<CString> ToLines(std::string_view text) {
    std::vector<CString> lines;
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        const size_t first = line.find_first_not_of(' ');
        if (first != line.npos && line[first] != '#') lines.push_back(Unescape(line));
    }
    return lines;
}

// The number of "7", of "7=Name", or of the command with this name; 0 for any other word.
int ToNumber(const CString& word) {
    if (const int number = std::atoi(word.c_str())) return number;
    const ResourceName* command = FindResourceName("Cmd::" + word);
    return command ? command->Number : 0;
}

// "Name" of "7=Name" and of "Name".
CString ToName(const CString& word) { return word.Mid(word.Find('=') + 1); }

// Whether a packed file is complete: Qt follows the offsets in it without a look at its size.
bool IsWholeModule(std::string_view file) {
    auto number = [&](size_t at, size_t length = 4) {
        size_t value = 0;
        for (size_t i = at; i < at + length && i < file.size(); ++i) value = value << 8 | static_cast<uchar>(file[i]);
        return value;
    };
    // The tree stands last. Its nodes have a name and flags, then either their children or their place in the data.
    const size_t tree = number(8), data = number(12), names = number(16), nodeSize = number(4) < 2 ? 14 : 22;
    if (tree < 20 || tree >= file.size() || (file.size() - tree) % nodeSize) return false;
    for (size_t node = tree; node < file.size(); node += nodeSize) {
        const size_t name = names + number(node), last = number(node + 10);
        const bool folder = node == tree || (number(node + 4, 2) & 2);
        const size_t end = folder ? tree + (last + number(node + 6)) * nodeSize : data + last + 4 + number(data + last);
        if (name + 6 + 2 * number(name, 2) > file.size() || end > file.size()) return false;
    }
    return true;
}

// The bytes of the module in force. They are kept in memory, since a mapped file would end the program when it is
// written anew.
std::string g_module;

const uchar* GetModuleBytes() { return reinterpret_cast<const uchar*>(g_module.data()); }

// Strings and menus, taken apart.
struct Texts {
    std::unordered_map<int, CString> Strings;
    std::unordered_map<int, CString> Stored;  // wording before a single text of the module replaced it
    std::unordered_map<int, CMenu> Menus;

    Texts() {
        if (!g_module.empty()) Read(Module);
        Read(BuiltIn);
    }

private:
    // Texts that have been read before stay.
    void Read(const QString& folder) {
        const QDir strings(folder + QStringLiteral("strings"));
        for (const QString& name : strings.entryList(QDir::Files, QDir::Name))
            for (CString& line : ToLines(ReadFile(strings.filePath(name)).value_or(""))) {
                const CString word = TakeWord(line);
                const CString stored = line;
                const bool replaced = ReplaceByModule(word.Contains("=") ? "strings" : "prompts", ToName(word), line);
                const int number = ToNumber(word);
                if (number && Strings.emplace(number, line).second && replaced) Stored.emplace(number, stored);
            }
        Menus.merge(ReadMenus(ReadFile(folder + QStringLiteral("menus.txt")).value_or("")));
    }

    static std::unordered_map<int, CMenu> ReadMenus(std::string_view text) {
        struct List {
            std::vector<MenuItem>* Items;
            CString Path;  // ">File>New"
        };
        std::unordered_map<int, CMenu> menus;
        // The lists that are being filled, from the menu itself down to the innermost submenu.
        std::vector<List> open;
        CString heading;
        for (CString& line : ToLines(text)) {
            const size_t indent = line.find_first_not_of(' ');
            const CString word = TakeWord(line);
            if (indent == 0 && word == "menu") {
                open = {{&menus[ToNumber(line)].Items, {}}};
                heading = "menu " + ToName(line);
            }
            if (open.empty() || indent < 4) continue;
            open.resize(std::min(open.size(), indent / 4));

            MenuItem& item = open.back().Items->emplace_back();
            if (word == "-") continue;
            item.Text = line;
            if (word == ">") {
                std::erase_if(line, [](char c) { return c == '&' || c == ' '; });
                open.push_back({&item.Items, open.back().Path + ">" + line});
                ReplaceByModule(heading, open.back().Path, item.Text);
                continue;
            }
            item.Command = ToNumber(word);
            if (!item.Command) throw std::logic_error("The resources have no Cmd::" + word);
            if (!ReplaceByModule(heading, ToName(word), item.Text)) ReplaceByModule("menus", ToName(word), item.Text);
            if (item.Text.empty()) open.back().Items->pop_back();
        }
        return menus;
    }
};

// The texts in force, made when they are first asked for.
std::optional<Texts> g_texts;

Texts& TextsInForce() { return g_texts ? *g_texts : g_texts.emplace(); }

template <class T>
const T* LookUp(std::unordered_map<int, T> Texts::*list, int id) {
    const auto& texts = TextsInForce().*list;
    const auto found = texts.find(id);
    return found != texts.end() ? &found->second : nullptr;
}

int g_storing = 0;

}  // namespace

StoredWording::StoredWording() { ++g_storing; }
StoredWording::~StoredWording() { --g_storing; }

CString LoadStr(StringId id) {
    if (const CString* text = g_storing ? LookUp(&Texts::Stored, static_cast<int>(id)) : nullptr) return *text;
    if (const CString* text = LookUp(&Texts::Strings, static_cast<int>(id))) return *text;
    throw std::logic_error("The resources have no string " + std::to_string(static_cast<int>(id)));
}

CString LoadPrompt(int command) {
    const CString* text = LookUp(&Texts::Strings, command);
    return text ? *text : CString();
}

CMenu LoadMenuResource(int id) {
    if (const CMenu* menu = LookUp(&Texts::Menus, id)) return *menu;
    throw std::logic_error("The resources have no menu " + std::to_string(id));
}

std::vector<ToolbarResource> LoadToolbars() {
    std::vector<ToolbarResource> bars;
    for (CString& line : ReadResourceLines("toolbars.txt")) {
        if (const CString word = TakeWord(line); word == "toolbar") {
            const int id = ToNumber(TakeWord(line));
            bars.push_back({id, StringId{GetResourceNumber("Str::" + line)}, {}});
        } else {
            bars.at(bars.size() - 1).Commands.push_back(word == "-" ? 0 : GetResourceNumber("Cmd::" + word));
        }
    }
    return bars;
}

std::optional<std::string> ReadResource(const CString& name) {
    const QString path = QString::fromStdString(ToUtf8(name));
    if (!g_module.empty()) {
        if (auto bytes = ReadFile(Module + path)) return bytes;
    }
    return ReadFile(BuiltIn + path);
}

std::vector<CString> ReadResourceLines(const CString& name) {
    if (const auto bytes = ReadResource(name)) return ToLines(*bytes);
    throw std::logic_error("The resources have no file " + name);
}

CString TakeWord(CString& line) {
    line.TrimLeft(" ");
    const CString word = line.substr(0, line.find(' '));
    line.erase(0, word.size() + 1);
    return word;
}

bool LoadLanguageModule(const std::filesystem::path& file) {
    auto bytes = ReadFile(QString::fromStdString(file.string()));
    if (!bytes) return false;
    UnloadLanguageModule();
    if (!IsWholeModule(*bytes)) return false;
    g_module = std::move(*bytes);
    try {
        const QString texts = Module + QStringLiteral("texts.txt");
        if (QResource::registerResource(GetModuleBytes(), ModuleRoot) && QFile::exists(Module)) {
            SetModuleTexts(ToLines(QFile::exists(texts) ? ReadFile(texts).value() : ""));
            g_texts.emplace();
            return true;
        }
    } catch (const std::exception&) {
        // The module can't be unpacked, or was made for another version of the program.
    }
    UnloadLanguageModule();
    return false;
}

void UnloadLanguageModule() {
    if (g_module.empty()) return;
    QResource::unregisterResource(GetModuleBytes(), ModuleRoot);
    g_module.clear();
    SetModuleTexts({});
    g_texts.reset();
}
