// The base of everything that is stored in an archive or handed around by base pointer.
#pragma once

class CArchive;

class CObject {
public:
    CObject() = default;
    CObject(const CObject&) = default;
    CObject& operator=(const CObject&) = default;
    virtual ~CObject() = default;
    virtual void Serialize(CArchive&) {}
};
