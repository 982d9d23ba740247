#include "util/Scanner.h"

#include "resources/strings/wording.h"
#include "util/Files.h"
#include "util/Paths.h"
#include "util/TextFiles.h"

namespace {

// Makes umlauts upper case, as the comparison with a keyword ignores the case of ASCII letters alone.
CString FoldUmlauts(CString text) {
    for (char& character : text) {
        if (character == 'ä' || character == 'ö' || character == 'ü') character = ToUpper(character);
    }
    return text;
}

}  // namespace

int CScanner::GetErrorLine() const {
    int last = std::min(ErrorPos + 1, GetLength());
    return last < 2 ? 1 : 1 + static_cast<int>(std::count(begin() + 1, begin() + last, '\n'));
}

CString CScanner::GetErrorText() const { return LoadStr(Str::SyntaxError); }

int CScanner::GetErrorColumn() const {
    int column = 0;
    for (int i = 1; i <= ErrorPos && i < GetLength(); ++i) column = (*this)[i] == '\n' ? 0 : column + 1;
    return column;
}

void CScanner::LoadFile(const CString& path) {
    CString content;
    // The second attempt raises the exception that tells why.
    if (!ReadTextFileEx(path, content)) content = ReadWholeFile(ToRealPath(path));
    SetText(content);
}

void CScanner::SetText(const CString& text) {
    ClearError();
    Separators = " \n\t\r";
    Pos = 0;
    append(text);
}

void CScanner::Reset() {
    Pos = 0;
    ErrorFlag = ErrorPos = ErrorNumber = 0;
}

void CScanner::ClearError() {
    ErrorPos = -1;
    ErrorFlag = ErrorNumber = 0;
}

void CScanner::SetError(int flag, int number) {
    if (Pos <= ErrorPos) return;
    ErrorPos = Pos;
    ErrorFlag = flag;
    ErrorNumber = number;
}

int CScanner::SkipSeparators() {
    int start = Pos;
    while (!IsEnd() && (IsSeparator((*this)[Pos]) ? ++Pos > 0 : SkipComment())) {
    }
    return start;
}

int CScanner::ReadChar(char& character) {
    int start = SkipSeparators();
    character = IsEnd() ? '\0' : (*this)[Pos];
    return IsEnd() ? start : ++Pos;
}

int CScanner::ReadNumber(CString& digits) {
    int start = SkipSeparators(), first = Pos;
    while (!IsEnd() && IsDigit((*this)[Pos])) ++Pos;
    digits = Mid(first, Pos - first);
    return start;
}

int CScanner::ReadToken(CString& token) {
    int start = Pos;
    if (IsEnd()) return start;
    while (!IsEnd() && IsSeparator((*this)[Pos])) ++Pos;
    int first = Pos;
    while (!IsEnd() && !IsSeparator((*this)[Pos])) ++Pos;
    token = Mid(first, Pos - first);
    return start;
}

int CScanner::ReadWord(CString& word) {
    int start = SkipSeparators(), first = Pos;
    if (!IsEnd()) ++Pos;
    while (!IsEnd() && IsIdentifierChar((*this)[Pos])) ++Pos;
    word = Mid(first, Pos - first);
    return start;
}

CString CScanner::GetWord() {
    CString word;
    ReadWord(word);
    return word;
}

int CScanner::SkipChar(char character) {
    int start = Pos;
    while (!IsEnd() && (*this)[Pos] == character) ++Pos;
    return Pos - start;
}

int CScanner::ReadChars(int count, CString& text) {
    int start = Pos;
    text = Mid(Pos, count);
    Pos += text.GetLength();
    return start;
}

int CScanner::ReadUntil(CString& text, char delimiter) {
    int start = Pos, end = Find(delimiter, Pos);
    if (end < 0) end = std::max(Pos, GetLength());
    text = Mid(start, end - start);
    Pos = end < GetLength() ? end + 1 : end;
    return start;
}

CString CScanner::ReadLines(int count) {
    CString line;
    for (int i = 0; i < count; ++i) ReadUntil(line, '\n');
    line.Remove('\r');
    return line;
}

int CScanner::GetRest(CString& text) const {
    text = Mid(Pos);
    return GetLength();
}

bool CScanner::MatchUpper(const CString& word) {
    if (Mid(Pos, word.GetLength()).MakeUpper() != word) return false;
    Pos += word.GetLength();
    return true;
}

bool CScanner::MatchChars(const CString& text) {
    if (!Mid(Pos, text.GetLength()).EqualsNoCase(text)) return false;
    Pos += text.GetLength();
    return true;
}

bool CScanner::Match(const CString& keyword) {
    int start = SkipSeparators();
    if (!FoldUmlauts(Mid(Pos, keyword.GetLength())).EqualsNoCase(keyword)) {
        Pos = start;
        return false;
    }
    Pos += keyword.GetLength();
    return true;
}

bool CScanner::IsNextWord(const CString& word) {
    int start = Pos;
    bool next = GetWord().EqualsNoCase(word);
    Pos = start;
    return next;
}

bool CScanner::FindWord(const CString& word) {
    int start = Pos;
    for (CString next = GetWord(); !next.IsEmpty(); next = GetWord()) {
        if (next.EqualsNoCase(word)) return true;
    }
    Pos = start;
    return false;
}

bool CScanner::IsLetter(char character) {
    return (character >= 'A' && character <= 'Z') || (character >= 'a' && character <= 'z') ||
           std::string_view("ßäüöÄÜÖ").find(character) != npos;
}

CString MakeUpperUmlauts(const CString& text) { return text.Upper(); }
