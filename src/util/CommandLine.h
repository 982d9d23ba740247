// The words the program was started with: switches ("/LOG" or "-log") and a project file.
#pragma once

#include <vector>

#include "platform/CString.h"

// The arguments behind the program's own name.
void SetCommandLine(std::vector<CString> arguments);
// The name has to be one of the table in CommandLine.cpp.
bool HasCommandLineSwitch(const CString& name);
// The first argument that is no switch.
bool GetCommandLineFilename(CString& filename);
