#include "platform/CArchive.h"

#include <QString>

namespace {

constexpr uint16_t NewClassTag = 0xFFFF;
constexpr uint16_t ClassBit = 0x8000;
// Numbers from here on don't fit into the two bytes of a tag: four more follow.
constexpr uint16_t BigTag = 0x7FFF;
constexpr uint32_t BigClassBit = 0x80000000;

}  // namespace

void CArchive::Refuse(const CString& reason) const {
    throw CArchiveException(reason + " (at byte " + std::to_string(m_position) + ").");
}

void CArchive::WriteLongLength(size_t length) {
    Put(uint8_t(255));
    if (length < 0xFFFE)
        Put(static_cast<uint16_t>(length));
    else
        Put(uint16_t(0xFFFF)).Put(static_cast<uint32_t>(length));
}

std::optional<size_t> CArchive::ReadLongLength() {
    uint16_t length;
    Get(length);
    if (length == 0xFFFE) return {};
    if (length < 0xFFFE) return length;
    uint32_t longLength;
    Get(longLength);
    return longLength;
}

CString CArchive::ReadLongText() {
    if (const auto length = ReadLongLength()) return ReadBytes(*length);
    // Behind the mark the length comes once more, in UTF-16 units.
    uint8_t first;
    Get(first);
    const std::optional<size_t> units = first < 255 ? first : ReadLongLength();
    if (!units) Refuse("A text has an unknown form");
    const std::string_view bytes = ReadBytes(*units * sizeof(char16_t));
    QString wide(static_cast<qsizetype>(*units), Qt::Uninitialized);
    std::ranges::copy(bytes, reinterpret_cast<char*>(wide.data()));
    return FromUtf8(wide.toStdString());
}

CArchive& CArchive::operator>>(COleDateTime& date) {
    int32_t status;
    double value;
    *this >> status >> value;
    const bool known = status >= COleDateTime::valid && status <= COleDateTime::null && std::isfinite(value);
    date = known ? COleDateTime(value, static_cast<COleDateTime::DateTimeStatus>(status)) : COleDateTime::Invalid();
    return *this;
}

void CArchive::WriteCount(size_t count) {
    if (count < 0xFFFF)
        Put(static_cast<uint16_t>(count));
    else
        Put(uint16_t(0xFFFF)).Put(static_cast<uint32_t>(count));
}

size_t CArchive::ReadCount(size_t bytesPerElement) {
    uint16_t shortCount;
    Get(shortCount);
    uint32_t count = shortCount;
    if (shortCount == 0xFFFF) Get(count);
    if (count > GetRemaining() / bytesPerElement) EndOfData();
    return count;
}

void CArchive::WriteClass(std::string_view name, uint16_t schema) {
    if (m_sink && m_out.size() >= BytesAtOnce) Flush();
    if (const auto known = m_numberOfClass.find(name); known != m_numberOfClass.end()) {
        const uint32_t number = known->second;
        if (number < BigTag)
            Put(static_cast<uint16_t>(ClassBit | number));
        else
            Put(BigTag).Put(BigClassBit | number);
    } else {
        const ArchiveClass& added = m_classes.emplace_back(ArchiveClass{CString(name), schema, ++m_count});
        m_numberOfClass.emplace(added.Name, added.Number);
        Put(NewClassTag).Put(schema).Put(static_cast<uint16_t>(name.size()));
        WriteBytes(name);
    }
    ++m_count;  // the object's own number
}

ArchiveClass* CArchive::ReadClass() {
    uint16_t tag;
    Get(tag);
    if (tag == 0) return nullptr;

    ArchiveClass* result = nullptr;
    if (tag == NewClassTag) {
        uint16_t schema, length;
        *this >> schema >> length;
        result = &m_classes.emplace_back(ArchiveClass{CString(ReadBytes(length)), schema, ++m_count});
        if (schema > 1) Refuse("The class " + result->Name + " has the unknown schema " + std::to_string(schema));
        m_classOfNumber.emplace(result->Number, result);
    } else {
        uint32_t number = tag & ~ClassBit;
        bool isClass = tag & ClassBit;
        if (tag == BigTag) {
            Get(number);
            isClass = number & BigClassBit;
            number &= ~BigClassBit;
        }
        if (!isClass) Refuse("An object stands here a second time");
        const auto known = m_classOfNumber.find(number);
        if (known == m_classOfNumber.end()) Refuse("An object has an unknown class");
        result = known->second;
    }
    ++m_count;  // the object's own number
    return result;
}

void CArchive::WriteReference(uint32_t object) {
    if (object < BigTag)
        Put(static_cast<uint16_t>(object));
    else
        Put(BigTag).Put(object);
}

void CArchive::ReadReference(uint32_t object) {
    uint16_t tag;
    Get(tag);
    uint32_t number = tag;
    if (tag == BigTag) Get(number);
    if (number != object) Refuse("A reference names another object");
}

uint32_t CArchive::ReadAnyReference() {
    const size_t start = m_position;
    uint16_t tag;
    Get(tag);
    uint32_t number = tag;
    if (tag == BigTag) Get(number);
    if (!(tag & ClassBit) && number >= 1 && number <= m_count) return number;
    m_position = start;
    return 0;
}
