#include "util/CCsvFile.h"

#include <QTemporaryDir>

#include "util/Paths.h"

TEST(CCsvFile, LinesEndOutsideQuotedFields) {
    const QTemporaryDir temporary;
    const CFilename file = FromRealPath(temporary.path().toStdString() + "/a.csv");
    EXPECT_EQ(CCsvFile(file, ';').GetLineCount(), 0);

    const CString half = CString(20'000, 'x') + " y";
    const std::pair<CString, std::vector<std::vector<CString>>> cases[] = {
        {"a;\r\n\r\nb\r\n\r\n", {{"a", ""}, {""}, {"b"}}},
        {"\"a;b\";c\n\"d\"", {{"a;b", "c"}, {"d"}}},
        {"a;\"b\r\nc\";d\ne", {{"a", "b\nc", "d"}, {"e"}}},
        {"5\" Rohr;a\n\"b;\"\"c\nd", {{"5\" Rohr", "a"}, {"b;\"c"}, {"d"}}},
        {half + ";" + half, {{half, half}}},
    };
    for (const auto& [text, expected] : cases) {
        file.WriteText(text);
        CCsvFile csv(file, ';');
        std::vector<std::vector<CString>> lines(csv.GetLineCount());
        for (int line = 0; line < csv.GetLineCount(); ++line)
            csv.ForEachField(line, [&](int, const CString& field) { lines[line].push_back(field); });
        EXPECT_EQ(lines, expected);
    }

    CCsvFile csv(file, ';');
    csv.SetLine(0);
    csv.SetLine(1);
    EXPECT_EQ(csv.GetFieldCount(), 0);
    EXPECT_EQ(csv.GetField(0), "");
    EXPECT_THROW(csv.GetField(-1), std::out_of_range);
    EXPECT_THROW(csv.SetLine(-1), std::out_of_range);
}
