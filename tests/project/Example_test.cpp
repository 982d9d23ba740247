// The example's source is edited by hand, and the reader of XML passes over what it does not know.
#include <gtest/gtest.h>
#include <tinyxml2.h>

#include <set>

#include "project/CNeues_Projekt.h"
#include "project/CProjekt.h"
#include "templates/COrdner_Muster.h"
#include "tree/CTreeDocument.h"
#include "tree/ToXml.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace {

// Collects the path of every element and every attribute.
void Collect(const tinyxml2::XMLElement& element, std::string path, std::multiset<std::string>& found) {
    path = path + "/" + element.Name();
    found.insert(path);
    for (auto attribute = element.FirstAttribute(); attribute; attribute = attribute->Next())
        found.insert(path + "@" + attribute->Name());
    for (auto child = element.FirstChildElement(); child; child = child->NextSiblingElement())
        Collect(*child, path, found);
}

std::multiset<std::string> GetItems(const std::string& xml) {
    tinyxml2::XMLDocument document;
    std::multiset<std::string> found;
    EXPECT_EQ(document.Parse(xml.c_str()), tinyxml2::XML_SUCCESS);
    if (document.RootElement()) Collect(*document.RootElement(), {}, found);
    return found;
}

}  // namespace

TEST(Example, HoldsAllThatItsSourceSays) {
    CTreeDocument document;
    ASSERT_TRUE(document.ReadAsTemplate(CNeues_Projekt().GetDatei()));
    const auto built = GetItems("<Root>" + ToXml(document.GetRootEntry(), "Projekt") + "</Root>");
    const auto source = GetItems(ReadWholeFile(ToRealPath(GetProgramDirectory() + "resources/Example.xpek")));
    std::vector<std::string> lost;
    std::ranges::set_difference(source, built, std::back_inserter(lost));
    EXPECT_EQ(lost, std::vector<std::string>()) << "misspelt, or a default that need not be said";

    ForEach<CBuchung>(document.GetRootEntry(), [](CBuchung& booking) {
        EXPECT_TRUE(booking.GetKonto(Soll) && booking.GetKonto(Haben)) << booking.GetCaption();
    });
}

TEST(Example, ANewProjectKeepsItsTemplatesAndABookmarkForEachGroup) {
    CTreeDocument document;
    ASSERT_TRUE(CNeues_Projekt().Create(document));
    EXPECT_EQ(document.GetRoot<CProjekt>().nachste_Belegnummer, 0) << "the last one: the first voucher gets 1";
    auto folder = document.GetRoot<CProjekt>().Ordner_Muster.First();
    ASSERT_TRUE(folder && !folder->Muster.IsEmpty());
    for (auto& muster : folder->Muster)
        for (auto role : Kontorollen)
            EXPECT_EQ(muster.GetKonto(role) != nullptr, role < SollSplit || muster.Split[role % 2] != 0)
                << muster.Bezeichnung;
    ForEach<CBuchungsgruppe>(document.GetRootEntry(), [&](CBuchungsgruppe& group) {
        auto leadsThere = [&](auto& l) { return l.BuchungsgruppeAuswaehlen && l.GetBuchungsgruppe() == &group; };
        EXPECT_EQ(std::ranges::count_if(folder->Lesezeichen, leadsThere), 1) << group.Bezeichnung;
    });
}
