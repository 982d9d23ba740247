#include "util/Containers.h"

void CDictionary::Add(const CString& key, const CString& value) { m_items.try_emplace(key.Trimmed(), value.Trimmed()); }

CString CDictionary::Translate(const CString& text) const {
    CString result = text;
    if (auto found = m_items.find(text.Trimmed()); found != m_items.end()) result.Replace(found->first, found->second);
    return result;
}
