// The stream of the project files, the clipboard and copies in memory: little-endian numbers, texts with their length
// in front, and objects, each preceded by its class.
//
// What is read lies in memory, and every length is checked against what is left; CArchiveException is raised else.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <deque>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "platform/ByteSink.h"
#include "platform/COleDateTime.h"
#include "platform/CString.h"
#include "platform/Exceptions.h"

class CTreeEntry;

// A class as an archive names it.
struct ArchiveClass {
    CString Name;
    uint16_t Schema = 1;
    uint32_t Number = 0;
    // Room for the reader to keep what it found under this name.
    const void* Type = nullptr;
};

class CArchive {
public:
    // A storing archive, empty.
    CArchive() = default;
    // A storing archive that hands over its bytes as they come, and the last ones by Flush.
    explicit CArchive(ByteSink sink) : m_sink(std::move(sink)) {}
    // A loading archive over bytes that must outlive it.
    explicit CArchive(std::string_view bytes) : m_in(bytes), m_storing(false) {}
    CArchive(const CArchive&) = delete;
    CArchive& operator=(const CArchive&) = delete;

    bool IsLoading() const { return !m_storing; }

    // "." marks the copy of a single entry in memory, without its children.
    CString m_strFileName;
    bool IsSingleCopy() const { return m_strFileName == "."; }

    // What was stored.
    const std::string& GetBytes() const { return m_out; }
    std::string TakeBytes() { return std::move(m_out); }
    void Flush() {
        m_sink(m_out);
        m_out.clear();
    }
    size_t GetRemaining() const { return m_in.size() - m_position; }

    CArchive& operator<<(int32_t value) { return Put(value); }
    CArchive& operator<<(uint32_t value) { return Put(value); }
    CArchive& operator<<(uint16_t value) { return Put(value); }
    CArchive& operator<<(uint8_t value) { return Put(value); }
    CArchive& operator<<(double value) { return Put(value); }
    CArchive& operator<<(const CString& text) {
        if (text.size() < 255)
            Put(static_cast<uint8_t>(text.size()));
        else
            WriteLongLength(text.size());
        m_out.append(text);
        return *this;
    }
    CArchive& operator<<(const COleDateTime& date) {
        return *this << static_cast<int32_t>(date.GetStatus()) << date.GetValue();
    }
    // Truth values are 32-bit integers in records; say which width is meant.
    CArchive& operator<<(bool) = delete;

    CArchive& operator>>(int32_t& value) { return Get(value); }
    CArchive& operator>>(uint32_t& value) { return Get(value); }
    CArchive& operator>>(uint16_t& value) { return Get(value); }
    CArchive& operator>>(uint8_t& value) { return Get(value); }
    CArchive& operator>>(double& value) { return Get(value); }
    CArchive& operator>>(CString& text) {
        uint8_t length;
        Get(length);
        if (length < 255)
            text.assign(ReadBytes(length));
        else
            text = ReadLongText();
        return *this;
    }
    CArchive& operator>>(COleDateTime& date);
    CArchive& operator>>(bool&) = delete;

    void WriteBytes(std::string_view bytes) { m_out.append(bytes); }
    std::string_view ReadBytes(size_t count) {
        if (GetRemaining() < count) EndOfData();
        m_position += count;
        return {m_in.data() + m_position - count, count};
    }

    // Element counts of object and integer arrays. Reading refuses a count that the bytes left can't hold.
    void WriteCount(size_t count);
    size_t ReadCount(size_t bytesPerElement = 2);

    // What stands in front of an object's own record.
    void WriteClass(std::string_view name, uint16_t schema = 1);
    void WriteNull() { *this << uint16_t(0); }
    // Null for a null object. A reference back to an object that was already read raises the exception.
    ArchiveClass* ReadClass();

    // Some records name the last object a second time, by its number.
    uint32_t GetLastObject() const { return m_count; }
    void WriteReference(uint32_t object);
    void ReadReference(uint32_t object);
    // The number that a reference back names; 0, with nothing read, unless a reference stands here.
    uint32_t ReadAnyReference();
    // Entries that were pointed at before their list came, by their numbers: the list only refers back to them.
    auto& GetEarlyEntries() { return m_earlyEntries; }

    // How deep the entry being read lies, so that a damaged file can't exhaust the stack.
    int Depth = 0;
    [[noreturn]] void Refuse(const CString& reason) const;

private:
    template <class T>
    CArchive& Put(T value) {
        static_assert(std::endian::native == std::endian::little);
        m_out.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }
    template <class T>
    CArchive& Get(T& value) {
        if (GetRemaining() < sizeof value) EndOfData();
        std::memcpy(&value, m_in.data() + m_position, sizeof value);
        m_position += sizeof value;
        return *this;
    }
    void WriteLongLength(size_t length);
    // The length behind the byte 255. Nothing when the mark of a wide text stood in its place.
    std::optional<size_t> ReadLongLength();
    CString ReadLongText();
    [[noreturn]] void EndOfData() const { Refuse("The data ends too early"); }

    static constexpr size_t BytesAtOnce = 1 << 18;
    ByteSink m_sink;
    std::string m_out;
    std::string_view m_in;
    size_t m_position = 0;
    bool m_storing = true;

    // Classes and objects share one sequence of numbers that starts at 1.
    uint32_t m_count = 0;
    std::deque<ArchiveClass> m_classes;
    std::unordered_map<std::string_view, uint32_t> m_numberOfClass;
    std::unordered_map<uint32_t, ArchiveClass*> m_classOfNumber;
    std::unordered_map<uint32_t, std::shared_ptr<CTreeEntry>> m_earlyEntries;
};
