// The eight projects opened or saved last, the newest first.
#pragma once

#include <vector>

#include "platform/CString.h"

std::vector<CString> GetRecentFiles();
void AddRecentFile(const CString& path);
void RemoveRecentFile(const CString& path);
