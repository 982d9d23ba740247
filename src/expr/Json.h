// Reads JSON texts. Unlike the standard's, strings have no escapes, keywords take any case, and a list may end with a
// comma.
#pragma once

#include <vector>

#include "expr/Literale.h"

class CJsonArray;
class CJsonObject;

// A JSON value. A question that does not fit its type gets the empty answer; objects and arrays that it hands out stay
// its own.
class CJson : public CSprachelement {
public:
    enum Type { Null = 0, String = 1, Object = 2, Array = 3, Bool = 4, Number = 5 };

    virtual Type GetType() const { return Null; }
    // The text of a string, a number (with the user's decimal separator) or a truth value.
    virtual CString GetText() const { return {}; }
    virtual double GetNumber() const { return 0; }
    virtual const CJsonObject* GetObject() const { return nullptr; }
    virtual const CJsonArray* GetArray() const { return nullptr; }
    virtual bool GetBool() const { return false; }
};

// One value; the text behind it stays unread.
std::unique_ptr<CJson> ParseJson(CScanner& scanner);

struct CJS_member : CSprachelement {
    const CString& GetName() const { return Key->Text; }
    std::unique_ptr<Cstring_expression> Key;
    std::unique_ptr<CJson> Value;
};

class CJsonObject : public CJson {
public:
    Type GetType() const override { return Object; }
    const CJsonObject* GetObject() const override { return this; }

    // The value of the first member with exactly this key.
    CString GetMemberText(const CString& key) const { return GetMember(key).GetText(); }
    double GetMemberNumber(const CString& key) const { return GetMember(key).GetNumber(); }
    const CJsonObject* GetMemberObject(const CString& key) const { return GetMember(key).GetObject(); }
    const CJsonArray* GetMemberArray(const CString& key) const { return GetMember(key).GetArray(); }
    bool GetMemberBool(const CString& key) const { return GetMember(key).GetBool(); }

    std::vector<std::unique_ptr<CJS_member>> Members;

private:
    const CJson& GetMember(const CString& key) const;
};

class CJsonArray : public CJson {
public:
    Type GetType() const override { return Array; }
    const CJsonArray* GetArray() const override { return this; }

    int GetCount() const { return static_cast<int>(Elements.size()); }
    // Null outside the array.
    const CJson* GetAt(int index) const { return index >= 0 && index < GetCount() ? Elements[index].get() : nullptr; }

    std::vector<std::unique_ptr<CJson>> Elements;
};
