// Reading long texts of the small languages.
#include <benchmark/benchmark.h>

#include "expr/CBerichtScript.h"
#include "expr/Json.h"
#include "util/Numbers.h"
#include "util/Strings.h"

namespace {

void JsonArray(benchmark::State& state) {
    constexpr int Count = 100000;
    CString text = "[0";
    for (int i = 1; i < Count; ++i) text += ", " + DoubleStr(".", 2, i * 7919 % 200000 / 100.0 - 500);
    text += "]";
    for (auto _ : state) {
        CScanner scanner(text);
        const auto value = ParseJson(scanner);
        if (!value || value->GetArray()->GetCount() != Count) state.SkipWithError("not read");
    }
}

void PageScript(benchmark::State& state) {
    const CString five = R"(
        LINE 3 (10, 20.5)-(180, 20.5) RGB(0, 0, 128);  // under the heading
        BAR (10, 270)-(10 + 170, 270 + 4 * 2) RGB(230, 230, 230);
        BITMAP 'logo.bmp' (150, 2)-(0, 15);
        LTEXT 8 (180, 272) "Printed on [DATE]" RGB(0, 0, 0);
        TEXT 14 (10, 10) MAKEUPPER("Journal") & " [YEAR]" RGB(0, 0, 128);)";
    const CString text = "SCRIPT()" + RepeatStr(five, 200) + " END";
    for (auto _ : state) {
        const auto script = CBerichtScan(text).ParseScript();
        if (!script || script->Statements.size() != 1000) state.SkipWithError("not read");
    }
}

}  // namespace

BENCHMARK(JsonArray)->Name("languages/json-100000-numbers")->Unit(benchmark::kMillisecond);
BENCHMARK(PageScript)->Name("languages/script-1000-statements")->Unit(benchmark::kMillisecond);
