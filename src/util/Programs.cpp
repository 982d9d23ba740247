#include "util/Programs.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <thread>

#include "platform/UserInterface.h"
#include "util/Guards.h"
#include "util/Paths.h"

std::vector<CString> SplitCommandLine(const CString& command) {
    std::vector<CString> arguments;
    bool quoted = false, inside = false;
    for (const char character : command) {
        if (!quoted && (character == ' ' || character == '\t')) {
            inside = false;
            continue;
        }
        if (!std::exchange(inside, true)) arguments.emplace_back();
        if (character == '"')
            quoted = !quoted;
        else
            arguments.back() += character;
    }
    return arguments;
}

CString QuoteArgument(const CString& argument) {
    return argument.Contains(" ") ? CString('"' + argument + '"') : argument;
}

pid_t StartProcess(const std::vector<CString>& arguments, const CString& folder, std::span<const int> streams) {
    if (arguments.empty() || arguments[0].IsEmpty()) return 0;
    std::vector<std::string> texts;
    for (const CString& argument : arguments) texts.push_back(ToRealText(argument));
    std::string start = ToRealPath(folder).native();
    // A name without folder is looked for in PATH; any other must not depend on the folder the program starts in.
    if (!GetFileDirectory(arguments[0]).IsEmpty()) {
        const std::filesystem::path program = std::filesystem::absolute(ToRealPath(arguments[0]));
        texts[0] = program;
        if (start.empty()) start = program.parent_path();
    }
    std::vector<char*> pointers;
    for (std::string& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (!start.empty()) posix_spawn_file_actions_addchdir_np(&actions, start.c_str());
    for (int number = 0; const int stream : streams) posix_spawn_file_actions_adddup2(&actions, stream, number++);
    posix_spawn_file_actions_addclosefrom_np(&actions, 3);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETPGROUP);
    pid_t process = 0;
    const int error = posix_spawnp(&process, pointers[0], &actions, &attributes, pointers.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    return error == 0 ? process : 0;
}

static int GetExitCode(int status) { return WIFEXITED(status) ? WEXITSTATUS(status) : -1; }

ProgramStart RunProgram(const std::vector<CString>& arguments, const CString& folder, bool wait) {
    const pid_t process = StartProcess(arguments, folder);
    if (!process) return {};
    if (!wait) {
        // Somebody has to wait for the program's end, else its entry in the process table stays.
        std::thread([process] { waitpid(process, nullptr, 0); }).detach();
        return {true, 0};
    }
    int status = 0;
    while (waitpid(process, &status, WNOHANG) == 0) WaitAndPumpMessages(10);
    return {true, GetExitCode(status)};
}

ProgramStart RunProgramWithProgress(const std::vector<CString>& arguments, const CString& folder, const CString& title,
                                    std::optional<std::chrono::milliseconds> limit, const CString& text) {
    const pid_t process = StartProcess(arguments, folder);
    if (!process) return {};
    const auto started = std::chrono::steady_clock::now();
    const auto progress = UserInterface::Current().ShowProgress(title);
    progress->SetRange(0);
    ProgramStart result{.Started = true};
    int status = 0;
    while (waitpid(process, &status, WNOHANG) == 0) {
        progress->SetText(text.empty() ? arguments[0] : text);
        result.Cancelled = progress->IsCancelled();
        result.TimedOut = limit && std::chrono::steady_clock::now() - started > *limit;
        if (result.Cancelled || result.TimedOut) {
            kill(-process, SIGKILL);
            waitpid(process, &status, 0);
            break;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    result.ExitCode = GetExitCode(status);
    return result;
}

ProgramStart RunCommand(const CString& command, bool wait, const CString& title) {
    const auto arguments = SplitCommandLine(command);
    const CString folder = FromRealPath(std::filesystem::current_path());
    return wait ? RunProgramWithProgress(arguments, folder, title) : RunProgram(arguments, folder);
}

void PumpMessages() {
    if (IsMainThread())
        UserInterface::Current().PumpMessages();
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
}

void WaitAndPumpMessages(int milliseconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (std::chrono::steady_clock::now() < end) {
        PumpMessages();
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}
