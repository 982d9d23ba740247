// The tokenizer under every language of the program: a text with a reading position. It also takes the first word of
// short texts elsewhere.
#pragma once

#include "platform/CString.h"

class CScanner : public CString {
public:
    CScanner() = default;
    explicit CScanner(const CString& text) : CString(text) {}
    virtual ~CScanner() = default;

    // The farthest syntax error: where, which, and the flag it was offered with. Position -1: none.
    int ErrorFlag = 0, ErrorPos = -1, ErrorNumber = 0;
    CString Separators = " \n\t\r";
    int Pos = 0;

    // Reads a comment at the position, if there is one.
    virtual bool SkipComment() { return false; }

    bool IsEnd() const { return Pos >= GetLength(); }
    int GetErrorColumn() const;
    int GetErrorLine() const;
    CString GetErrorText() const;
    void LoadFile(const CString& path);
    void SetText(const CString& text);
    void Reset();
    void ClearError();
    // An error is recorded only when it lies farther than the one before.
    void SetError(int flag, int number);

    // These return the position before the separators they skipped.
    int SkipSeparators();
    int ReadChar(char& character);
    int ReadNumber(CString& digits);
    int ReadToken(CString& token);
    int ReadWord(CString& word);
    CString GetWord();
    void SkipWord() { GetWord(); }

    // These skip no separators.
    int SkipChar(char character);
    int ReadChars(int count, CString& text);
    int ReadUntil(CString& text, char delimiter);
    CString ReadLines(int count);
    int GetRest(CString& text) const;
    bool MatchUpper(const CString& word);
    bool MatchChars(const CString& text);

    // Takes the keyword when it stands next; a prefix of a longer word counts.
    bool Match(const CString& keyword);
    bool IsNextWord(const CString& word);
    bool FindWord(const CString& word);

    static bool IsLetter(char character);
    static bool IsDigit(char character) { return character >= '0' && character <= '9'; }
    static bool IsIdentifierChar(char character) {
        return IsLetter(character) || IsDigit(character) || character == '_';
    }
    bool IsSeparator(char character) const { return Separators.find(character) != npos; }
};

CString MakeUpperUmlauts(const CString& text);
