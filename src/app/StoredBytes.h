// The blocks that the frame keeps of its own in the settings.
#pragma once

#include <QByteArray>

#include "platform/CString.h"

inline constexpr char WorkspaceSection[] = "Settings";

// Empty when it is missing or damaged: Qt trusts what it is given to restore.
QByteArray ReadWorkspaceBytes(const CString& name);
void StoreWorkspaceBytes(const CString& name, const QByteArray& bytes);
