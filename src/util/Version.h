// Which program this is. The version is also kept in saved projects.
#pragma once

#include "platform/CString.h"

CString GetProgramVersion();
CString GetBuildDate();
// Date and time.
CString GetBuildDateText();
