#include "expr/Betragsformel.h"

#include <sstream>

#include "platform/Regional.h"

namespace {

// Answers with fixed values, and notes the accounts that were asked for.
class Kontext : public Formelkontext {
public:
    CString Asked;
    double GetWert(const CString& property) override {
        if (property == "DBetrag") return 100;
        if (property == "Summe") return 30;
        if (property == "Summe Soll") return 20;
        if (property == "Summe Haben") return 10;
        return property == "Betrag als Zahl" ? 1234.5 : -1;
    }
    double GetSaldo(const CString& account, bool carriedIn) override {
        Asked += (carriedIn ? "<" : "") + account + "|";
        return carriedIn ? 5 : 7;
    }
};

}  // namespace

TEST(Betragsformel, Values) {
    constexpr double None = -123456789;
    struct {
        const char* Formula;
        double Value;
    } cases[] = {
        {"2+3*4", 14},
        {"10-2-3", 5},
        {"8/2/2", 2},
        {" ( 2 + 3 ) * 4", 20},
        {"2*3-4/2+1", 5},
        {"1,5", 1.5},
        {"1.5", 1.5},
        {"1 . 5", 1.5},
        {"1.500", 1.5},
        {"1.", None},
        {"1.x", None},
        {"2+1.", 2},
        {"-5", -5},
        {"--5", 5},
        {"+5", 5},
        {"-B", -1234.5},
        {"+B", None},
        {"3-5", -2},
        {"3--5", 8},
        {"3+-5", -2},
        {"5/0", DivisionByZero},
        {"-5/0", DivisionByZero},
        {"1/-0", DivisionByZero},
        {"0/5", 0},
        {"ROUND(2.5)", 3},
        {"round (-2.5)", -2},
        {"ROUND(-2.7)", -2},
        {"ROUND 2", None},
        {"ROUND(2", None},
        {"$*0.19", 19},
        {"sums", 20},
        {"SUMH", 10},
        {"SUMX", 30},
        {"Bx", 1234.5},
        {"12 34", 12},
        {"5 Euro", 5},
        {"{4711}*2", 14},
        {"{4711", 7},
        {"{O,4711}", 5},
        {"{ o , 4711}", 5},
        {"{Office}+1", 8},
        {"", None},
        {"abc", None},
        {"(2+3", None},
        {")", None},
        {"2*", 2},
        {"5+(1/0", 5},
        {"1.234,56+100", None},
        {"100+1.234.567", None},
        {"5*(1,234.56+1)", None},
        {"5+(1.234,56", 5},
        {"1.5, 2 Stück", 1.5},
        {"1e308*10", None},
        {"1e308*10-1e308*10", None},
        {"5+1e400", None},
        {"1e14", None},
        {"1e14/1e12", 100},
    };
    for (auto& [formula, value] : cases) {
        Kontext context;
        EXPECT_DOUBLE_EQ(BerechneFormel(formula, context).value_or(None), value) << formula;
        EXPECT_EQ(context.Vollstandig, value != DivisionByZero) << formula;
    }
}

TEST(Betragsformel, AsksForAccounts) {
    Kontext context;
    BerechneFormel("{1200 Bank, Girokonto} + {O, 1200} + {Office} + { O }", context);
    EXPECT_EQ(context.Asked, "1200 Bank, Girokonto|< 1200|Office| O |");
}

TEST(Betragsformel, TellsWhatMayBeMeantOtherwise) {
    const struct {
        const char *Formula, *Findings;
    } cases[] = {
        {"", ""},
        {"(1,5+B)*0.19 - {1200}", "{1200}"},
        {"1000*19%", "left out: %"},
        {"1 200,50", "left out: 200,50"},
        {"12+ (1.250 + {77}", "left out: + (1.250 + {77}"},
        {"1.250+10", "1.250=1.25 "},
        {"-1 . 250*{O,Bank", "1.250=1.25 {Bank}"},
        {"1,250+1.2500", ""},
        {"2*100x3", "100x3=100 "},
        {"100+1.234,56", "left out: 1.234,56"},
        {"SUMX", "left out: X"},
    };
    SetRegionalSettings(RegionalSettings::German());
    for (auto& [formula, expected] : cases) {
        const Formelbefunde found = PrufeFormel(formula);
        std::ostringstream text;
        for (auto& [typed, value] : found.Zahlen) text << typed << "=" << value << " ";
        for (auto& account : found.Konten) text << "{" << account << "}";
        if (!found.Ungelesen.empty()) text << "left out: " << found.Ungelesen;
        EXPECT_EQ(text.str(), expected) << formula;
    }
}

TEST(Betragsformel, DivisionByZeroGivesNoAmount) {
    for (auto formula : {"5/0", "5/0+1", "ROUND(0/(3-3))", "-B/0/2"}) {
        Kontext context;
        EXPECT_TRUE(BerechneFormel(formula, context));
        EXPECT_FALSE(context.Vollstandig) << formula;
    }
}

TEST(Betragsformel, DeepNestingIsNoFormula) {
    Kontext context;
    EXPECT_FALSE(BerechneFormel(CString(1000000, '('), context));
    EXPECT_FALSE(BerechneFormel(CString(1000000, '-') + "1", context));
    auto nested = [](int depth) { return "1+" + CString(depth, '(') + "1" + CString(depth, ')'); };
    EXPECT_FALSE(BerechneFormel(nested(5000), context));
    EXPECT_EQ(BerechneFormel(nested(500), context), 2);
}

TEST(Betragsformel, Formatted) {
    struct {
        const char *Formula, *Text;
    } cases[] = {
        {"B:10:1", "    1234,5"}, {"B", "    1.234,50"},  {"B:0", ""},      {"B:3+4:0", "   1234"}, {"B:6", "1234,5"},
        {"-1/3:6:3", "-0,333"},   {"1:2/0:1/0", nullptr}, {"x:3", nullptr}, {"B:3", "1234,50"},     {"B:4", "1234"},
        {"B:7", "1234,50"},       {"-B:4", "-1234,50"},   {"B/0", nullptr}, {"B:1", "1.234,50"},    {"5:1", "5,00"},
    };
    SetRegionalSettings(RegionalSettings::German());
    for (auto& [formula, text] : cases) {
        Kontext context;
        auto actual = FormatiereFormel(formula, context);
        if (!text) {
            EXPECT_FALSE(actual) << formula;
        } else {
            EXPECT_EQ(actual, CString(text)) << formula;
        }
    }
}
