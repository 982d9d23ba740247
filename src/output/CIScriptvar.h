// Names the page script of a report. While a report holds such settings and the file is there, the script takes the
// place of header and footer. The program itself gives no report such settings.
#pragma once

#include "platform/CString.h"

class CBerichtScript;

class CIScriptvar {
public:
    virtual ~CIScriptvar() = default;

    // The folder of the pictures. Empty: their names are taken as they are.
    virtual CString GetFolder() const { return {}; }
    // The path of the script, counted from the program's folder.
    virtual CString GetFileName() const { return "default.txt"; }
    // Called around every run of the script: one for each page, and one as page 0 before the layout.
    virtual void OnBeforeRun(CBerichtScript&) {}
    virtual void OnAfterRun(CBerichtScript&) {}
};
