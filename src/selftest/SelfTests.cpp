#include "selftest/SelfTests.h"

#include <regex>

#include "accounts/CKonto.h"
#include "bookings/CBuchung.h"
#include "expr/Json.h"
#include "platform/UserInterface.h"
#include "selftest/Exercises.h"
#include "util/CAsciiDrawing.h"
#include "util/CCsvFile.h"
#include "util/CDateRange.h"
#include "util/CDirectory.h"
#include "util/CIndexArray.h"
#include "util/CommandLine.h"
#include "util/Containers.h"
#include "util/Dates.h"
#include "util/Encoding.h"
#include "util/Guards.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/PointerContainers.h"
#include "util/RegEx.h"
#include "util/Scanner.h"
#include "util/Split.h"
#include "util/Strings.h"

namespace {

using Texts = std::vector<CString>;

void Expect(bool holds, const CString& message = {}) {
    if (!holds) throw CException(message);
}

// The message ends with the number that was found.
void ExpectCount(int found, int expected, const CString& message) {
    Expect(found == expected, message + IntStrPadded(found, 0));
}

bool IsOneOf(const CString& text, const Texts& texts) { return std::ranges::count(texts, text) > 0; }

// Foundations

void TestAsciiDrawing() {
    CAsciiDrawing drawing;
    drawing.PutText(2, 0, "Test");
    for (int row : {2, 6}) drawing.PutText(5, row, RepeatStr("-", 14));
    for (int column : {4, 19}) drawing.DrawVerticalLine(column, 3);
    for (int row : {2, 6})
        for (int column : {4, 19}) drawing.PutText(column, row, "+");
    drawing.PutText(7, 8, RepeatStr("-", 10));
    drawing.DrawVerticalLine(5, 9);
    const CString edge = "    +--------------+", side = "    |              |", bar = "     |";
    Expect(drawing.GetLines() ==
           Texts{"  Test", "", edge, side, side, side, edge, "", "       ----------", bar, bar, bar});
}

void TestIs() {
    Expect(CString("Test Ok") == "Test Ok");
    const CKonto account;
    const CTreeEntry& entry = account;
    Expect(entry.As<CKonto>() == &account && !entry.As<CBuchung>());
}

void TestScopeGuard() {
    CString text;
    {
        const CScopeGuard guard([&] { text = "Gestartet"; }, [&] { text = "Beendet"; });
        Expect(text == "Gestartet");
    }
    Expect(text == "Beendet");
}

// The test only builds and destroys it.
struct CTest_Swap : CObject {};

void TestThreadsIfAsked() {
    if (HasCommandLineSwitch("Threadtest")) TestThreads();
}

// Paths

void TestDirectory() {
    for (const CDirectory folder : {R"(x:\Test\MeinVerzeichnis)", R"(x:\Test\MeinVerzeichnis\)"}) {
        Expect(folder.GetParent() == R"(x:\Test)");
        Expect(folder.GetSubdirectory("MeinSub") == R"(x:\Test\MeinVerzeichnis\MeinSub)");
        Expect(folder.GetName() == "MeinVerzeichnis");
    }
    Expect(CDirectory(R"(x:\Test\..\MeinVerzeichnis\)").GetParent() == "x:");
    Expect(CDirectory(R"(x:\Test\.\MeinVerzeichnis\)").GetParent() == R"(x:\Test)");
    Expect(CDirectory(R"(x:\Test\.\.\MeinVerzeichnis\)").GetParent() == R"(x:\Test)");
    Expect(CDirectory(R"(x:\A\B\C\..\..\MeinVerzeichnis)").GetParent() == R"(x:\A)");
    Expect(CDirectory(R"(x:\A\B\C\..\..\MeinVerzeichnis)").Normalize() == R"(x:\A\MeinVerzeichnis)");
    Expect(CDirectory(R"(x:\A\B\C\..\.\MeinVerzeichnis)").Normalize() == R"(x:\A\B\MeinVerzeichnis)");
    Expect(CDirectory(R"(x:\A\B\C\D\..)").Normalize() == R"(x:\A\B\C)");
    Expect(CDirectory(R"(x:\A\B\C\D\.)").Normalize() == R"(x:\A\B\C\D)");
}

void TestRelativePath() {
    const CDirectory folder = R"(x:\Test\A\D)";
    Expect(folder.RelativePath(R"(x:\Test\B\C)") == R"(..\..\B\C)");
    Expect(folder.RelativePath(R"(e:\Test\B\C)") == R"(e:\Test\B\C)");
    Expect(folder.RelativePath(R"(x:\Test)") == R"(..\..)");
    Expect(CDirectory(R"(X:\TEST)").RelativePath(R"(x:\test)").IsEmpty());
}

// Each case has a folder, a name, and the two joined.
void ExpectFilenames(std::initializer_list<std::array<const char*, 3>> cases) {
    for (const auto& [folder, name, path] : cases) Expect(BuildFilename(folder, name) == path);
}

void TestBuildFilename() {
    ExpectFilenames({
        {R"(c:\)", "abc.def", R"(c:\abc.def)"},
        {"c:", "abc.def", "c:abc.def"},
        {"", R"(c:\abc.def)", R"(c:\abc.def)"},
        {R"(d:\)", R"(c:\abc.def)", R"(c:\abc.def)"},
        {R"(\\PC1)", R"(Test\abc.def)", R"(\\PC1\Test\abc.def)"},
        {R"(\\PC1)", R"(Test\..\abc.def)", R"(\\PC1\abc.def)"},
        {R"(c:\Janu)", R"(..\abc.def)", R"(c:\abc.def)"},
        {R"(c:\Janu)", R"(.\abc.def)", R"(c:\Janu\abc.def)"},
    });
}

void TestMoreFilenames() {
    ExpectFilenames({
        {R"(C:\Ordner\)", "Datei.txt", R"(C:\Ordner\Datei.txt)"},
        {R"(\\Server\Freigabe\)", "Datei.txt", R"(\\Server\Freigabe\Datei.txt)"},
        {R"(C:\Ordner\)", R"(D:\Datei.txt)", R"(D:\Datei.txt)"},
        {R"(C:\Ordner\Unterordner\)", R"(..\Datei.txt)", R"(C:\Ordner\Datei.txt)"},
        {R"(C:\Ordner\Unterordner)", R"(.\Datei.txt)", R"(C:\Ordner\Unterordner\Datei.txt)"},
        {R"(C:\Ordner\Unterordner\)", R"(..\..\Datei.txt)", R"(C:\Datei.txt)"},
        {R"(C:\)", R"(..\Datei.txt)", R"(C:\Datei.txt)"},
        {"", "Datei.txt", "Datei.txt"},
        {"", "", ""},
        {"", R"(\\Server\Freigabe\Datei.txt)", R"(\\Server\Freigabe\Datei.txt)"},
    });
}

// Regular expressions

void TestRegExFind() {
    Texts names;
    Expect(RegExFind("Herbert Heimat, Hugo Hut, 4sdd asdasd", R"(\b([A-Z]\w+ [A-Z]\w+)\b)", names));
    Expect(names == Texts{"Herbert Heimat", "Hugo Hut"});
}

void TestRegExMatch() { Expect(std::regex_match("123", std::regex(PrepareRegExPattern(R"((\+|-)?[\d]+)")))); }

void TestRegExRebuild() {
    Expect(RegExRebuild("Hemult Mut, Max Imum, Toll Haus", R"(\b([A-Z][a-z]*? [A-Z][a-z]*?)\b)", "$1|") ==
           "Hemult Mut|Max Imum|Toll Haus|");
}

void TestRegExReplace() {
    Expect(RegExReplace("there is a subsequence in the string and a extra subsequence\n", R"(\b(sub)([^ ]*))",
                        "sub-$2") == "there is a sub-sequence in the string and a extra sub-sequence\n");
}

// Encodings

void TestMultiByteToUtf8() {
    for (const CString text : {"Hallo Welt!", "äöüÄÖÜß", " Hola Mundo!"})
        Expect(ConvertUTF8ToMultiByte(ConvertMultiByteToUTF8(text)) == text);
}

void TestUtf8ToUnicode() {
    const auto wide = [](const CString& text) { return ConvertUTF8ToUnicode(ConvertMultiByteToUTF8(text)); };
    Expect(wide("Hello World") == u"Hello World" && wide("Äpfel") == u"Äpfel" && wide("Mädchen") == u"Mädchen");
}

void TestUnicode() {
    Expect(ConvertUTF8ToUnicode(ConvertUnicodeToUTF8(u"abcdef äüö")) == u"abcdef äüö");
    Expect(ConvertUnicodeToUTF8(AnsiToWide("ä")) == "\xC3\xA4");
}

void TestUtf8() {
    const std::u16string wide = AnsiToWide("123456789äüö");
    Expect(wide.size() == 12 && WideToAnsi(wide) == "123456789äüö");
}

// Numbers and texts

void TestLocaleNumbers() {
    Expect(ParseLocaleNumber("1.333,12", true) == 1333.12 && ParseLocaleNumber("1,333.12", false) == 1333.12);
}

void TestIntStr() {
    Expect(IntStrPadded(1234, 0) == "1234" && IntStrPadded(1234, 6) == "001234" && IntStrPadded(-1, 0) == "-1");
}

void TestDoubleStrPoint() {
    Expect(DoubleStrGrouped(".", 4, 1234.5678) == "1,234.5678");
    Expect(DoubleStrGrouped(",", 4, 1234.5678) == "1.234,5678");
    Expect(DoubleStrGrouped(".", 4, -1234.5678) == "-1,234.5678");
    Expect(DoubleStrGrouped(",", 4, -1234.5678) == "-1.234,5678");
}

void TestExcelColumnStr() {
    Expect(ExcelColumnStr(0) == "A" && ExcelColumnStr(25) == "Z");
    Expect(ExcelColumnStr(26) == "AA" && ExcelColumnStr(27) == "AB");
}

void TestFormatStr() { Expect(FormatStr("Das ist %1 und %2", {"A", "B", "", "", "", "", ""}) == "Das ist A und B"); }

void TestShift() {
    Expect(ShiftLines("a\nb\n", 2) == "  a\n  b\n");
    Expect(ShiftLines("a\r\nb\r\n", 2) == "  a\r\n  b\r\n");
}

void TestTrailingBlanks() {
    Expect(TrimTrailingBlanks("a    \nb  \n") == "a\nb\n");
    Expect(TrimTrailingBlanks("a\r\n  b  \r\n") == "a\r\n  b\r\n");
}

void TestFind() {
    Expect(FindOutsideBrackets("Test( abc ) abc,aaa)", "abc", "()") == 12);
    Expect(FindOutsideBrackets("Test abc", "abc", "()") == 5);
    Expect(FindOutsideBrackets("(abc", "abc", "()") == -1);
    for (int start : {0, 12}) Expect(FindOutsideBrackets("((abc),(abc)) abc", "abc", "()", start) == 14);
    Expect(FindOutsideBrackets("(())abc))abc", "))", "()") == 7);
}

void TestSplit() {
    CString left, right;
    Expect(SplitAt("1 Das ist rechts", " ", left, right) && left == "1" && right == "Das ist rechts");
    Expect(FindOutsideBrackets("Test( abc ) abc,aaa)", "abc", "()") == 12);
}

void TestHtmlString() {
    const CString html = "<html><header id=1>mein Header</header><body>Hello World</body></html>";
    Expect(GetHtmlBody(html) == "Hello World");
    Expect(RemoveHtmlElement(html, "header") == "<html><body>Hello World</body></html>");
}

// Dates

void TestDatumsfunktionen() {
    const COleDateTime date(1999, 1, 22);
    Expect(IsOneOf(DateStr(date), {"22.01.1999", "22/01/1999", "1/22/1999", "01/1999/22"}));
    Expect(IsOneOf(DateStrShortYear(date), {"22.01.99", "22/01/99", "1/22/99", "01/99/22"}));
    for (const char* text : {"22.01.1999", "22/01/1999", "01/22/1999", "1999-01-22"}) Expect(ParseDate(text) == date);
}

void TestDateIsOlder() {
    const COleDateTime earlier(2015, 1, 1), later(2016, 1, 1);
    Expect(earlier < later, "IsOlder 1.1.15 und 1.1.16 liefert den falschen Wert");
    Expect(COleDateTime() < later, "IsOlder Invalid und 1.1.16 liefert den falschen Wert");
    Expect(!(earlier < COleDateTime()), "IsOlder 1.1.15 und invalid liefert den falschen Wert");
}

void TestCommonDays() {
    const CDateRange year({2022, 1, 1}, {2022, 12, 31});
    ExpectCount((year.To - year.From).GetDays(), 364, "Anzahl der Tage eines Jahrs muss 364 sein, ist aber ");
    ExpectCount(year.GetCommonDayCount({{2022, 2, 1}, {2022, 2, 1}}), 1,
                "Anzahl der Tage gemeinsamen Tage 2 stimmt nicht: ");
    ExpectCount(year.GetCommonDayCount({{2022, 4, 10}, {2023, 3, 31}}), 266,
                "Anzahl der Tage gemeinsamen Tage 91 stimmt nicht: ");
}

CDateRange YearAndADay() { return {{2015, 1, 1}, {2016, 1, 1}}; }

void TestCommonMonths() {
    const CDateRange part({2015, 1, 1}, {2015, 3, 1});
    ExpectCount(YearAndADay().GetCommonMonthCount(part), 3,
                "Berechnung 1.1.15-1.1.16 und 1.1.15-1.3.15 sollte 3 Monate ergeben. Ergebnis ist aber ");
    ExpectCount(YearAndADay().GetCommonDayCount(part), 60,
                "Berechnung 1.1.15-1.1.16 und 1.1.15-1.3.15 sollte 60 ergeben. Ergebnis ist aber ");
}

void TestDays() {
    const CDateRange year = YearAndADay();
    Expect((year.To - year.From).GetDays() == 365,
           "Berechnung 1.1.2015 zu 1.1.2016 sollte 366 ergeben. Ergebnis ist aber " + IntStr(year.GetDayCount()));
    ExpectCount(CDateRange({2015, 1, 1}, {2015, 1, 3}).GetDayCount(), 3,
                "Berechnung 1.1.2015 zu 3.1.2015 sollte 3 ergeben. Ergebnis ist aber ");
}

void TestMonths() {
    ExpectCount(YearAndADay().GetMonthCount(), 13,
                "Berechnung 1.1.2015 zu 1.1.2016 sollte 13 Monate ergeben. Ergebnis ist aber ");
}

void TestDatumsreihe() {
    const auto expectText = [](const CDateRange& range, const Texts& forms) {
        Expect(IsOneOf(range.ToString(), forms),
               FormatStr("DateRange.ToString funktioniert nicht.Soll %1, aber %2.", {forms[0], range.ToString()}));
    };
    const CDateRange quarter({2022, 1, 1}, {2022, 3, 31});
    expectText(quarter, {"01.01.2022-31.03.2022", "01/01/2022-31/03/2022", "1/1/2022-3/31/2022"});
    expectText(quarter.Following({2022, 6, 30}),
               {"01.04.2022-30.06.2022", "01/04/2022-30/06/2022", "4/1/2022-6/30/2022"});
}

// Containers

struct CTestObject : CObject {
    CTestObject(const char* text) : Text(text) {}
    CString Text;
};

const CString& TextOf(const CObject* object) { return static_cast<const CTestObject*>(object)->Text; }
int CompareTexts(const CObject* a, const CObject* b) { return TextOf(a).compare(TextOf(b)); }

template <class Array>
void ExpectSorted(void (*sort)(Array&)) {
    CTestObject objects[] = {"C", "F", "D", "A", "E", "B"};
    Array array;
    for (CTestObject& object : objects) array.push_back(&object);
    sort(array);
    CString texts;
    for (const CObject* object : array) texts += TextOf(object);
    Expect(texts == "ABCDEF");
}

template <class Array>
void TestSortingItself() {
    ExpectSorted<Array>([](Array& array) { array.Sort(CompareTexts); });
}

void TestQuickSort() {
    ExpectSorted<CObArray>([](CObArray& array) { CQuickSort(array, CompareTexts); });
}

void TestSortObArray() {
    ExpectSorted<CObArray>([](CObArray& array) { SortObArray<CTestObject>(array, CompareTexts); });
}

constexpr int One = 1, Two = 2, Three = 3, Four = 4, Five = 5;

void ExpectPops(CLifo<const int>& stack, std::initializer_list<const int*> elements) {
    for (const int* element : elements) Expect(stack.Pop() == element);
}

void PushAndPopSingly(CLifo<const int>& stack) {
    stack.Push(&One);
    ExpectPops(stack, {&One});
    stack.Push(&Two);
    ExpectPops(stack, {&Two, nullptr, nullptr});
}

void TestStack() {
    CStack<const int> stack;
    PushAndPopSingly(stack);
    stack.Push(&Three);
    stack.Swap();
    ExpectPops(stack, {&Three});
    stack.Push(&Four);
    stack.Push(&Five);
    stack.Swap();
    ExpectPops(stack, {&Four, &Five});
}

void TestLifo() {
    CLifo<const int> stack;
    PushAndPopSingly(stack);
    for (const int* element : {&Three, &Four, &Five}) stack.Push(element);
    ExpectPops(stack, {&Five, &Four, &Three});
}

void TestDictionary() {
    CDictionary dictionary;
    dictionary.Add("ABC", "Text für ABC");
    dictionary.Add("DEF", "Text für DEF");
    Expect(dictionary.Translate("ABC") == "Text für ABC" && dictionary.Translate("  ABC") == "  Text für ABC");
}

void TestIndexArray() {
    struct CIndexArrayTestObject {
        CString LastName, FirstName;
    } people[] = {{"Teemann", "Trude"}, {"Böll", "Heinrich"}, {"Oldi", "Oswald"},
                  {"Böhme", "Berta"},   {"Zollmann", "Zeta"}, {"Mustermann", "Max"}};
    CIndexArray<CIndexArrayTestObject> index;
    for (auto& person : people)
        index.InsertSorted(MakeKey(person.LastName, 30) + MakeKey(person.FirstName, 30), &person);
    Texts order;
    for (int i = 0; i < index.GetCount(); ++i) order.push_back(index[i]->LastName);
    Expect(order == Texts{"Böhme", "Böll", "Mustermann", "Oldi", "Teemann", "Zollmann"}, "Sorierung falsch");

    const auto find = [&](const char* text, int length, int first) {
        const CIndexResult result = index.FindPrefix(MakeKey(text, length));
        Expect(result.GetFirstIndex() == first, "Find gescheitert");
        return result;
    };
    Expect(!find("T", 30, 4).IsFound(), "Find.Match gescheitert");
    find("Z", 1, 5);
    Expect(find("B", 1, 0).GetLastIndex() == 1, "Find.Count gescheitert");
    Expect(!find("A", 1, 0).IsFound(), "Find.Match gescheitert");
}

void TestUnique() {
    CUnique<const int> unique;
    const auto holds = [&](const std::vector<int>& expected) {
        std::vector<int> values;
        for (int i = 0; i < unique.GetCount(); ++i) values.push_back(*unique[i]);
        return values == expected;
    };
    for (const int* element : {&One, &Two, &Three, &One}) unique.Add(element);
    Expect(holds({1, 2, 3}));
    unique.InsertAt(1, &Four);
    Expect(holds({1, 4, 2, 3}) && unique.Contains(&One) && !unique.Contains(&Five));
    unique.RemoveFirst();
    Expect(holds({4, 2, 3}));
    unique.Clear();
    for (const int* element : {&One, &Two, &Three, &Four}) unique.Add(element);
    int sum = 0;
    unique.ForEach([&](const int* element) { sum += *element; });
    Expect(sum == 10);
}

void TestUniqueStr() {
    CUniqueStr unique;
    for (const char* fruit : {"Apple", "Banana", "Cherry", "Apple"}) unique.Add(fruit);
    for (const char* fruit : {"Apple", "Banana", "Cherry"}) Expect(unique.Contains(fruit));
    Expect(!unique.Contains("Durian"));
    Texts fruits;
    unique.ForEach([&](const CString& fruit) { fruits.push_back(fruit); });
    Expect(fruits == Texts{"Apple", "Banana", "Cherry"});
}

void TestCsv() {
    CFilename file;
    const CScopeGuard temporary([&] { file.SetTempName("csv"); }, [&] { file.Delete(); });
    Expect(file.WriteText("1;2;3\nA;B;C"));
    CCsvFile csv(file, ';');
    Expect(csv.GetLineCount() == 2);
    for (int line = 0; const CString expected : {"123", "ABC"}) {
        CString joined;
        Expect(csv.ForEachField(line++, [&](int, const CString& field) { joined += field; }) == 3 &&
               joined == expected);
        for (int field = 0; field < 3; ++field) Expect(csv.GetField(field) == expected.Mid(field, 1));
    }
}

// JSON

std::unique_ptr<CJson> ReadJson(const CString& text) {
    CScanner scanner(text);
    auto value = ParseJson(scanner);
    Expect(value != nullptr);
    return value;
}

bool HoldsText(const CJson& value, const CString& text) {
    return value.GetType() == CJson::String && value.GetText() == text;
}
bool HoldsNumber(const CJson& value, double number) {
    return value.GetType() == CJson::Number && value.GetNumber() == number;
}
bool HoldsBool(const CJson& value, bool truth) { return value.GetType() == CJson::Bool && value.GetBool() == truth; }

void TestJsonObject() {
    const auto value = ReadJson("{\r\n  \"Message\" :\"Hello World\" \r\n}");
    Expect(value->GetObject() && value->GetObject()->GetMemberText("Message") == "Hello World");
}

// The third element of an array of three that begins with 1 and 2.
const CJson& ThirdOf(const CJson& value) {
    const CJsonArray* array = value.GetArray();
    Expect(value.GetType() == CJson::Array && array && array->GetCount() == 3);
    Expect(HoldsNumber(*array->GetAt(0), 1) && HoldsNumber(*array->GetAt(1), 2));
    return *array->GetAt(2);
}

constexpr SelfTest SelfTests[] = {
    {"Test_AsciiDrawing", TestAsciiDrawing},
    {"Test_TestIs", TestIs},
    {"Test_Directory", TestDirectory},
    {"Test_RelativePath", TestRelativePath},
    {"Test_TestGetCPU", [] { TestGetCPU(); }},
    {"Test_ScopeGuard", TestScopeGuard},
    {"Test_Swap", [] { CTest_Swap(); }},
    {"Threadtest", TestThreadsIfAsked},
    {"Test_Locale", [] { Expect(GetUserLocaleName() == "de-DE"); }},
    {"Test__atof", TestLocaleNumbers},
    {"Test_BuildFilename", TestBuildFilename},
    {"Test_TestBuildFilename", TestMoreFilenames},
    {"Test_RegExFind", TestRegExFind},
    {"Test_RegExMatch", TestRegExMatch},
    {"Test_RegExRebuild", TestRegExRebuild},
    {"Test_RegExReplace", TestRegExReplace},
    {"Test_ConvertMultiByteToUTF8", TestMultiByteToUtf8},
    {"Test_ConvertUTF8ToUnicode", TestUtf8ToUnicode},
    {"Test_Unicode", TestUnicode},
    {"Test_Utf8", TestUtf8},
    {"Test_IntStr", TestIntStr},
    {"Test_TestDoubleStrPoint", TestDoubleStrPoint},
    {"Test_TextExcelColumnStr", TestExcelColumnStr},
    {"Test_FormatStr", TestFormatStr},
    {"Test_Shift", TestShift},
    {"Test_TrimLeftSpace", TestTrailingBlanks},
    {"Test_Find", TestFind},
    {"Test_Split", TestSplit},
    {"Test_HtmlString", TestHtmlString},
    {"Test_Datumsfunktionen", TestDatumsfunktionen},
    {"Test_DateIsOlder", TestDateIsOlder},
    {"Test_DateRageCommon", TestCommonDays},
    {"Test_DateRangeCommonMonth", TestCommonMonths},
    {"Test_DateRangeDays", TestDays},
    {"Test_DateRangeMonth", TestMonths},
    {"Test_Datumsreihe", TestDatumsreihe},
    {"Test_TestSortedArray", TestSortingItself<CSortedArray<CTestObject>>},
    {"Test_TestSortString", TestSortingItself<CSortableObArray>},
    {"Test_TestQuickSort", TestQuickSort},
    {"Test_TestSortObArray", TestSortObArray},
    {"Test_Stack", TestStack},
    {"Test_LIFO", TestLifo},
    {"Test_Dictionary", TestDictionary},
    {"Test_IndexArray", TestIndexArray},
    {"Test_Unique", TestUnique},
    {"Test_UniqueStr", TestUniqueStr},
    {"Test_TestCSV", TestCsv},
    {"Test_NurText", [] { Expect(HoldsText(*ReadJson(R"("Hello World")"), "Hello World")); }},
    {"Test_NurZahl", [] { Expect(HoldsNumber(*ReadJson("1.234"), 1.234)); }},
    {"Test_true", [] { Expect(HoldsBool(*ReadJson("true"), true)); }},
    {"Test_false", [] { Expect(HoldsBool(*ReadJson("false"), false)); }},
    {"Test_Null", [] { Expect(ReadJson("null")->GetType() == CJson::Null); }},
    {"Test_Objekt", TestJsonObject},
    {"Test_Array", [] { Expect(HoldsNumber(ThirdOf(*ReadJson("[1,2,3]")), 3)); }},
    {"Test_ArrayGemischt", [] { Expect(HoldsText(ThirdOf(*ReadJson(R"([1,2,"Hallo"])")), "Hallo")); }},
};

}  // namespace

std::span<const SelfTest> GetSelfTests() { return SelfTests; }

void RunSelfTests(std::span<const SelfTest> tests) {
    for (const SelfTest& test : tests) {
        const auto report = [&](const CString& message) {
            UserInterface::Current().ShowMessage(FormatStr("Der Test %1 ergab einen Fehler\n%2", {test.Name, message}));
        };
        try {
            test.Check();
        } catch (const CException& failure) {
            report(failure.GetErrorMessage());
        } catch (const std::exception& exception) {
            report(FromUtf8(exception.what()));
        }
    }
}
