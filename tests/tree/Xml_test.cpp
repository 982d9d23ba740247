#include <gtest/gtest.h>

#include "tree/TestEntries.h"
#include "tree/ToXml.h"

namespace {

std::unique_ptr<CTestbuchung> Read(const std::string& xml) {
    tinyxml2::XMLDocument document;
    EXPECT_EQ(document.Parse(xml.c_str()), tinyxml2::XML_SUCCESS) << xml;
    auto booking = std::make_unique<CTestbuchung>();
    booking->ReadXML(*document.RootElement());
    return booking;
}

std::string Write(const CTreeEntry& entry) { return ToXml(entry, "B"); }

TEST(Xml, WritesWhatDiffersFromADefault) {
    CTestbuchung booking;
    EXPECT_EQ(Write(booking), R"(<B TypeOf="Testbuchung" Datum="$$" uberpruft_am="02.01.2020"/>)");

    booking.Datum = COleDateTime(1999, 1, 1);
    booking.Text = {};
    booking.Soll.SetText("1200 Büro");
    booking.uberpruft = true;
    booking.uberpruft_am = COleDateTime::Null();
    booking.Prozent = 33.333;
    booking.Werte = {{"Abteilung", "10 Süd", 4}, {}};
    booking.Anhange.Attach(booking, 0, std::make_unique<CTestbild>());
    EXPECT_EQ(Write(booking),
              R"(<B TypeOf="Testbuchung" Datum="1999-01-01" uberpruft="Y" uberpruft_am=""><Text></Text>)"
              R"(<Soll>1200 B&amp;#252;ro</Soll><Anhang TypeOf="Testbild"/><Prozent>33,333</Prozent>)"
              R"(<Testwert TypeOf="Testwert" ID="4"><Klasse>Abteilung</Klasse><Wert>10 S&amp;#252;d</Wert></Testwert>)"
              R"(<Testwert TypeOf="Testwert"/></B>)");
    EXPECT_EQ(Read(Write(booking))->Datum, booking.Datum);
}

TEST(Xml, ReadsItemsInAnyOrderAndForm) {
    auto booking = Read(R"(<B iID="17" uberpruft="y" Datum="2024-02-29" unbekannt="1">
        <Testbuchung TypeOf="Testbuchung" Datum="01.01.1999" uberpruft="Y"><Text>b</Text></Testbuchung>
        <Prozent>1.234,5</Prozent><Text>B&#252;ro &amp;#8364; \n</Text><Text>spaeter</Text>
        <Fremdes>x</Fremdes><Anhang TypeOf="Testbild" Breite=""/><Soll/><gesperrt>Y</gesperrt>
        <Testbuchung><Text>a</Text></Testbuchung></B>)");
    EXPECT_EQ(booking->GetId(), 17);
    EXPECT_FALSE(booking->uberpruft);
    EXPECT_TRUE(booking->gesperrt);
    EXPECT_EQ(booking->Datum, COleDateTime(2024, 2, 29));
    EXPECT_EQ(booking->Prozent, 1234.5);
    EXPECT_EQ(booking->Text, "Büro € \r\n");
    EXPECT_GT(booking->uberpruft_am, COleDateTime(2024, 1, 1)) << "a missing stamp is this moment";
    ASSERT_EQ(booking->Unterbuchungen.GetCount(), 2u);
    EXPECT_EQ(booking->Unterbuchungen[0].Text, "b");
    EXPECT_TRUE(booking->Unterbuchungen[0].uberpruft);
    EXPECT_FALSE(booking->Unterbuchungen[0].Datum.IsValid());
    EXPECT_EQ(booking->Unterbuchungen[1].GetParent(), booking.get());
    EXPECT_EQ(booking->Anhange[0].As<CTestbild>()->Breite, 100);
}

TEST(Xml, RefusesEntriesThatWouldBeLost) {
    struct {
        const char *Element, *Class;
    } cases[] = {
        {R"(<Testbuchung TypeOf="Erfunden"/>)", "CErfunden"},
        {R"(<Testbuchung TypeOf="Testbild"/>)", "CTestbild"},
        {R"(<Anhang/>)", "CAnhang"},
        {R"(<Falsch TypeOf="Testbuchung"/>)", "Falsch"},
    };
    for (auto& [element, className] : cases) {
        try {
            Read("<B>\n<Text>a</Text>\n" + std::string(element) + "</B>");
            ADD_FAILURE() << element;
        } catch (const CArchiveException& error) {
            EXPECT_TRUE(error.GetErrorMessage().Contains(className)) << error.what();
            EXPECT_TRUE(error.GetErrorMessage().Contains("Line 3")) << error.what();
        }
    }
}

}  // namespace
