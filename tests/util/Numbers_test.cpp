#include "util/Numbers.h"

#include <cmath>
#include <random>

#include "platform/Regional.h"

class Numbers : public testing::Test {
protected:
    void SetUp() override { SetRegionalSettings(RegionalSettings::German()); }
    void TearDown() override { SetRegionalSettings(RegionalSettings::German()); }
};

TEST_F(Numbers, WritesThem) {
    struct {
        CString Actual, Expected;
    } cases[] = {
        {IntStrPadded(1234, 0), "1234"},
        {IntStrPadded(1234, 6), "001234"},
        {IntStrPadded(-1, 0), "-1"},
        {DoubleStr(",", 2, -0.001), "0,00"},
        {DoubleStr(".", 0, -0.4), "0"},
        {DoubleStr("", 1, -1.25), "-1,2"},
        {DoubleStrGrouped(".", 4, 1234.5678), "1,234.5678"},
        {DoubleStrGrouped(",", 4, -1234.5678), "-1.234,5678"},
        {DoubleStrGrouped(".", 2, -123.45), "-123.45"},
        {DoubleStrGrouped(".", 1, 1234567.5), "1,234,567.5"},
        {DoubleStrGrouped(",", 0, -1234567), "-1.234.567"},
        {BetragStr(-1234567.891), "-1.234.567,89"},
        {BetragStrOrEmpty(0.004), ""},
        {BetragStrOrEmpty(1234.006), "1.234,01"},
    };
    for (const auto& [actual, expected] : cases) EXPECT_EQ(actual, expected);
    EXPECT_EQ(DoubleStr(".", 10, -1e308).size(), 1 + 309 + 1 + 10u);
    SetRegionalSettings(RegionalSettings::American());
    EXPECT_EQ(BetragStr(1234.5), "1,234.50");
}

TEST_F(Numbers, ReadsAmountsAsFilesBringThem) {
    const std::pair<CString, std::optional<double>> cases[] = {
        {"-1.080", -1080},      {"0.125", 0.125},      {"1234.567", 1234.567},       {"1.08", 1.08},
        {"1 250,50", 1250.5},   {"12,50-", -12.5},     {"1\u00A0250 000", 1250000},  {"1.080- ", -1080},
        {"+12,50", 12.5},       {"- 3,5 EUR", -3.5},   {"1.234.567,89", 1234567.89}, {"1,234,567.89", 1234567.89},
        {"1'250.50", 1250.5},   {"12,50 €-", -12.5},   {"", std::nullopt},           {"-", std::nullopt},
        {" +, ", std::nullopt}, {"abc", std::nullopt}, {"1’250.50", 1250.5},         {"1.080,-", 1080},
        {"-50,--", -50}};
    for (auto settings : {RegionalSettings::German(), RegionalSettings::American()}) {
        SetRegionalSettings(settings);
        for (auto& [text, amount] : cases) {
            EXPECT_EQ(ParseBetrag(text), amount) << text;
            EXPECT_EQ(ParseBetrag(text, true), amount) << text;
        }
        EXPECT_EQ(ParseBetrag("1,080"), settings.DecimalSeparator == ',' ? 1.08 : 1080);
    }
    for (auto [text, amount] :
         {std::pair("12,50 - Miete", 12.5), {"100 19%", 100}, {"2025-03", 2025}, {"1.5E+03", 1500}}) {
        EXPECT_EQ(ParseBetrag(text), amount) << text;
        EXPECT_FALSE(ParseBetrag(text, true)) << text;
    }
}

TEST_F(Numbers, ReadsThemAsPeopleTypeThem) {
    struct {
        CString Text;
        double Value;
    } cases[] = {
        {"1.234,56", 1234.56},
        {"1,234.56", 1234.56},
        {"1,5", 1.5},
        {"1.5", 1.5},
        {",5", 0.5},
        {"1.234.567", 1234567},
        {"-1,234,567", -1234567},
        {"1.234.567,8", 1234567.8},
        {"1.234", 1.234},
        {"+5", 5},
        {" -3,5 EUR", -3.5},
        {"12.50 EUR.", 12.5},
        {"12.50.", 12.5},
        {"31.03.2022", 31.03},
        {"1e3", 1000},
        {"12EUR", 12},
        {"abc", 0},
        {"", 0},
        {"-", 0},
        {"nan", 0},
        {"1e999", 0},
    };
    for (const auto& [text, value] : cases) EXPECT_EQ(StrToDouble(text), value) << text;

    EXPECT_EQ(ParseLocaleNumber("1,333.12", false), 1333.12);
    EXPECT_EQ(ParseLocaleNumber("1.333,12", false), 1.333);
    EXPECT_EQ(ParseLocaleNumber("1.333,12", true), 1333.12);

    for (const char* text : {"  ", "1,234.5", "+1"}) EXPECT_TRUE(IsNumber(text)) << text;
    for (const char* text : {"", "-", "12a", "1.2.3"}) EXPECT_FALSE(IsNumber(text)) << text;
}

// Fixed-point formatting says what a rounded amount is.
TEST_F(Numbers, RoundsAmountsAsTheyAreShown) {
    std::mt19937_64 random(1);
    std::vector<double> values = {0,     2.675,        1.005,         0.125, 0.375, -0.125,
                                  0.285, 1e12 + 0.005, 8.9e13 + 0.01, 1e15,  1e300};
    for (int i = 0; i < 20000; ++i) {
        double cents = static_cast<double>(random() % 1'000'000'000'000) / (1 << random() % 30);
        values.push_back((std::floor(cents) + 0.5) / 100);
        values.push_back(std::nextafter(values.back(), 0));
        values.push_back(-cents / 100);
    }
    for (double value : values) {
        double rounded = std::stod(DoubleStr(".", 2, value));
        ASSERT_EQ(RoundBetrag(value), rounded) << value;
    }
    EXPECT_EQ(RoundBetrag(NAN), 0);
    EXPECT_EQ(ToCents(-1e300), -9'000'000'000'000'000);
}
