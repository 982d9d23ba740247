// A session with one shell, in the program's folder: a "cd" or a variable holds for the next command.
// Nothing in a project can be deleted while a session is open (CanDelete), so it belongs in a short scope.
#pragma once

#include "util/CIOProcess.h"

class CDosCmd {
public:
    CDosCmd();

    // Waits for the command, which gets no input, and returns its output without carriage returns and without line
    // feeds at the end. Raises CException when the shell did not start or has ended.
    CString Execute(const CString& command);
    // The error output of the last command.
    const CString& GetErrorText() const { return m_errorText; }

private:
    CIOProcess m_shell;
    std::string m_mark;
    CString m_errorText;
};

// Quotes the text so that the shell takes it as one word, whatever it holds.
CString QuoteForShell(const CString& text);
