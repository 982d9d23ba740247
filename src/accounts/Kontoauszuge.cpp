#include "accounts/Kontoauszuge.h"

#include <chrono>
#include <ranges>

#include "accounts/COrdner_Konten.h"
#include "accounts/Kontojournal.h"
#include "bookings/Hauptbuch.h"
#include "platform/Resources.h"
#include "platform/UserInterface.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "resources/strings/previews.h"
#include "resources/strings/statements.h"
#include "resources/strings/wording.h"
#include "tree/ProjectFile.h"
#include "util/Encoding.h"
#include "util/Files.h"
#include "util/Numbers.h"
#include "util/Options.h"
#include "util/Paths.h"
#include "util/Strings.h"

namespace {

enum Column { DateColumn, NumberColumn, TextColumn, DebitColumn, CreditColumn, BalanceColumn, AccountColumn, Columns };
using Line = std::array<CString, Columns>;

// The rows, and last the sums. Statements always show the parts of split bookings.
std::vector<Line> GetLines(const CKonto& konto, const CString& between) {
    const CKontoReport journal(konto, true);
    std::vector<Line> lines;
    lines.reserve(journal.Rows.size() + 1);
    for (auto& row : journal.Rows) {
        const bool hasAccounts = !row.SollKonto.empty() || !row.HabenKonto.empty();
        lines.push_back({row.Datum, row.Nummer, row.Text, CentsStr(row.Soll), CentsStr(row.Haben), CentsStr(row.Saldo),
                         hasAccounts ? CString(" " + row.SollKonto + between + row.HabenKonto) : CString()});
    }
    auto sum = [](int64_t cents) { return cents ? DoubleStr({}, 2, FromCents(cents)) : CString(); };
    lines.push_back(
        {"", "", LoadStr(Str::Total), sum(journal.SollSumme), sum(journal.HabenSumme), sum(journal.GetSaldo()), ""});
    return lines;
}

// Tabs, line breaks, and the places that the code page leaves free.
bool IsUnprintable(char c) {
    return static_cast<unsigned char>(c) < ' ' ||
           std::string_view("\x7f\x81\x8d\x8f\x90\x9d").find(c) != std::string_view::npos;
}

CString Printable(CString text) {
    std::ranges::replace_if(text, IsUnprintable, ' ');
    return text;
}

CString TexString(const CString& text) {
    static const auto escapes = [] {
        std::array<std::string, 256> table;
        auto at = [&](char c) -> std::string& { return table[static_cast<unsigned char>(c)]; };
        for (int code = 0; code < 256; ++code) table[code] = ToUtf8(Printable(CString(1, static_cast<char>(code))));
        for (char c : std::string_view("&%$#_{}")) at(c) = {'\\', c};
        for (int i = 0; i < 6; ++i) at("äöüÄÖÜ"[i]) = {'\\', '"', "aouAOU"[i]};
        at("ß"[0]) = "\\ss{}";
        at('~') = "\\textasciitilde{}", at('^') = "\\textasciicircum{}", at('\\') = "\\textbackslash{}";
        at('<') = "\\textless{}", at('>') = "\\textgreater{}", at('|') = "\\textbar{}";
        // The document's font encoding lacks these characters, and bookmarks can't change theirs.
        at('"') = "\\textquotedbl{}";
        for (char c : std::string_view("\"ÐðÞþ"))
            at(c) = "\\texorpdfstring{{\\fontencoding{T1}\\selectfont " + at(c) + "}}{" + at(c) + "}";
        return table;
    }();
    CString result;
    for (unsigned char c : text) result += escapes[c];
    return result;
}

// A longer word or number may have to break.
constexpr int ShortWord = 12;

// TeX parts plain words at their syllables, and others not at all. So a bank's reference may break anywhere, if it has
// to.
CString TexText(const CString& text) {
    constexpr int Part = 4;
    const auto isPlain = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    CString result;
    for (const auto& letters : std::views::split(text, ' ')) {
        const CString word(std::string_view(letters.begin(), letters.end()));
        const bool mayBreak = word.GetLength() > ShortWord && !std::ranges::all_of(word, isPlain);
        const int part = mayBreak ? Part : std::max(word.GetLength(), 1);
        if (!result.empty()) result += ' ';
        for (int start = 0; start < word.GetLength(); start += part)
            result += (start > 0 ? "\\penalty999{}" : "") + TexString(word.Mid(start, part));
    }
    return result;
}

// A text that takes as many lines as it needs, none of them wider than this.
CString TexBox(const CString& text, const CString& width) {
    return "\\parbox[t]{" + width + "}{\\raggedright\\hspace{0pt}" + TexText(text) + "\\strut}";
}

// %1 is the language of the document's own headings and of the hyphenation, %2 the title of the section.
constexpr const char* TexPreamble = R"(% !TEX TS-program = pdflatex
% !TEX encoding = UTF-8 Unicode
\documentclass[9pt]{article}
\usepackage[utf8]{inputenc}
\usepackage[%1]{babel}
\usepackage{geometry}
\geometry{a4paper,margin=15mm}
\usepackage{graphicx}
\usepackage{booktabs}
\usepackage{array}
\usepackage{paralist}
\usepackage{verbatim}
\usepackage{subfig}
\usepackage{longtable}
\usepackage[colorlinks,pdfpagelabels,pdfstartview = FitH,bookmarksopen = true,
bookmarksnumbered = true,linkcolor = black,plainpages = false,hypertexnames = false,citecolor = black] {hyperref}
\usepackage{fancyhdr}
\pagestyle{fancy}
\renewcommand{\headrulewidth}{0pt}
\lhead{}\chead{}\rhead{}
\lfoot{}\cfoot{\thepage}\rfoot{}
\usepackage[utf8]{inputenc}
\usepackage{sectsty}
\allsectionsfont{\sffamily\mdseries\upshape}
\usepackage[nottoc,notlof,notlot]{tocbibind}
\usepackage[titles,subfigure]{tocloft}
\renewcommand{\cftsecfont}{\rmfamily\mdseries\upshape}
\renewcommand{\cftsecpagefont}{\rmfamily\mdseries\upshape}
\title{Brief Article}
\author{The Author}
\begin{document}
\tableofcontents
\newpage
\section{%2}
)";

// Where to write the report: beside the project's file, but never in its place. Nothing when the user declines.
std::optional<CString> AskReportFilename(const CTreeDocument& document, const CAbstractReport& report) {
    CFilename file = document.GetPathName();
    if (file.empty() || file.GetExtension().EqualsNoCase("." + report.GetExtension())) {
        UserInterface::FileQuestion question;
        question.Save = true;
        question.Title = LoadStr(Str::StatementsProgress);
        question.Folder = file.empty() ? CString(g_Options.Verzeichnis_Projekte) : GetFileDirectory(file);
        question.Extension = report.GetExtension();
        question.Name = LoadStr(Str::AllStatements) + "." + question.Extension;
        question.Filters = {"*." + question.Extension + " (*." + question.Extension + ")"};
        return UserInterface::Current().ChooseFile(question);
    }
    const auto [drive, folder, name, extension] = SplitProjectPath(file);
    file = drive + folder + name + "." + report.GetExtension();
    std::error_code error;
    const bool replaces = std::filesystem::exists(ToNewPath(file), error);
    const StringId question = replaces ? Str::StatementsReplaceQuestion : Str::StatementsQuestion;
    if (!AskYesNo(FormatStr(LoadStr(question), file.GetName()))) return {};
    return file;
}

// Nothing when the user cancels.
std::optional<CString> CollectKontenReport(const std::vector<const CKonto*>& konten, const CAbstractReport& report) {
    using namespace std::chrono;
    auto& user = UserInterface::Current();
    auto progress = user.ShowProgress(LoadStr(Str::StatementsProgress));
    progress->SetRange(static_cast<int>(konten.size()));
    CString text;
    steady_clock::time_point labelled;
    for (auto konto : konten) {
        if (auto now = steady_clock::now(); now - labelled > 333ms) {
            progress->SetText(konto->ID + " " + konto->Bezeichnung);
            labelled = now;
        }
        progress->StepIt();
        user.PumpMessages();
        if (progress->IsCancelled()) return {};
        report.WriteKonto(*konto, text);
    }
    return text;
}

void WriteReport(COrdner_Konten& folder, const CAbstractReport& report) {
    auto project = folder.FindParent<CProjekt>();
    auto document = folder.GetDocument();
    if (!project || !document) return;
    auto say = [](const CString& text) { UserInterface::Current().ShowMessage(text); };
    std::vector<const CKonto*> konten;
    for (auto& each : project->Ordner_Konten)
        ForEachInOrder(each.Konten, [&](const CKonto& konto, int) {
            if (konto.GetBuchungsanzahl() > 0) konten.push_back(&konto);
        });
    if (konten.empty()) return say(LoadStr(Str::StatementsNone));
    const auto file = AskReportFilename(*document, report);
    if (!file) return;
    auto text = CollectKontenReport(konten, report);
    if (!text) return say(LoadStr(Str::StatementsCancelled));
    const int leftOut = Hauptbuch::Get(*document).CountUnlesbare(false);
    report.Finish(*text, leftOut ? UnlesbareStr(leftOut) : CString());
    text->Replace("\n", "\r\n");
    try {
        WriteFileSafely(ToNewPath(*file), *text);
    } catch (const std::exception& failure) {
        return say(FormatStr(LoadStr(Str::StatementsFailed), CString(failure.what())));
    }
    say(FormatStr(LoadStr(Str::StatementsWritten), *file));
}

const auto g_folder = Extend<COrdner_Konten>()
                          .command(Cmd::AccountsSaveStatements, [](COrdner_Konten& f) { WriteReport(f, CTxtReport()); })
                          .command(Cmd::AccountsCreateTexFile, [](COrdner_Konten& f) { WriteReport(f, CTexReport()); });

}  // namespace

void CTxtReport::WriteKonto(const CKonto& konto, CString& text) const {
    const auto lines = GetLines(konto, "->");
    // Only texts are cut. A blank keeps the other columns apart; the column of accounts brings its own.
    std::array<int, Columns> widths = {11, 5, 24, 12, 12, 12, 13};
    for (auto& line : lines)
        for (int column = 0; column < Columns; ++column)
            if (column != TextColumn)
                widths[column] = std::max(widths[column], line[column].GetLength() + (column != AccountColumn));
    auto write = [&](const Line& line) {
        for (int column = 0; column < Columns; ++column) {
            const bool isAmount = column >= DebitColumn && column <= BalanceColumn;
            const CString cell = TruncateStr(line[column], widths[column]);
            text += Printable((isAmount ? PadLeft : PadRight)(cell, widths[column]));
        }
        text += '\n';
    };
    text += Printable(konto.Bezeichnung) + "\n";
    Line heads;
    for (int column = 0; column < Columns; ++column)
        heads[column] = GetField(LoadStr(Str::StatementsHeads), '|', column);
    heads[AccountColumn] = " " + heads[AccountColumn];
    write(heads);
    for (int width : widths) text += CString(width, '=');
    text += '\n';
    for (auto& line : lines) write(line);
    text += "\n\n";
}

void CTxtReport::Finish(CString& text, const CString& lastLine) const {
    if (!lastLine.empty()) text += lastLine + "\n";
}

void CTexReport::WriteKonto(const CKonto& konto, CString& text) const {
    const CString title = TexString("(" + konto.ID + ")" + konto.Bezeichnung);
    const CString heads = "\\hline\n" + LoadStr(Str::StatementsTexHeads) + " \\\\\n\\hline\n";
    text += "\\subsection{" + title + "}\n\\begin{longtable}{|l|l|p{4cm}|r|r|r|r|r|l}\n" + heads + "\\endfirsthead\n";
    text += "\\caption{" + title + " " + LoadStr(Str::StatementsTexContinued) + "} \\\\\n" + heads + "\\endhead \n";
    auto write = [&](const Line& line, const char* end) {
        const std::array<const char*, Columns> after = {" & ", " & ", "& ", " & ", " & ", " & ", end};
        for (int column = 0; column < Columns; ++column) {
            const CString& cell = line[column];
            const bool isLongNumber = column == NumberColumn && cell.GetLength() > ShortWord;
            text += column == TextColumn ? TexBox(cell, "4cm") : isLongNumber ? TexBox(cell, "2cm") : TexString(cell);
            text += after[column];
        }
    };
    const auto lines = GetLines(konto, "-");
    for (size_t i = 0; i + 1 < lines.size(); ++i) write(lines[i], "  \\\\\n");
    text += "\\hline\n";
    write(lines.back(), " \\\\\n");
    text += "\\hline\n\\end{longtable}\n";
}

void CTexReport::Finish(CString& text, const CString& lastLine) const {
    text = FormatStr(TexPreamble, {LoadStr(Str::StatementsTexLanguage), LoadStr(Str::StatementsTexSection)}) + text +
           TexString(lastLine) + "\n\\end{document}\n";
}
