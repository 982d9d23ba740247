#pragma once

#include <tinyxml2.h>

#include "tree/CTreeEntry.h"

// The entry's element, in one line.
inline CString ToXml(const CTreeEntry& entry, const CString& tag) {
    struct OneLine : tinyxml2::XMLPrinter {
        void PrintSpace(int) override {}
        void Putc(char character) override {
            if (character != '\n') XMLPrinter::Putc(character);
        }
    } printer;
    entry.WriteXML(printer, tag);
    return printer.CStr();
}
