// The binary records of entries and of the values inside them, and copies by the same tables.
#include "tree/CTreeEntry.h"
#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "tree/Session.h"
#include "util/Dates.h"
#include "util/Numbers.h"

namespace {

constexpr int MaxDepth = 500;
constexpr const char* PlainArray = "CObArray";
constexpr const char* SortedArray = "CPropertySort";

// Counts how deep lists lie inside one another. The limit holds for writing too: what is written can also be read.
class OneDeeper {
public:
    explicit OneDeeper(CArchive& archive) : m_archive(archive) {
        if (++archive.Depth > MaxDepth) throw CArchiveException("The entries lie too deep inside one another");
    }
    ~OneDeeper() { --m_archive.Depth; }
    OneDeeper(const OneDeeper&) = delete;

private:
    CArchive& m_archive;
};

void WriteValues(const Field& field, const void* object, CArchive& archive);
void ReadValues(const Field& field, void* object, CArchive& archive);

void WriteField(const Field& field, const void* object, CArchive& archive) {
    switch (field.Kind) {
        case FieldKind::Text:
            archive << field.In<CString>(object);
            break;
        case FieldKind::Flag:
            archive << int32_t(field.In<bool>(object));
            break;
        case FieldKind::Int:
            archive << field.In<int>(object);
            break;
        case FieldKind::Number:
            archive << field.In<double>(object);
            break;
        case FieldKind::Date:
            archive << field.In<COleDateTime>(object);
            break;
        case FieldKind::Reference:
            archive << field.In<EntryReferenceBase>(object).GetText();
            break;
        case FieldKind::Values:
            WriteValues(field, object, archive);
            break;
    }
}

void ReadField(const Field& field, void* object, CArchive& archive) {
    switch (field.Kind) {
        case FieldKind::Text:
            archive >> field.In<CString>(object);
            break;
        case FieldKind::Flag: {
            int32_t flag;
            archive >> flag;
            field.In<bool>(object) = flag != 0;
            break;
        }
        case FieldKind::Int:
            archive >> field.In<int>(object);
            break;
        case FieldKind::Number:
            archive >> field.In<double>(object);
            break;
        case FieldKind::Date:
            archive >> field.In<COleDateTime>(object);
            break;
        case FieldKind::Reference: {
            CString text;
            archive >> text;
            field.In<EntryReferenceBase>(object).SetText(text);
            break;
        }
        case FieldKind::Values:
            ReadValues(field, object, archive);
            break;
    }
}

const std::vector<RecordItem>& ReadVersion(const TypeTable& type, CArchive& archive, int& version) {
    archive >> version;
    auto record = type.GetRecord(version);
    if (!record)
        archive.Refuse(type.GetClassName() + " has the unknown version " + IntStr(version) +
                       ": was it written by a newer program?");
    return *record;
}

// Items that need no entry: fields, constants and old items.
void WriteItem(const TypeTable& type, const RecordItem& item, const void* object, CArchive& archive) {
    switch (item.What) {
        case RecordItem::AField:
            WriteField(type.GetFields()[item.Index], object, archive);
            break;
        case RecordItem::Int:
            archive << item.Constant;
            break;
        case RecordItem::Number:
            archive << double(item.Constant);
            break;
        case RecordItem::Text:
            archive << CString();
            break;
        case RecordItem::Old:
            type.GetOldItem(item.Index).Write(object, archive);
            break;
        default:
            break;
    }
}

void ReadItem(const TypeTable& type, const RecordItem& item, void* object, CArchive& archive) {
    int32_t integer;
    double number;
    CString text;
    switch (item.What) {
        case RecordItem::AField:
            ReadField(type.GetFields()[item.Index], object, archive);
            break;
        case RecordItem::Int:
            archive >> integer;
            break;
        case RecordItem::Number:
            archive >> number;
            break;
        case RecordItem::Text:
            archive >> text;
            break;
        case RecordItem::Old:
            type.GetOldItem(item.Index).Read(object, archive);
            break;
        default:
            break;
    }
}

void WriteValue(const TypeTable& type, const void* value, CArchive& archive) {
    const int version = type.GetNewestVersion();
    archive << version;
    for (auto& item : *type.GetRecord(version)) WriteItem(type, item, value, archive);
}

void WriteValues(const Field& field, const void* object, CArchive& archive) {
    const auto& access = field.Values;
    const void* list = &field.In<char>(object);
    size_t count = access.Size(list);
    archive.WriteCount(count);
    for (size_t i = 0; i < count; ++i) {
        archive.WriteClass(access.Type->GetClassName());
        WriteValue(*access.Type, access.At(list, i), archive);
    }
}

void ReadValue(const TypeTable& type, void* value, CArchive& archive) {
    int version;
    for (auto& item : ReadVersion(type, archive, version)) ReadItem(type, item, value, archive);
}

void ReadValues(const Field& field, void* object, CArchive& archive) {
    const auto& access = field.Values;
    void* list = &field.In<char>(object);
    access.Clear(list);
    for (size_t left = archive.ReadCount(); left > 0; --left) {
        auto stored = archive.ReadClass();
        if (!stored) continue;
        if (stored->Name != access.Type->GetClassName()) archive.Refuse(stored->Name + " is not expected here");
        ReadValue(*access.Type, access.Append(list), archive);
    }
}

// What stands in front of a child list. Null arrays are read as empty ones.
size_t ReadArrayHead(CArchive& archive) {
    auto stored = archive.ReadClass();
    if (!stored) return 0;
    if (stored->Name != PlainArray && stored->Name != SortedArray)
        archive.Refuse("A list was expected instead of " + stored->Name);
    return archive.ReadCount();
}

const EntryType& GetEntryType(ArchiveClass& stored, const CArchive& archive) {
    if (!stored.Type) stored.Type = EntryType::FindClass(stored.Name);
    auto type = static_cast<const EntryType*>(stored.Type);
    if (!type || type->IsAbstract()) archive.Refuse("The program does not know entries of the class " + stored.Name);
    return *type;
}

// Skips a list of old records that is not used any more. Records have no length, so each element must be read all the
// same: an entry of any kind, or a value like the owner's own.
void SkipArray(const EntryType& owner, CArchive& archive) {
    size_t count = ReadArrayHead(archive);
    if (count == 0) return;
    const OneDeeper deeper(archive);
    for (; count > 0; --count) {
        auto stored = archive.ReadClass();
        if (!stored) continue;
        auto values = std::ranges::find_if(owner.GetFields(), [&](auto& field) {
            return field.Values.Type && field.Values.Type->GetClassName() == stored->Name;
        });
        if (values != owner.GetFields().end())
            ReadValue(*values->Values.Type, values->Values.Type->MakeObject().get(), archive);
        else
            GetEntryType(*stored, archive).Create()->Serialize(archive);
    }
}

// Null, a reference back to an object that was read, or a whole entry of any kind, which a list may still claim.
void SkipEntry(CArchive& archive) {
    if (archive.ReadAnyReference()) return;
    auto stored = archive.ReadClass();
    if (!stored) return;
    const OneDeeper deeper(archive);
    const uint32_t number = archive.GetLastObject();
    auto entry = GetEntryType(*stored, archive).Create();
    entry->Serialize(archive);
    archive.GetEarlyEntries().emplace(number, std::move(entry));
}

// Null, with nothing read, unless a reference back stands here. Only one list may claim an entry.
std::unique_ptr<CTreeEntry> ClaimEarlyEntry(CArchive& archive) {
    const uint32_t number = archive.GetEarlyEntries().empty() ? 0 : archive.ReadAnyReference();
    if (!number) return nullptr;
    const auto early = archive.GetEarlyEntries().extract(number);
    if (!early) archive.Refuse("An object stands here a second time");
    return early.mapped()->CloneForPaste();
}

void WriteArrayHead(CArchive& archive, bool sorted, size_t count) {
    archive.WriteClass(sorted ? SortedArray : PlainArray, sorted ? 1 : 0);
    archive.WriteCount(count);
}

void CopyField(const Field& field, void* to, const void* from, bool withLinks) {
    switch (field.Kind) {
        case FieldKind::Text:
            field.In<CString>(to) = field.In<CString>(from);
            break;
        case FieldKind::Flag:
            field.In<bool>(to) = field.In<bool>(from);
            break;
        case FieldKind::Int:
            field.In<int>(to) = field.In<int>(from);
            break;
        case FieldKind::Number:
            field.In<double>(to) = field.In<double>(from);
            break;
        case FieldKind::Date:
            field.In<COleDateTime>(to) = field.In<COleDateTime>(from);
            break;
        case FieldKind::Reference: {
            auto& source = field.In<EntryReferenceBase>(from);
            if (withLinks)
                field.In<EntryReferenceBase>(to) = source;
            else
                field.In<EntryReferenceBase>(to).SetText(source.GetText());
            break;
        }
        case FieldKind::Values: {
            const auto& access = field.Values;
            void* target = &field.In<char>(to);
            const void* source = &field.In<char>(from);
            access.Clear(target);
            for (size_t i = 0; i < access.Size(source); ++i) {
                void* value = access.Append(target);
                for (auto& inner : access.Type->GetFields()) CopyField(inner, value, access.At(source, i), withLinks);
            }
            break;
        }
    }
}

bool IsEqualField(const Field& field, const void* a, const void* b) {
    switch (field.Kind) {
        case FieldKind::Text:
            return field.In<CString>(a) == field.In<CString>(b);
        case FieldKind::Flag:
            return field.In<bool>(a) == field.In<bool>(b);
        case FieldKind::Int:
            return field.In<int>(a) == field.In<int>(b);
        case FieldKind::Number:
            return field.In<double>(a) == field.In<double>(b);
        case FieldKind::Date:
            return IsIdentical(field.In<COleDateTime>(a), field.In<COleDateTime>(b));
        case FieldKind::Reference:
            return field.In<EntryReferenceBase>(a).GetText() == field.In<EntryReferenceBase>(b).GetText();
        case FieldKind::Values:
            break;
    }
    const auto& access = field.Values;
    const void *left = &field.In<char>(a), *right = &field.In<char>(b);
    if (access.Size(left) != access.Size(right)) return false;
    for (size_t i = 0; i < access.Size(left); ++i)
        for (auto& inner : access.Type->GetFields())
            if (!IsEqualField(inner, access.At(left, i), access.At(right, i))) return false;
    return true;
}

}  // namespace

void ValueType::Serialize(void* value, CArchive& archive) const {
    archive.IsLoading() ? ReadValue(*this, value, archive) : WriteValue(*this, value, archive);
}

int CTreeEntry::GetStoreVersion() const {
    auto& type = GetType();
    const int newest = type.GetNewestVersion(), version = m_storeVersion ? m_storeVersion : newest;
    return version == newest && type.NeedsNewest && !type.NeedsNewest(this) ? newest - 1 : version;
}

void CTreeEntry::Serialize(CArchive& archive) {
    if (archive.IsLoading()) {
        if (!archive.IsSingleCopy()) ClearForLoad();
        Load(archive);
        return;
    }
    uint32_t note = 0;
    StoreRecord(archive, GetType(), GetStoreVersion(), note);
}

void CTreeEntry::StoreRecord(CArchive& archive, const EntryType& type, int version, uint32_t& note) {
    auto record = type.GetRecord(version);
    if (!record) record = type.GetRecord(version = type.GetNewestVersion());
    archive << version;
    for (auto& item : *record) {
        switch (item.What) {
            case RecordItem::Base:
                StoreRecord(archive, *type.Base, type.Base->GetNewestVersion(), note);
                break;
            case RecordItem::Note:
                if (m_note) {
                    m_note->Store(archive);
                    note = archive.GetLastObject();
                } else {
                    archive.WriteNull();
                }
                break;
            case RecordItem::NoteAgain:
                archive.WriteReference(note);
                break;
            case RecordItem::NoEntry:
                archive.WriteNull();
                break;
            case RecordItem::RestOfList:
            case RecordItem::EmptyArray:
                if (!archive.IsSingleCopy()) WriteArrayHead(archive, false, 0);
                break;
            case RecordItem::AList:
            case RecordItem::APlainList: {
                auto& list = type.GetLists()[item.Index];
                StoreList(archive, list, list.Sorted && item.What == RecordItem::AList);
                break;
            }
            default:
                WriteItem(type, item, this, archive);
        }
    }
}

void CTreeEntry::StoreList(CArchive& archive, const ChildListInfo& list, bool sorted) const {
    if (archive.IsSingleCopy()) return;
    const auto children = list.In(*this).GetAll();
    WriteArrayHead(archive, sorted, children.size());
    if (children.empty()) return;
    const OneDeeper deeper(archive);
    for (auto& child : children) {
        archive.WriteClass(child->GetType().GetClassName());
        child->Serialize(archive);
    }
}

void CTreeEntry::Load(CArchive& archive) {
    m_note.reset();
    uint32_t note = 0;
    LoadRecord(archive, GetType(), note);
    EnsureDefaults();
}

void CTreeEntry::LoadRecord(CArchive& archive, const EntryType& type, uint32_t& note) {
    int version;
    auto& record = ReadVersion(type, archive, version);
    if (&type == m_type) m_storeVersion = static_cast<int16_t>(g_Session.g_bNoUpdate ? version : 0);
    for (auto& item : record) {
        switch (item.What) {
            case RecordItem::Base:
                LoadRecord(archive, *type.Base, note);
                break;
            case RecordItem::Note:
                if (auto stored = archive.ReadClass()) {
                    if (stored->Name != CDataNote::ClassName) archive.Refuse(stored->Name + " is not expected here");
                    note = archive.GetLastObject();
                    m_note.emplace().Load(archive);
                }
                break;
            case RecordItem::NoteAgain:
                archive.ReadReference(note);
                break;
            case RecordItem::NoEntry:
                SkipEntry(archive);
                break;
            case RecordItem::EmptyArray:
                if (!archive.IsSingleCopy()) SkipArray(type, archive);
                break;
            case RecordItem::AList:
            case RecordItem::APlainList:
            case RecordItem::RestOfList:
                LoadList(archive, type.GetLists()[item.Index]);
                break;
            default:
                ReadItem(type, item, this, archive);
        }
    }
    if (!archive.IsSingleCopy()) type.AfterRead(static_cast<CTreeEntry*>(this), version);
}

void CTreeEntry::LoadList(CArchive& archive, const ChildListInfo& list) {
    size_t count = archive.IsSingleCopy() ? 0 : ReadArrayHead(archive);
    if (count == 0) return;
    const OneDeeper deeper(archive);
    list.In(*this).Reserve(count);
    for (; count > 0; --count) {
        auto entry = ClaimEarlyEntry(archive);
        auto stored = entry ? nullptr : archive.ReadClass();
        if (!entry && !stored) continue;
        auto& type = entry ? entry->GetType() : GetEntryType(*stored, archive);
        if (!list.MayHold(type))
            archive.Refuse(type.GetClassName() + " can't stand in the list " + list.Name + " of " +
                           GetType().GetClassName());
        if (!entry) (entry = type.Create())->Load(archive);
        auto& children = list.In(*this);
        children.Attach(*this, children.GetCount(), std::move(entry));
    }
}

void CTreeEntry::CopyFields(const CTreeEntry& source, bool withLinks) {
    FollowRenamesFor(GetType());
    for (auto& field : GetType().GetFields()) CopyField(field, this, &source, withLinks);
    m_note = source.m_note;
    m_storeVersion = source.m_storeVersion;
    m_new = source.m_new;
}

void CTreeEntry::CopyChildren(const CTreeEntry& source) {
    for (auto& list : GetType().GetLists()) {
        if (!list.Stored) continue;
        auto& target = list.In(*this);
        target.Clear();
        for (auto& child : list.In(source).GetAll()) target.Attach(*this, target.GetCount(), child->CloneForPaste());
    }
}

std::unique_ptr<CTreeEntry> CTreeEntry::Clone() const {
    auto copy = GetType().Create();
    copy->CopyFields(*this, true);
    copy->SetDocumentPointer(m_document, m_parent);
    return copy;
}

std::unique_ptr<CTreeEntry> CTreeEntry::CloneForPaste() const {
    auto copy = GetType().Create();
    copy->CopyFields(*this, false);
    copy->CopyChildren(*this);
    copy->EnsureDefaults();
    return copy;
}

void CTreeEntry::CopyFrom(const CTreeEntry& source) {
    if (&source == this) return;
    if (&source.GetType() != &GetType())
        throw std::logic_error("copy of " + source.GetType().Name + " into " + GetType().Name);
    CopyFields(source, false);
    CopyChildren(source);
}

void CTreeEntry::TakeFields(const CTreeEntry& source, const std::function<bool()>& mayStay) {
    const auto before = Clone();
    for (auto& field : GetType().GetFields()) {
        CopyField(field, this, &source, false);
        if (!mayStay()) CopyField(field, this, before.get(), true);
    }
}

bool CTreeEntry::IsEqual(const CTreeEntry& other) const {
    if (&GetType() != &other.GetType() || m_note != other.m_note) return false;
    for (auto& field : GetType().GetFields())
        if (!IsEqualField(field, this, &other)) return false;
    return true;
}

void CTreeEntry::ClearForLoad() {
    // The defaults come from a fresh entry, because some of them are the present moment.
    auto fresh = GetType().Create();
    for (auto& field : GetType().GetFields()) CopyField(field, this, fresh.get(), false);
    for (auto& list : GetType().GetLists()) list.In(*this).Clear();
    m_note.reset();
}
