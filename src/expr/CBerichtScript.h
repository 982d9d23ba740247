// A page script draws on a page of a report and sets its layout values:
//
//     SCRIPT("Kopf")
//         BorderTop = 30;  // a variable that the report has made
//         TEXT 14 (10, 5) "Printed on [DATE]" RGB(0, 0, 128);
//         IF "[MONTH]" = "12" THEN BITMAP 'star.png' (150, 2)-(0, 20);
//     END
//
// Lengths are in script units of about a millimetre, font sizes in points.
#pragma once

#include "expr/CScriptBase.h"
#include "expr/Literale.h"

class CBerichtScript;
class CDC;
class ScriptRun;

// A statement.
class CBericht_Steuerbefehl : public CSprachelement {
public:
    virtual void Execute(ScriptRun& run) const = 0;
};
using Steuerbefehle = std::vector<std::unique_ptr<CBericht_Steuerbefehl>>;

// Takes "//" and "/* */" as comments.
class CBerichtScan : public CScanner {
public:
    using CScanner::CScanner;
    bool SkipComment() override;
    // What stands behind END stays unread.
    std::unique_ptr<CBerichtScript> ParseScript();
};

class CBerichtScript : public CScriptBase {
public:
    // Units of the drawing surface in one of the script.
    static constexpr double Scale = 4000.0 / 169;
    static constexpr int MaxStatements = 100'000;
    // Lengths and font sizes are added and multiplied as integers further on. These limits lie far beyond any paper.
    static constexpr int MaxLength = 1'000'000, MaxFontSize = 1000;

    // A run that has not ended after MaxStatements stops with a CException that names the file.
    void Run(CDC& dc);
    void RunWithoutDrawing();

    // In the units of the drawing surface. A length that the script has not assigned comes back as it was.
    void SetScaledNumberVariable(const CString& name, int length) { SetNumberVariable(name, length / Scale); }
    void GetScaledIntVariable(const CString& name, int& length) const;
    void GetIntVariable(const CString& name, int& value) const;

    std::unique_ptr<CZeichenkette> Name;
    Steuerbefehle Statements;
    CString Folder;  // of the pictures
    CString SourceText, FilePath;
};
