// Writes entries and projects as they are stored, and reads them again.
#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "platform/CArchive.h"
#include "tree/CTreeDocument.h"

// The record, in the version that the entry is set to.
inline std::string ToRecord(CTreeEntry& entry) {
    CArchive archive;
    entry.Serialize(archive);
    return archive.TakeBytes();
}

// The entry has to take all of the bytes.
inline void FromRecord(CTreeEntry& entry, std::string_view bytes) {
    CArchive archive(bytes);
    entry.Serialize(archive);
    EXPECT_EQ(archive.GetRemaining(), 0u) << "of a record of " << entry.GetType().Name;
}

// Like FromRecord, and the entry has to write the same bytes again in their version.
inline void FromRecordAndBack(CTreeEntry& entry, std::string_view bytes, int version) {
    FromRecord(entry, bytes);
    entry.SetStoreVersion(version);
    EXPECT_EQ(ToRecord(entry), bytes) << "version " << version;
}

// Saves a copy in each format, and checks the project that is opened from it.
inline void InBothFormats(CTreeDocument& document, const std::function<void(CTreeDocument& read)>& check) {
    const QTemporaryDir folder;
    for (auto name : {"/a.pek", "/a.xpek"}) {
        SCOPED_TRACE(name);
        const CString path = folder.path().toStdString() + name;
        CTreeDocument read;
        ASSERT_TRUE(document.SaveCopy(path) && read.OnOpenDocument(path));
        check(read);
    }
}
