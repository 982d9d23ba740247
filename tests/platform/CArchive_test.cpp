#include "platform/CArchive.h"

using namespace std::string_literals;

TEST(CArchive, WritesAndReadsTheseBytes) {
    const struct {
        std::string Bytes;
        std::function<void(CArchive&)> Write;
        std::function<bool(CArchive&)> Read;
    } cases[] = {
        {"\xFE\xFF\xFF\xFF"s, [](CArchive& a) { a << int32_t(-2); },
         [](CArchive& a) {
             int32_t value;
             a >> value;
             return value == -2;
         }},
        {"\0\0\0\0\0\0\xF8\x3F"s, [](CArchive& a) { a << 1.5; },
         [](CArchive& a) {
             double value;
             a >> value;
             return value == 1.5;
         }},
        {"\x02\0\0\0\0\0\0\0\0\0\0\0"s, [](CArchive& a) { a << COleDateTime::Null(); },
         [](CArchive& a) {
             COleDateTime value;
             a >> value;
             return value == COleDateTime::Null();
         }},
    };
    for (const auto& [bytes, write, read] : cases) {
        CArchive out;
        write(out);
        EXPECT_EQ(out.GetBytes(), bytes);
        CArchive in(bytes);
        EXPECT_TRUE(read(in)) << testing::PrintToString(bytes);
        EXPECT_EQ(in.GetRemaining(), 0);
    }
}

TEST(CArchive, TextLengthsTakeOneThreeOrSevenBytes) {
    const struct {
        size_t Length;
        std::string Prefix;
    } cases[] = {{0, "\0"s},
                 {254, "\xFE"s},
                 {255, "\xFF\xFF\0"s},
                 {65533, "\xFF\xFD\xFF"s},
                 {65534, "\xFF\xFF\xFF\xFE\xFF\0\0"s}};
    for (const auto& [length, prefix] : cases) {
        const CString text(length, 'x');
        CArchive out;
        out << text;
        EXPECT_EQ(out.GetBytes(), prefix + text);
        CString back;
        CArchive(out.GetBytes()) >> back;
        EXPECT_EQ(back, text);
    }
}

TEST(CArchive, WideTextsAreReadIntoTheCodePage) {
    std::string wideX;
    for (int i = 0; i < 300; ++i) wideX += "x\0"s;
    const std::pair<std::string, CString> cases[] = {
        {"\0"s, ""},
        {"\x03K\0\xE4\0\xAC\x20"s, "Kä€"},
        {"\x03\x16\x04\x3D\xD8\0\xDE"s, "??"},  // two characters that the code page lacks, one of them a pair
        {"\xFF\x2C\x01"s + wideX, CString(300, 'x')},
        {"\xFF\xFF\xFF\x2C\x01\0\0"s + wideX, CString(300, 'x')},
    };
    for (const auto& [behindMark, expected] : cases) {
        const std::string bytes = "\xFF\xFE\xFF" + behindMark;
        CArchive in(bytes);
        CString text = "before";
        in >> text;
        EXPECT_EQ(text, expected);
        EXPECT_EQ(in.GetRemaining(), 0);
    }
}

TEST(CArchive, CountsTakeTwoOrSixBytes) {
    const std::pair<size_t, std::string> cases[] = {
        {300, "\x2C\x01"s}, {65534, "\xFE\xFF"s}, {65535, "\xFF\xFF\xFF\xFF\0\0"s}};
    for (const auto& [count, bytes] : cases) {
        CArchive out;
        out.WriteCount(count);
        EXPECT_EQ(out.GetBytes(), bytes);
        out.WriteBytes(std::string(count, 'x'));
        EXPECT_EQ(CArchive(out.GetBytes()).ReadCount(1), count);
    }
}

TEST(CArchive, EachClassIsNamedOnceAndNumberedAmongTheObjects) {
    // Class 1 and object 2 are an array of three: an account (class 3, object 4), nothing, another account.
    const std::string stream =
        "\xFF\xFF\0\0\x08\0CObArray\x03\0"
        "\xFF\xFF\x01\0\x06\0CKonto\x11"
        "\0\0"
        "\x03\x80\x22"s;
    CArchive out;
    out.WriteClass("CObArray", 0);
    out.WriteCount(3);
    out.WriteClass("CKonto");
    out << uint8_t(0x11);
    out.WriteNull();
    out.WriteClass("CKonto");
    out << uint8_t(0x22);
    EXPECT_EQ(out.GetBytes(), stream);

    CArchive in(stream);
    const ArchiveClass* array = in.ReadClass();
    ASSERT_TRUE(array);
    EXPECT_EQ(array->Name, "CObArray");
    EXPECT_EQ(array->Schema, 0);
    EXPECT_EQ(in.ReadCount(), 3);
    uint8_t value;
    const ArchiveClass* konto = in.ReadClass();
    in >> value;
    EXPECT_EQ(konto->Schema, 1);
    EXPECT_EQ(in.ReadClass(), nullptr);
    EXPECT_EQ(in.ReadClass(), konto);
    in >> value;
    EXPECT_EQ(value, 0x22);
}

TEST(CArchive, ManyObjectsGoThroughAndComeBack) {
    // The second class comes late, so that its own number needs the big form.
    const int count = 70'000, late = 40'000;
    const auto nameOf = [](int i) { return i >= late && i % 2 == 0 ? "CBuchung" : "CKonto"; };
    CArchive out;
    for (int i = 0; i < count; ++i) {
        out.WriteClass(nameOf(i));
        out << i;
    }
    // CKonto is 1, the objects before 2 to 40001, CBuchung 40002 = 0x9C42.
    EXPECT_TRUE(out.GetBytes().ends_with("\x01\x80\x6F\x11\x01\0"s));
    EXPECT_NE(out.GetBytes().find("\xFF\x7F\x42\x9C\0\x80\x42\x9C\0\0"s), std::string::npos);

    CArchive in(out.GetBytes());
    for (int i = 0; i < count; ++i) {
        const ArchiveClass* type = in.ReadClass();
        int32_t value;
        in >> value;
        ASSERT_TRUE(type && type->Name == nameOf(i) && value == i) << i;
    }
    EXPECT_EQ(in.GetRemaining(), 0);
}

TEST(CArchive, RefusesWhatCannotBeRight) {
    const std::function<void(CArchive&)> readText = [](CArchive& a) {
        CString text;
        a >> text;
    };
    const std::function<void(CArchive&)> readClass = [](CArchive& a) { a.ReadClass(); };
    const std::function<void(CArchive&)> readCount = [](CArchive& a) { a.ReadCount(); };
    const struct {
        std::string Bytes;
        std::function<void(CArchive&)> Read;
    } cases[] = {
        {"", readText},
        {"\x05Text", readText},
        {"\xFF\xFF\xFF\xFF\xFF\xFF\xFFText", readText},
        {"\xFF\xFE\xFF\x03Text", readText},          // three wide characters in four bytes
        {"\xFF\xFE\xFF\xFF\xFE\xFF\0"s, readText},   // the mark twice
        {"\xFF\xFF\x02\0\x06\0CKonto"s, readClass},  // an unknown schema
        {"\xFF\xFF\x01\0\xFF\xFF"s, readClass},      // a name longer than the file
        {"\x01\x80", readClass},                     // a class that was never named
        {"\x01\0"s, readClass},                      // an object again
        {"\xFF\x7F\x01\0\0\0"s, readClass},
        {"\x03\0\0\0\0\0"s, readCount},  // three elements in four bytes
    };
    for (const auto& [bytes, read] : cases) {
        CArchive in(bytes);
        EXPECT_THROW(read(in), CArchiveException) << testing::PrintToString(bytes);
    }
}
