#include "platform/Resources.h"

#include <QDir>
#include <QFile>
#include <QResource>
#include <charconv>
#include <unordered_map>

namespace {

const QString BuiltIn = QStringLiteral(":/resources/");
const QString ModuleRoot = QStringLiteral("/language");
const QString Module = QStringLiteral(":/language/resources/");

std::optional<std::string> ReadFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    return file.readAll().toStdString();
}

// Calls with each line of UTF-8 text that is not blank.
template <class Function>
void ForEachLine(std::string_view text, Function function) {
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.find_first_not_of(' ') != line.npos) function(line);
    }
}

// Takes the number in front and the blank behind it; 0 when there is none.
int TakeNumber(std::string_view& line) {
    int number = 0;
    const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), number);
    line.remove_prefix(end - line.data());
    if (line.starts_with(' ')) line.remove_prefix(1);
    return number;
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

// The texts of the program or of a language module, taken apart.
struct Texts {
    std::unordered_map<int, CString> Strings;
    std::unordered_map<int, CMenu> Menus;

    Texts() = default;
    explicit Texts(const QString& folder) {
        const QDir strings(folder + QStringLiteral("strings"));
        for (const QString& name : strings.entryList(QDir::Files, QDir::Name)) {
            ForEachLine(ReadFile(strings.filePath(name)).value_or(""), [&](std::string_view line) {
                if (const int number = TakeNumber(line)) Strings.emplace(number, Unescape(line));
            });
        }
        ReadMenus(ReadFile(folder + QStringLiteral("menus.txt")).value_or(""));
    }

private:
    void ReadMenus(std::string_view text) {
        // The lists that are being filled, from the menu itself down to the innermost submenu.
        std::vector<std::vector<MenuItem>*> open;
        ForEachLine(text, [&](std::string_view line) {
            if (line.starts_with("menu ")) {
                line.remove_prefix(5);
                open = {&Menus[TakeNumber(line)].Items};
                return;
            }
            const size_t indent = line.find_first_not_of(' ');
            if (open.empty() || indent < 4) return;
            open.resize(std::min(open.size(), indent / 4));
            line.remove_prefix(indent);

            MenuItem& item = open.back()->emplace_back();
            if (line.starts_with('-')) return;
            if (line.starts_with("> ")) {
                item.Text = Unescape(line.substr(2));
                open.push_back(&item.Items);
            } else {
                item.Command = TakeNumber(line);
                item.Text = Unescape(line);
            }
        });
    }
};

const Texts& BuiltInTexts() {
    static const Texts texts(BuiltIn);
    return texts;
}

QString g_moduleFile;
Texts g_moduleTexts;

template <class T>
T LookUp(std::unordered_map<int, T> Texts::*list, int id) {
    for (const Texts* texts : {&std::as_const(g_moduleTexts), &BuiltInTexts()}) {
        const auto found = (texts->*list).find(id);
        if (found != (texts->*list).end()) return found->second;
    }
    return {};
}

}  // namespace

CString LoadStringResource(int id) { return LookUp(&Texts::Strings, id); }

CMenu LoadMenuResource(int id) { return LookUp(&Texts::Menus, id); }

std::optional<std::string> ReadResource(const CString& name) {
    const QString path = QString::fromStdString(ToUtf8(name));
    if (!g_moduleFile.isEmpty()) {
        if (auto bytes = ReadFile(Module + path)) return bytes;
    }
    return ReadFile(BuiltIn + path);
}

bool LoadLanguageModule(const std::filesystem::path& file) {
    const QString path = QString::fromStdString(file.string());
    if (!QFile::exists(path)) return false;
    UnloadLanguageModule();
    if (!QResource::registerResource(path, ModuleRoot)) return false;
    g_moduleFile = path;
    g_moduleTexts = Texts(Module);
    return true;
}

void UnloadLanguageModule() {
    if (g_moduleFile.isEmpty()) return;
    QResource::unregisterResource(g_moduleFile, ModuleRoot);
    g_moduleFile.clear();
    g_moduleTexts = {};
}
