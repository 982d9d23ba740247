#include "platform/Settings.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSaveFile>
#include <QStandardPaths>

#include "platform/Clock.h"

namespace {

Settings* g_instead = nullptr;

// Unlike the windows' texts, these keep their line breaks as they are.
QString ToQt(const CString& text) { return QString::fromStdString(ToUtf8(text)); }
CString FromQt(const QString& text) { return FromUtf8(text.toStdString()); }

// Numbers and texts are themselves; a byte block is an array with one text in base 64.
QJsonValue ToJson(int value) { return value; }
QJsonValue ToJson(const CString& value) { return ToQt(value); }
QJsonValue ToJson(const std::vector<uint8_t>& value) {
    const auto bytes = QByteArray::fromRawData(reinterpret_cast<const char*>(value.data()), value.size());
    return QJsonArray{QString::fromLatin1(bytes.toBase64())};
}

Settings::Value FromJson(const QJsonValue& value) {
    if (value.isDouble()) return value.toInt();
    if (value.isString()) return FromQt(value.toString());
    const QByteArray bytes = QByteArray::fromBase64(value.toArray().first().toString().toLatin1());
    return std::vector<uint8_t>(bytes.begin(), bytes.end());
}

}  // namespace

Settings::Settings(std::filesystem::path file) : m_file(std::move(file)), m_sections(Read().value_or(Sections())) {}

std::optional<Settings::Sections> Settings::Read() const {
    Sections result;
    const QString path = QString::fromStdString(m_file.string());
    QFile stored(path);
    if (!stored.exists()) return result;
    const bool readable = stored.open(QIODevice::ReadOnly);
    const QJsonDocument document = QJsonDocument::fromJson(stored.readAll());
    // What can't be read is put aside: the next change writes a new file.
    if (!readable || !document.isObject()) {
        std::error_code ignored;
        std::filesystem::rename(m_file, m_file.string() + ".unreadable", ignored);
        return {};
    }
    const QJsonObject sections = document.object();
    for (auto section = sections.begin(); section != sections.end(); ++section) {
        auto& values = result[FromQt(section.key())];
        const QJsonObject names = section.value().toObject();
        for (auto name = names.begin(); name != names.end(); ++name)
            values[FromQt(name.key())] = FromJson(name.value());
    }
    return result;
}

Settings::~Settings() { Flush(); }

Settings& Settings::User() {
    if (g_instead) return *g_instead;
    static Settings settings(QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation).toStdString() +
                             "/kalu-accounting/settings");
    return settings;
}

void Settings::UseInstead(Settings* settings) { g_instead = settings; }

const Settings::Value* Settings::Find(const CString& section, const CString& name) const {
    const auto values = m_sections.find(section);
    if (values == m_sections.end()) return nullptr;
    const auto value = values->second.find(name);
    return value == values->second.end() ? nullptr : &value->second;
}

bool Settings::Has(const CString& section, const CString& name) const { return Find(section, name) != nullptr; }

bool Settings::HasBytes(const CString& section, const CString& name) const {
    return std::get_if<std::vector<uint8_t>>(Find(section, name)) != nullptr;
}

int Settings::GetInt(const CString& section, const CString& name, int missing) const {
    const auto* value = std::get_if<int>(Find(section, name));
    return value ? *value : missing;
}

CString Settings::GetText(const CString& section, const CString& name, const CString& missing) const {
    const auto* value = std::get_if<CString>(Find(section, name));
    return value ? *value : missing;
}

std::vector<uint8_t> Settings::GetBytes(const CString& section, const CString& name) const {
    const auto* value = std::get_if<std::vector<uint8_t>>(Find(section, name));
    return value ? *value : std::vector<uint8_t>();
}

void Settings::Set(const CString& section, const CString& name, Value value) {
    const Value* present = Find(section, name);
    if (present && *present == value) return;
    m_sections[section][name] = value;
    NoteChange({section, name, std::move(value)});
}

void Settings::Remove(const CString& section, const CString& name) {
    const auto values = m_sections.find(section);
    if (values != m_sections.end() && values->second.erase(name) > 0) NoteChange({section, name, {}});
}

void Settings::RemoveSection(const CString& section) {
    const CString below = section + "\\";
    std::erase_if(m_sections, [&](const auto& item) {
        const auto& [path, values] = item;
        if (!section.EqualsNoCase(path) && !below.EqualsNoCase(path.Left(below.GetLength()))) return false;
        for (const auto& value : values) NoteChange({path, value.first, {}});
        return true;
    });
}

std::vector<CString> Settings::GetNames(const CString& section) const {
    std::vector<CString> names;
    const auto values = m_sections.find(section);
    if (values != m_sections.end()) {
        for (const auto& item : values->second) names.push_back(item.first);
    }
    return names;
}

void Settings::NoteChange(Change change) {
    m_changes.push_back(std::move(change));
    m_changedAt = GetTickCount64();
}

bool Settings::Flush() {
    if (m_changes.empty()) return true;
    Sections stored = Read().value_or(m_sections);
    for (const auto& [section, name, now] : m_changes) {
        if (now)
            stored[section][name] = *now;
        else
            stored[section].erase(name);
    }
    QJsonObject sections;
    for (const auto& [section, values] : stored) {
        if (values.empty()) continue;
        QJsonObject names;
        for (const auto& [name, value] : values)
            names[ToQt(name)] = std::visit([](const auto& plain) { return ToJson(plain); }, value);
        sections[ToQt(section)] = names;
    }

    std::error_code ignored;
    std::filesystem::create_directories(m_file.parent_path(), ignored);
    QSaveFile file(QString::fromStdString(m_file.string()));
    if (!file.open(QIODevice::WriteOnly)) return false;
    file.write(QJsonDocument(sections).toJson());
    if (!file.commit()) return false;
    m_changes.clear();
    return true;
}

bool Settings::IsFlushDue() const { return !m_changes.empty() && GetTickCount64() - m_changedAt >= 500; }
