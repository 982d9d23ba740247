// What the user chooses for a new project, and making it: empty, or from a specification. A specification is a project
// in the program's folder whose chart of accounts, folders and settings the new one takes over, without the bookings of
// its groups.
#pragma once

#include "tree/TypeTable.h"

class CTreeDocument;

struct CNeues_Projekt {
    static const ValueType Type;
    CNeues_Projekt();
    CString Vorgabe;  // one of GetVorgaben; empty: an empty project
    bool XML_Format = false;

    // What the dialog offers: the empty project first, then the titles of the files.
    static std::vector<CString> GetVorgaben();
    bool IsLeer() const;
    // Where the specification lies; the binary file goes before one in XML.
    CString GetDatei() const;

    // Fills a fresh document. False when the specification can't be read: the user was told, and it stays empty.
    bool Create(CTreeDocument& document) const;
    // The extension for the name that is asked for next.
    CString GetExtension() const { return XML_Format ? ".xpek" : ".pek"; }
};
