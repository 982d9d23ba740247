#include "expr/Json.h"

#include "util/Numbers.h"

namespace {

struct CJsonString : CJson {
    Type GetType() const override { return String; }
    CString GetText() const override { return Text; }
    CString Text;
};

struct CJsonNumber : CJson {
    Type GetType() const override { return Number; }
    CString GetText() const override { return DoubleStr({}, 6, Value).TrimRight("0").TrimRight(GetDecimalSeparator()); }
    double GetNumber() const override { return Value; }
    double Value = 0;
};

template <bool Value>
struct JsonBool : CJson {
    Type GetType() const override { return Bool; }
    CString GetText() const override { return Value ? "true" : "false"; }
    double GetNumber() const override { return Value; }
    bool GetBool() const override { return Value; }
};

// The list ends at the first element that does not parse, also behind a comma.
template <class Element>
bool ReadList(CScanner& scanner, const char* open, const char* close, std::unique_ptr<Element> (*parse)(CScanner&),
              std::vector<std::unique_ptr<Element>>& elements) {
    if (!scanner.Match(open) || !Rule::Descend()) return false;
    while (auto element = parse(scanner)) {
        elements.push_back(std::move(element));
        if (!scanner.Match(",")) break;
    }
    return scanner.Match(close);
}

std::unique_ptr<CJS_member> ParseJsonMember(CScanner& scanner) {
    return Rule::Parse<CJS_member>(scanner, Syntaxerror::Missing, [&](CJS_member& member) {
        return (member.Key = ParseQuotedString(scanner)) && scanner.Match(":") && (member.Value = ParseJson(scanner));
    });
}

std::unique_ptr<CJson> ParseJsonObject(CScanner& scanner) {
    return Rule::Parse<CJsonObject>(scanner, Syntaxerror::Missing, [&](CJsonObject& object) {
        return ReadList(scanner, "{", "}", ParseJsonMember, object.Members);
    });
}

std::unique_ptr<CJson> ParseJsonArray(CScanner& scanner) {
    return Rule::Parse<CJsonArray>(scanner, Syntaxerror::Missing, [&](CJsonArray& array) {
        return ReadList(scanner, "[", "]", ParseJson, array.Elements);
    });
}

std::unique_ptr<CJson> ParseJsonString(CScanner& scanner) {
    const auto literal = ParseQuotedString(scanner);
    if (!literal) return nullptr;
    auto string = std::make_unique<CJsonString>();
    string->Text = std::move(literal->Text);
    return string;
}

std::unique_ptr<CJson> ParseJsonNumber(CScanner& scanner) {
    const auto literal = ParseNumDouble(scanner);
    if (!literal) return nullptr;
    auto number = std::make_unique<CJsonNumber>();
    number->Value = literal->Value;
    return number;
}

std::unique_ptr<CJson> ParseJsonKeyword(CScanner& scanner) {
    if (scanner.Match("TRUE")) return std::make_unique<JsonBool<true>>();
    if (scanner.Match("FALSE")) return std::make_unique<JsonBool<false>>();
    return scanner.Match("NULL") ? std::make_unique<CJson>() : nullptr;
}

}  // namespace

std::unique_ptr<CJson> ParseJson(CScanner& scanner) {
    const int start = scanner.Pos;
    std::unique_ptr<CJson> value;
    const auto readAlternative = [&] {
        for (const auto parse : {ParseJsonObject, ParseJsonArray, ParseJsonString, ParseJsonNumber, ParseJsonKeyword})
            if ((value = parse(scanner))) return true;
        return false;
    };
    if (!Rule::Try(scanner, Syntaxerror::NoAlternative, readAlternative)) return nullptr;
    value->SourcePos = start;
    return value;
}

const CJson& CJsonObject::GetMember(const CString& key) const {
    for (const auto& member : Members)
        if (member->GetName() == key) return *member->Value;
    static const CJson none;
    return none;
}
