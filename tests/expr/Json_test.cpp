#include "expr/Json.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "util/Strings.h"

namespace {

std::unique_ptr<CJson> Read(const CString& text) {
    CScanner scanner(text);
    return ParseJson(scanner);
}

QJsonValue ToQt(const CJson& value) {
    QJsonObject object;
    QJsonArray array;
    switch (value.GetType()) {
        case CJson::Null:
            return {};
        case CJson::String:
            return QString::fromStdString(value.GetText());
        case CJson::Bool:
            return value.GetBool();
        case CJson::Number:
            return value.GetNumber();
        case CJson::Object:
            for (const auto& member : value.GetObject()->Members)
                object.insert(QString::fromStdString(member->GetName()), ToQt(*member->Value));
            return object;
        case CJson::Array:
            for (int i = 0; i < value.GetArray()->GetCount(); ++i) array.append(ToQt(*value.GetArray()->GetAt(i)));
            return array;
    }
    return QJsonValue::Undefined;
}

QJsonValue ReadByQt(const CString& text) { return QJsonDocument::fromJson(("[" + text + "]").c_str()).array().at(0); }

}  // namespace

TEST(Json, ReadsStandardTextsAsQtDoes) {
    for (const CString text : {"-0.125", "1.080", "123456789012.25", "[1,234,5.5,-6]", "{}", "[[],[[]],{}]",
                               " {\r\n\t\"a\" : [true,false,null],\"b\":{\"\":\" x,]} \"}, \"c\":0.1 } "}) {
        const auto value = Read(text);
        ASSERT_TRUE(value) << text;
        EXPECT_EQ(ToQt(*value), ReadByQt(text)) << text;
    }
}

TEST(Json, GoesBeyondTheStandard) {
    const struct {
        CString Text, Standard, Rest;
    } cases[] = {
        {"[1,]", "[1]", ""},    {R"({"a":1,})", R"({"a":1})", ""}, {"True", "true", ""},
        {"nullx", "null", "x"}, {R"("a\"b")", R"("a\\")", "b\""},  {"\"open", "\"open\"", ""},
        {"+ 1 . 5", "1.5", ""}, {"[1,2] more", "[1,2]", " more"},
    };
    for (const auto& [text, standard, rest] : cases) {
        CScanner scanner(text);
        const auto value = ParseJson(scanner);
        ASSERT_TRUE(value) << text;
        EXPECT_EQ(ToQt(*value), ReadByQt(standard)) << text;
        EXPECT_EQ(scanner.Mid(scanner.Pos), rest) << text;
    }
}

TEST(Json, TakesBackWhatIsNoValueAndTellsHowFarItCame) {
    const struct {
        CString Text;
        int ErrorPos, ErrorNumber;
    } cases[] = {{"", 0, 15},     {" [,]", 3, 19},      {"[1  2]", 4, 15},
                 {"[1.]", 4, 20}, {"{\"a\" 1}", 5, 15}, {"{a:1}", 2, 19}};
    for (const auto& [text, position, number] : cases) {
        CScanner scanner(text);
        EXPECT_FALSE(ParseJson(scanner)) << text;
        EXPECT_EQ(std::tuple(scanner.Pos, scanner.ErrorPos, scanner.ErrorNumber), std::tuple(0, position, number))
            << text;
    }
}

TEST(Json, AnswersQuestionsThatDoNotFitWithNothing) {
    const auto value = Read(R"({"n":100, "n":3, "f":1.5, "t":true, "s":"7", "o":{"x":false}, "a":[0,null]})");
    const CJsonObject& object = *value->GetObject();
    EXPECT_EQ(object.GetMemberText("n"), "100");
    EXPECT_EQ(object.GetMemberText("f"), "1,5");
    EXPECT_EQ(object.GetMemberText("t"), "true");
    EXPECT_EQ(object.GetMemberObject("o")->GetMemberText("x"), "false");
    EXPECT_EQ(object.GetMemberNumber("t"), 1);
    EXPECT_TRUE(object.GetMemberBool("t"));

    EXPECT_EQ(object.GetMemberText("N"), "");
    EXPECT_EQ(object.GetMemberText("a"), "");
    EXPECT_EQ(object.GetMemberNumber("s"), 0);
    EXPECT_FALSE(object.GetMemberBool("n"));
    EXPECT_FALSE(object.GetMemberObject("a"));
    EXPECT_FALSE(object.GetMemberArray("o"));

    const CJsonArray& array = *object.GetMemberArray("a");
    EXPECT_EQ(array.GetAt(0)->GetText(), "0");
    EXPECT_FALSE(array.GetAt(2));
    EXPECT_FALSE(array.GetAt(-1));
}

TEST(Json, NestsAHundredLevelsAndNoMore) {
    EXPECT_FALSE(Read(CString(100'000, '[')));
    EXPECT_FALSE(Read(RepeatStr("{\"a\":", 100'000)));
    EXPECT_FALSE(Read(CString(101, '[') + CString(101, ']')));
    EXPECT_TRUE(Read(CString(100, '[') + "1" + CString(100, ']')));
    EXPECT_TRUE(Read("[" + RepeatStr("[],", 200) + "]"));
}
