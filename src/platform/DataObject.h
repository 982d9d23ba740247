// What a copy, a paste or a drag carries: formats by name with their bytes.
#pragma once

#include <map>

#include "platform/CString.h"

class COleDataObject {
public:
    static constexpr const char* PlainText = "Text";
    static constexpr const char* RichText = "Rich Text Format";
    static constexpr const char* FileName = "FileName";
    // For an entry that can't be pasted everywhere: the scope in which it was copied.
    static constexpr const char* Scope = "VOXAMScope";
    // What an entry took from those above it and showed.
    static constexpr const char* ShownFromAbove = "VOXAMShownFromAbove";

    bool IsDataAvailable(const CString& format) const { return m_formats.contains(format); }
    // Null when the format is not there.
    const std::string* GetData(const CString& format) const {
        auto found = m_formats.find(format);
        return found == m_formats.end() ? nullptr : &found->second;
    }
    const std::map<CString, std::string>& GetFormats() const { return m_formats; }

protected:
    std::map<CString, std::string> m_formats;
};

// The side that offers data.
class COleDataSource : public COleDataObject {
public:
    void CacheData(const CString& format, std::string bytes) { m_formats[format] = std::move(bytes); }
};

// The system's clipboard. The windows install theirs; without one it is a place in memory.
class Clipboard {
public:
    virtual ~Clipboard() = default;
    virtual void Set(COleDataSource data) { m_data = std::move(data); }
    virtual COleDataObject Get() const { return m_data; }

    static Clipboard& Current();
    // Not owned; null puts the place in memory back.
    static void Install(Clipboard* clipboard);

private:
    COleDataSource m_data;
};
