// The log file: one a day in the user's data folder, when the program was started with the switch LOG.
#pragma once

#include "platform/CString.h"

// Deletes the "log.txt" that older versions wrote into their own folder.
void StartLog();
void StopLog();
void WriteLog(const CString& message);
