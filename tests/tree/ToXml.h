// An entry as XML text, and back.
#pragma once

#include <gtest/gtest.h>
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

inline void FromXml(CTreeEntry& entry, const std::string& text) {
    tinyxml2::XMLDocument document;
    ASSERT_EQ(document.Parse(text.c_str()), tinyxml2::XML_SUCCESS) << text;
    entry.ReadXML(*document.RootElement());
}
