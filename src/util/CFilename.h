// A path that knows how to take itself apart, and to test, read, write, copy and delete the file it names.
#pragma once

#include "platform/COleDateTime.h"
#include "platform/CString.h"

class CFilename : public CString {
public:
    CFilename() = default;
    CFilename(const CString& path) : CString(path) {}
    CFilename(const char* path) : CString(path) {}

    CString GetDirectory() const;
    CString GetName() const;
    CString GetTitle() const;
    CString GetExtension() const;  // with its dot, in lower case
    bool HasExtension(const CString& extension) const;
    void SetExtension(const CString& extension);
    void SetPath(const CString& folder, const CString& name);
    void SetTitle(const CString& title);
    // Creates the file too, so that the name is taken.
    void SetTempName(const CString& extension);

    bool Exists() const;
    bool IsWritable() const;
    COleDateTime GetModificationTime() const;
    bool IsNewerThan(const CFilename& other) const;

    bool ReadText(CString& text) const;
    // Line feeds become "\r\n".
    bool WriteText(const CString& text) const;
    bool CopyTo(const CFilename& target, bool onlyIfNewer = false) const;
    // At once when that is possible, else as soon as the file is free.
    void Delete(int delay = 0) const;
    void DeleteLater(int delay) const;
    // Becomes the path of the program that a shell would start under this name.
    bool FindInPath(const CString& name);
};
