#include <gtest/gtest.h>

#include "tree/TestEntries.h"

namespace {

TEST(Properties, AreReadAndSetAsTexts) {
    CTestbuchung booking;
    struct {
        const char *Name, *Value, *Result;
    } cases[] = {
        {"Text", " a ", " a "},
        {"überprüft", "ja", "Ja"},
        {"überprüft", "Falsch", "Nein"},
        {"überprüft", "2", "Ja"},
        {"überprüft", "-1", "Nein"},
        {"überprüft", "WAHR", "Ja"},
        {"überprüft", "abc", "Nein"},
        {"überprüft", "x", "Ja"},
        {"überprüft", "", "Nein"},
        {"Prozent", "1.234,5", "1234,500"},
        {"Datum", "29.2.2024", "29.02.2024"},
        {"Datum", "?", "??.??.????"},
        {"Soll", "1200", "1200"},
    };
    for (auto& [name, value, result] : cases) {
        EXPECT_TRUE(booking.SetProperty(name, value)) << name;
        EXPECT_EQ(booking.GetProperty(name), result) << name << " " << value;
    }
    EXPECT_TRUE(booking.SetProperty("Sa", "x")) << "the name of a string resource";
    EXPECT_EQ(booking.GetProperty("Key Text"), "x");
    EXPECT_EQ(booking.GetProperty("Sortierung"), "#x");
    EXPECT_EQ(booking.GetProperty("DataNoteId"), "-");
    for (auto name : {"Key Text", "Sortierung", "DataNoteId", "text", "Testwert", ""})
        EXPECT_FALSE(booking.SetProperty(name, "1")) << name;
    for (auto name : {"text", "Testwert", "Key überprüft", ""}) EXPECT_EQ(booking.GetProperty(name), "") << name;
}

TEST(Properties, FillSquareBracketsInTheOrderOfTheTable) {
    CTestbuchung booking;
    booking.Text = "für [Soll] [Datum]";
    booking.Soll.SetText("1200");
    CString text = "[Text], [Sa]: [Prozent] [überprüft] [Sortierung] [Unbekannt]";
    booking.ReplaceFields(text);
    // The date stands before the text in the table.
    EXPECT_EQ(text, "für 1200 [Datum], für 1200 [Datum]: 0,000 [überprüft] #für 1200 ??.??.???? [Unbekannt]");
}

TEST(Properties, FillAngleBracketsFromTheNearestEntryThatHasAValue) {
    CTestbuchhaltung root;
    root.Name = "Müller {GmbH}\r\n<<Text>>";
    root.Buchungen.Attach(root, 0, std::make_unique<CTestbuchung>());
    auto& booking = root.Buchungen[0];
    booking.Text = "a\\b <<Text>>";
    struct {
        const char *Text, *Filled, *Marked;
    } cases[] = {
        {"<<Soll>>@<<-Prozent>>.", "0,000.", "<<Soll>>@0,000."},
        {"<<Prozent>>@<<Prozent>>", "0,000 0,000", "0,000 0,000"},
        {"<<\\f0 \\'fcberpr\\'fcft>>, <<\\'fcberpr\\'fcft_am>>", "Nein, 02.01.2020", "Nein, 02.01.2020"},
        {"%<%Text%>% <<offen", "<<Text>> <<offen", "<<Text>> <<offen"},
        // A value that brings its own placeholder again.
        {"<<Text>>", "a\\\\b <<Text>>", "a\\\\b <<Text>>"},
        {"<<Name>>", "M\\'fcller \\{GmbH\\}\\par a\\\\b <<Text>>", "M\\'fcller \\{GmbH\\}\\par a\\\\b <<Text>>"},
    };
    for (auto& [pattern, filled, marked] : cases) {
        CString text = pattern;
        booking.ReplaceAngleFields(text, false);
        EXPECT_EQ(text, filled);
        text = pattern;
        booking.ReplaceAngleFields(text, true);
        EXPECT_EQ(text, marked);
    }
}

}  // namespace
