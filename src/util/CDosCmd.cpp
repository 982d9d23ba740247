#include "util/CDosCmd.h"

#include <random>

#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "resources/strings/console.h"
#include "util/Paths.h"

// On a pipe the shell shows no prompt, so it prints a mark behind each command. The number in it tells it from a ">|>"
// in the command's own output, whose rest would else pass for that of the next command.
CDosCmd::CDosCmd() : m_mark(">|>" + std::to_string(std::random_device()())) {
    m_shell.Start({"/bin/sh"}, GetProgramDirectory());
}

CString CDosCmd::Execute(const CString& command) {
    // As one word for "eval", an open quote can't swallow the mark; through "command", it doesn't end the shell.
    const std::string line =
        "command eval " + ToRealText(QuoteForShell(command)) + " </dev/null; printf '" + m_mark + "'\n";
    const auto output = m_shell.Write(line) ? m_shell.ReadUntil(m_mark) : std::nullopt;
    m_errorText = FromUtf8(m_shell.TakeErrorOutput());
    if (!output) throw CException(LoadStr(Str::ShellNotRunning));
    CString text = FromUtf8(*output);
    text.Remove('\r');
    return text.TrimRight("\n");
}

CString QuoteForShell(const CString& text) {
    // In the form that the shell gets, since a code like "&#39;" becomes a quote too.
    CString real = ToRealText(text);
    real.Replace("'", "'\"'\"'");
    return FromRealPath(std::string("'" + real + "'"));
}
