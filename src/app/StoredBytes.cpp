#include "app/StoredBytes.h"

#include <QCryptographicHash>

#include "platform/Settings.h"

namespace {

constexpr int CheckLength = 4;

QByteArray GetCheck(const QByteArray& bytes) {
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha1).left(CheckLength);
}

}  // namespace

QByteArray ReadWorkspaceBytes(const CString& name) {
    const std::vector<uint8_t> stored = Settings::User().GetBytes(WorkspaceSection, name);
    const QByteArray all(reinterpret_cast<const char*>(stored.data()), static_cast<qsizetype>(stored.size()));
    const QByteArray bytes = all.mid(CheckLength);
    return all.startsWith(GetCheck(bytes)) ? bytes : QByteArray();
}

void StoreWorkspaceBytes(const CString& name, const QByteArray& bytes) {
    const QByteArray all = GetCheck(bytes) + bytes;
    Settings::User().Set(WorkspaceSection, name, std::vector<uint8_t>(all.begin(), all.end()));
}
