// The exceptions of the program, thrown and caught by value or reference.
#pragma once

#include <exception>

#include "platform/CString.h"

// Carries a text that can be shown to the user.
class CException : public std::exception {
public:
    explicit CException(CString message = {}) : m_message(std::move(message)) {}
    const CString& GetErrorMessage() const { return m_message; }
    const char* what() const noexcept override { return m_message.c_str(); }

private:
    CString m_message;
};

// The user was told, stop here: caught silently where the operation began.
class CUserException : public CException {
public:
    using CException::CException;
};

// A file could not be opened, read or written.
class CFileException : public CException {
public:
    using CException::CException;
};

// A record that can't be read: cut short, of an unknown class or version, or not what was expected.
class CArchiveException : public CException {
public:
    using CException::CException;
};
