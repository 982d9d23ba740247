// Starting other programs, always with a list of arguments and never through a shell; and letting the windows react
// during long work.
#pragma once

#include <sys/types.h>

#include <chrono>
#include <optional>
#include <span>
#include <vector>

#include "platform/CString.h"

// The command text of an export or import definition: split at blanks outside double quotes.
std::vector<CString> SplitCommandLine(const CString& command);
// Quotes the argument so that it stays one word of such a text.
CString QuoteArgument(const CString& argument);

// The process, which the caller has to wait for; 0 on failure. It leads a process group of its own, so that it can be
// ended with all that it has started. "streams" are the descriptors that become its input, output and error output.
pid_t StartProcess(const std::vector<CString>& arguments, const CString& folder, std::span<const int> streams = {});

struct ProgramStart {
    bool Started = false;
    int ExitCode = 0;  // 0 unless the end was waited for, -1 when the program was killed
    bool Cancelled = false, TimedOut = false;
};
// Paths among the arguments have to be real ones: FromRealPath(ToRealPath(path)). Waiting lets the windows react.
// Without a folder the program starts in its own, where its path names one, else in the current one.
ProgramStart RunProgram(const std::vector<CString>& arguments, const CString& folder = {}, bool wait = false);
// Waits behind a progress window. Its Cancel, or the limit, ends the program and all that it has started.
ProgramStart RunProgramWithProgress(const std::vector<CString>& arguments, const CString& folder, const CString& title,
                                    std::optional<std::chrono::milliseconds> limit = {}, const CString& text = {});
// Runs such a command text in the current folder. The title is that of the progress window while the program is waited
// for.
ProgramStart RunCommand(const CString& command, bool wait, const CString& title);

void PumpMessages();
void WaitAndPumpMessages(int milliseconds);
