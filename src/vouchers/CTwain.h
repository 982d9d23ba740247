// Scanners, through SANE, which starts at the first use. Work that may take long runs on another thread behind a
// progress window; a failure raises a CException.
#pragma once

#include <functional>
#include <vector>

#include "platform/CString.h"

class Progress;

struct ScannedSheet {
    int Width = 0, Height = 0;
    int Channels = 1;  // grey, or red, green and blue
    bool BlackAndWhite = false;
    int Resolution = 0;            // dots per inch; 0: not known
    std::vector<uint8_t> Samples;  // a byte each, 0 for black; row behind row without gaps
};

// An open scanner.
class CTwain {
public:
    struct Source {
        CString Name, Title;
    };
    // Also finds the scanners on the local network.
    static std::vector<Source> FindSources();

    explicit CTwain(const CString& name);
    ~CTwain();
    CTwain(const CTwain&) = delete;

    // Setting one of these options may change what the others offer.
    static constexpr const char* Options[] = {"source", "mode", "depth", "resolution"};
    // None where the scanner does not have that option.
    std::vector<CString> GetChoices(const char* option) const;
    CString GetOption(const char* option) const;
    // A value that is none of the option's choices is passed over.
    void SetOption(const char* option, const CString& value);

    // Scans one sheet, or all that lie in the feeder, until CopyImage answers false or the user cancels. Only whole
    // sheets are handed over.
    void Acquire(const std::function<bool(const ScannedSheet&)>& CopyImage);

private:
    void* m_handle = nullptr;
};
