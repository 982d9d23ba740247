// The eight projects used last, the newest first: opened, saved, or in front when the program was closed.
#pragma once

#include <vector>

#include "platform/CString.h"

std::vector<CString> GetRecentFiles();
void AddRecentFile(const CString& path);
void RemoveRecentFile(const CString& path);
