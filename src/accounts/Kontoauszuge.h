// The statements of all accounts with bookings in one file, as plain text or as a LaTeX document. The accounts folder
// has a command for each.
#pragma once

#include "platform/CString.h"

class CKonto;

// The texts that a report appends are the bytes of the file, but for their line ends.
class CAbstractReport {
public:
    virtual ~CAbstractReport() = default;
    virtual CString GetExtension() const = 0;
    // Appends the statement of the account with all below it.
    virtual void WriteKonto(const CKonto& konto, CString& text) const = 0;
    // Makes the whole file of the statements, with a last line unless that is empty.
    virtual void Finish(CString& text, const CString& lastLine) const = 0;
};

// A plain text in the program's code page.
class CTxtReport : public CAbstractReport {
public:
    CString GetExtension() const override { return "txt"; }
    void WriteKonto(const CKonto& konto, CString& text) const override;
    void Finish(CString& text, const CString& lastLine) const override;
};

// A LaTeX document in UTF-8.
class CTexReport : public CAbstractReport {
public:
    CString GetExtension() const override { return "tex"; }
    void WriteKonto(const CKonto& konto, CString& text) const override;
    void Finish(CString& text, const CString& lastLine) const override;
};
