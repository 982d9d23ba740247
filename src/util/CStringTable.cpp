#include "util/CStringTable.h"

#include "platform/CArchive.h"
#include "util/Numbers.h"

namespace {

constexpr int32_t RecordVersion = 1;
constexpr char PairClass[] = "CStringToString";

void ReadVersion(CArchive& archive, const CString& className) {
    int32_t version;
    archive >> version;
    if (version != RecordVersion) archive.Refuse(className + " has the unknown version " + IntStr(version));
}

}  // namespace

void CStringToString::Serialize(CArchive& archive) {
    if (archive.IsLoading()) {
        ReadVersion(archive, PairClass);
        archive >> First >> Second;
    } else {
        archive << RecordVersion << First << Second;
    }
}

void CStringTable::Serialize(CArchive& archive) {
    if (!archive.IsLoading()) {
        archive << RecordVersion;
        archive.WriteCount(Pairs.size());
        for (CStringToString& pair : Pairs) {
            archive.WriteClass(PairClass);
            pair.Serialize(archive);
        }
        return;
    }
    ReadVersion(archive, "CStringTable");
    std::vector<CStringToString> pairs;
    for (size_t left = archive.ReadCount(); left > 0; --left) {
        const ArchiveClass* stored = archive.ReadClass();
        if (!stored) continue;
        if (stored->Name != PairClass) archive.Refuse(stored->Name + " is not expected here");
        pairs.emplace_back().Serialize(archive);
    }
    Pairs = std::move(pairs);
}
