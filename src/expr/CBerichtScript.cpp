#include "expr/CBerichtScript.h"

#include "expr/Ausdrucke.h"
#include "platform/CDC.h"
#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "resources/strings/page_script.h"
#include "util/Numbers.h"
#include "util/Paths.h"
#include "util/Strings.h"

class ScriptRun {
public:
    ScriptRun(CBerichtScript& script, CDC* dc) : Script(script), Surface(dc) {}

    void Execute(const CBericht_Steuerbefehl& statement) {
        if (++m_count > CBerichtScript::MaxStatements)
            throw CException(FormatStr(LoadStr(Str::PageScriptStopped),
                                       {GetFileName(Script.FilePath), IntStr(CBerichtScript::MaxStatements)}));
        statement.Execute(*this);
    }
    void Execute(const Steuerbefehle& statements) {
        for (const auto& statement : statements) Execute(*statement);
    }

    CBerichtScript& Script;
    CDC* const Surface;  // null: nothing is drawn

private:
    int m_count = 0;
};

namespace {

using Ops = const Operanden&;
using Statement = std::unique_ptr<CBericht_Steuerbefehl>;

int ToUnits(double length) { return CutToInt(length * CBerichtScript::Scale); }

// Drawing. "first" counts the number operands.

CPoint GetPoint(Ops o, int first) {
    const auto get = [&](int index) {
        return std::clamp(ToUnits(o.Number(index)), -CBerichtScript::MaxLength, CBerichtScript::MaxLength);
    };
    return {get(first), get(first + 1)};
}

COLORREF GetColor(Ops o, int first) {
    return RGB(o.Int(first) & 0xFF, o.Int(first + 1) & 0xFF, o.Int(first + 2) & 0xFF);
}

void DrawLine(Ops o, CDC& dc, const CBerichtScript&) {
    const CPoint from = GetPoint(o, 1), to = GetPoint(o, 3);
    dc.DrawLine(from.x, from.y, to.x, to.y, {GetColor(o, 5), std::clamp(o.Int(0), 0, CBerichtScript::MaxLength)});
}

void DrawBar(Ops o, CDC& dc, const CBerichtScript&) {
    const CPoint from = GetPoint(o, 0), to = GetPoint(o, 2);
    dc.FillPolygon(std::array<CPoint, 4>{from, {to.x, from.y}, to, {from.x, to.y}}, GetColor(o, 4));
}

void DrawBitmap(Ops o, CDC& dc, const CBerichtScript& script) {
    const CPoint at = GetPoint(o, 0), size = GetPoint(o, 2);
    // With a width or height of 0 the picture keeps its proportions. With both 0 nothing is drawn, though the surface
    // would take the picture's own size.
    if (size != CPoint()) dc.DrawPicture(at.x, at.y, BuildFilename(script.Folder, o.Text(0)), size.x, size.y);
}

template <bool EndsAtPoint>
void DrawText(Ops o, CDC& dc, const CBerichtScript&) {
    constexpr int DefaultSize = 10, Largest = CBerichtScript::MaxFontSize;
    const int size = std::abs(std::clamp(o.Int(0), -Largest, Largest));
    const Font font = Font::OfPoints(size ? size : DefaultSize);
    const CString text = o.Text(0);
    const CPoint at = GetPoint(o, 1);
    dc.TextOut(at.x - (EndsAtPoint ? dc.GetMetrics(font).GetWidth(text) : 0), at.y, text, font, GetColor(o, 3));
}

constexpr struct Zeichenform {
    std::string_view Syntax;
    void (*Draw)(Ops, CDC&, const CBerichtScript&);
} Zeichenformen[] = {
    {"LINE n ( n , n ) - ( n , n ) RGB ( n , n , n ) ;", DrawLine},
    {"BAR ( n , n ) - ( n , n ) RGB ( n , n , n ) ;", DrawBar},
    {"BITMAP t ( n , n ) - ( n , n ) ;", DrawBitmap},
    {"LTEXT n ( n , n ) t RGB ( n , n , n ) ;", DrawText<true>},
    {"TEXT n ( n , n ) t RGB ( n , n , n ) ;", DrawText<false>},
};

// The statements. Their rules offer no errors: what a failed script shows comes from the expressions and names in it.

class StatementReader {
public:
    explicit StatementReader(CScanner& text) : Text(text) {}

    // Reads statements until one does not parse.
    void ReadAll(Steuerbefehle& statements) {
        while (Statement statement = ReadStatement()) statements.push_back(std::move(statement));
    }
    // Reads the statement that another one governs.
    bool ReadInner(Statement& statement) { return Rule::Descend() && (statement = ReadStatement()); }
    bool ReadOperands(Operanden& operands, std::string_view syntax) {
        return operands.Read(Text, syntax, Syntaxerror::None);
    }
    void ReadElse(Statement& statement) {
        // Without this, every open IF would read a faulty ELSE part anew, and so would those inside that part: no end
        // in sight.
        if (Text.Pos == m_faultyElse) return;
        if (!Rule::Try(Text, Syntaxerror::None, [&] { return Text.Match("ELSE") && (statement = ReadStatement()); }))
            m_faultyElse = Text.Pos;
    }

    CScanner& Text;

private:
    Statement ReadStatement();
    template <class Kind>
    Statement Parse() {
        return Rule::Parse<Kind>(Text, Syntaxerror::None, [&](Kind& statement) { return statement.Read(*this); });
    }

    int m_faultyElse = -1;
};

struct Zeichenbefehl : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) {
        Form = std::ranges::find_if(Zeichenformen, [&](auto& form) { return in.ReadOperands(Operands, form.Syntax); });
        return Form != std::end(Zeichenformen);
    }
    void Execute(ScriptRun& run) const override {
        try {
            if (run.Surface) Form->Draw(Operands, *run.Surface, run.Script);
        } catch (const CException&) {
            // A drawing is only decoration: the page is printed without it.
        }
    }
    const Zeichenform* Form = nullptr;
    Operanden Operands;
};

struct Block : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) {
        if (!in.Text.Match("{") || !Rule::Descend()) return false;
        in.ReadAll(Statements);
        return in.Text.Match("}");
    }
    void Execute(ScriptRun& run) const override { run.Execute(Statements); }
    Steuerbefehle Statements;
};

struct Wiederholen : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) { return in.ReadOperands(Head, "REPEAT n TIMES") && in.ReadInner(Body); }
    void Execute(ScriptRun& run) const override {
        for (int left = Head.Int(0); left > 0; --left) run.Execute(*Body);
    }
    Operanden Head;
    Statement Body;
};

struct Solange : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) { return in.ReadOperands(Head, "WHILE c DO") && in.ReadInner(Body); }
    void Execute(ScriptRun& run) const override {
        while (Head.Condition()) run.Execute(*Body);
    }
    Operanden Head;
    Statement Body;
};

struct Wenn : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) {
        if (!in.ReadOperands(Head, "IF c THEN") || !in.ReadInner(Then)) return false;
        in.ReadElse(Else);
        return true;
    }
    void Execute(ScriptRun& run) const override {
        if (const Statement& chosen = Head.Condition() ? Then : Else) run.Execute(*chosen);
    }
    Operanden Head;
    Statement Then, Else;
};

struct ZahlenVariable : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) {
        if (!in.Text.Match("NUMBER") || !(Id = ParseId(in.Text))) return false;
        return (!in.Text.Match(":") || (Decimals = ParseNum(in.Text))) && in.Text.Match(";");
    }
    void Execute(ScriptRun& run) const override {
        run.Script.AddVariable<Cvar_Zahl_Array>(Id->Name).Decimals = Decimals ? Decimals->Value : 2;
    }
    std::unique_ptr<Cid> Id;
    std::unique_ptr<Cnum> Decimals;
};

struct StringVariable : CBericht_Steuerbefehl {
    bool Read(StatementReader& in) { return in.Text.Match("STRING") && (Id = ParseId(in.Text)) && in.Text.Match(";"); }
    void Execute(ScriptRun& run) const override { run.Script.AddVariable<Cvar_string_Array>(Id->Name); }
    std::unique_ptr<Cid> Id;
};

// Without a variable of that name and kind an assignment does nothing.
template <class Variable>
struct Zuweisung : CBericht_Steuerbefehl {
    static constexpr bool OfText = std::same_as<Variable, Cvar_string_Array>;

    bool Read(StatementReader& in) {
        return (Id = ParseId(in.Text)) && in.ReadOperands(Value, OfText ? "$= t ;" : "= n ;");
    }
    void Execute(ScriptRun& run) const override {
        Variable* variable = run.Script.FindVariable<Variable>(Id->Name);
        if (!variable) return;
        if constexpr (OfText)
            variable->Value = Value.Text(0);
        else
            variable->Value = Value.Number(0);
    }
    std::unique_ptr<Cid> Id;
    Operanden Value;
};
using Stringzuweisung = Zuweisung<Cvar_string_Array>;
using Zahlenzuweisung = Zuweisung<Cvar_Zahl_Array>;

Statement StatementReader::ReadStatement() {
    // The assignments come last, since a name may begin with a keyword.
    static constexpr Statement (StatementReader::*Alternatives[])() = {
        &StatementReader::Parse<Zeichenbefehl>,
        &StatementReader::Parse<Block>,
        &StatementReader::Parse<Wiederholen>,
        &StatementReader::Parse<Solange>,
        &StatementReader::Parse<Wenn>,
        &StatementReader::Parse<ZahlenVariable>,
        &StatementReader::Parse<StringVariable>,
        &StatementReader::Parse<Stringzuweisung>,
        &StatementReader::Parse<Zahlenzuweisung>,
    };
    for (const auto parse : Alternatives)
        if (Statement statement = (this->*parse)()) return statement;
    return nullptr;
}

}  // namespace

bool CBerichtScan::SkipComment() {
    if (GetLength() - Pos < 3 || (*this)[Pos] != '/') return false;
    const char second = (*this)[Pos + 1];
    if (second != '/' && second != '*') return false;
    const int end = Find(second == '/' ? "\n" : "*/", Pos + 2);
    Pos = end < 0 ? GetLength() : second == '/' ? end : end + 2;
    return true;
}

std::unique_ptr<CBerichtScript> CBerichtScan::ParseScript() {
    return Rule::Parse<CBerichtScript>(*this, Syntaxerror::None, [&](CBerichtScript& script) {
        if (!Match("SCRIPT") || !Match("(")) return false;
        script.Name = ParseZeichenketteAlternative(*this);
        if (!Match(")")) return false;
        StatementReader(*this).ReadAll(script.Statements);
        return Match("END");
    });
}

void CBerichtScript::Run(CDC& dc) { ScriptRun(*this, &dc).Execute(Statements); }

void CBerichtScript::RunWithoutDrawing() { ScriptRun(*this, nullptr).Execute(Statements); }

void CBerichtScript::GetScaledIntVariable(const CString& name, int& length) const {
    double value = 0;
    if (!GetNumberVariable(name, value)) return;
    // Dividing and multiplying again may fall short by a hair, which cutting would make a whole unit.
    const int nearest = CutToInt(std::round(value * Scale));
    length = nearest / Scale == value ? nearest : ToUnits(value);
}

void CBerichtScript::GetIntVariable(const CString& name, int& value) const {
    if (double number = 0; GetNumberVariable(name, number)) value = CutToInt(number);
}
