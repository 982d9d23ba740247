// A program that is kept running and talked to through three pipes. Its output and its error output are read as they
// come, on a thread that counts as running (CThread.h) until the program or its output has ended.
#pragma once

#include <sys/types.h>

#include <condition_variable>
#include <mutex>
#include <optional>
#include <vector>

#include "platform/CString.h"
#include "util/CThread.h"

class CIOProcess final : private CThread {
public:
    CIOProcess() = default;
    // Closes the program's input, ends the program if it stays, and waits for it.
    ~CIOProcess() override;

    // May be called once. Arguments and folder as for RunProgram; false when the program did not start.
    bool Start(const std::vector<CString>& arguments, const CString& folder);
    // False when the program does not read any more.
    bool Write(std::string_view bytes);
    // Waits for the mark, and takes it and the bytes before it from the output. Nothing when the output ends without
    // it.
    std::optional<std::string> ReadUntil(std::string_view mark);
    // The error output since the last call, at least all that was written before the last mark.
    std::string TakeErrorOutput();

private:
    class PipeEnd {
    public:
        PipeEnd() = default;
        PipeEnd(const PipeEnd&) = delete;
        ~PipeEnd() { Close(); }
        static bool Connect(PipeEnd& reading, PipeEnd& writing);
        void Close();
        // Reads all that is there, without waiting. Closes the pipe at the end of the stream.
        std::string ReadAvailable();
        int Descriptor = -1;
    };

    void Run(std::stop_token stop) override;
    bool HasExited() const;

    pid_t m_process = 0;
    PipeEnd m_input, m_output, m_errors;

    std::mutex m_mutex;  // guards what follows
    std::condition_variable m_changed;
    std::string m_outputText, m_errorText;
    bool m_reading = false;
};
