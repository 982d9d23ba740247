#include <gtest/gtest.h>

#include "tree/TestEntries.h"

namespace {

TEST(ClipboardTexts, DescribeAnEntryByItsTable) {
    CTestbuchung booking;
    booking.Text = "a {b}\r\nc";
    booking.Datum = COleDateTime(2024, 2, 29);
    booking.Prozent = -0.0001;

    auto source = booking.CreateDataSource();
    ASSERT_TRUE(source);
    EXPECT_TRUE(source->IsDataAvailable("VOXAMTestbuchung"));
    const std::string head =
        R"({\rtf1\ansi\ansicpg1252\deff0\deflang1031{\fonttbl{\f0\fnil\fcharset0 Times New Roman;})"
        R"({\f1\fmodern\fcharset0 Courier New;}})"
        R"(\viewkind4\uc1\pard\f0\fs20\tx3408\b\f0\fs28 Test-Buchung\b0\fs20\par {\b Datum}:\tab 29.02.2024\par )"
        R"(Daten\par \pard\li568\tx3408 {\b Text}:\tab a \{b\}\par c\par {\b Soll}:\tab \par \pard\li0 )";
    EXPECT_EQ(*source->GetData(COleDataObject::RichText),
              head +
                  "Prüfung\\par \\pard\\li568\\tx3408 {\\b überprüft}:\\tab nein\\par \\pard\\li0 "
                  "{\\b Prozent}:\\tab 0,000\\par {\\b Länge}:\\tab 8,00\\par \\par}");
    EXPECT_EQ(*source->GetData(COleDataObject::PlainText),
              "Datum: 29.02.2024\r\nText:\ta {b}\r\nc\r\nSoll:\t\r\nüberprüft: nein\r\nProzent: 0,000\r\n"
              "Länge: 8,00\r\n");

    booking.uberpruft = true;
    booking.Anhange.Attach(booking, 0, std::make_unique<CTestbild>());
    booking.Anhange[0].Datei = "Büro.png";
    source = booking.CreateDataSource();
    EXPECT_EQ(*source->GetData(COleDataObject::RichText),
              head +
                  "Prüfung\\par \\pard\\li568\\tx3408 {\\b überprüft}:\\tab ja \\par {\\b überprüft am}:\\tab "
                  "02.01.2020\\par \\pard\\li0 Anhang\\par \\pard\\li568\\tx3408 B\\'fcro.png\\par \\pard\\li0 "
                  "{\\b Prozent}:\\tab 0,000\\par {\\b Länge}:\\tab 8,00\\par \\par}");
    EXPECT_TRUE(CString(*source->GetData(COleDataObject::PlainText))
                    .Contains("überprüft: ja\r\nüberprüft am: 02.01.2020\r\nProzent"));
}

}  // namespace
