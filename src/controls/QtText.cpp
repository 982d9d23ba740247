#include "controls/QtText.h"

QString ToQt(const CString& text) {
    QString result = QString::fromLatin1(text.data(), text.GetLength());
    // The code page differs from Latin 1 in these 32 places only.
    for (QChar& character : result) {
        if (character >= QChar(0x80) && character < QChar(0xA0)) {
            character = QChar(static_cast<char16_t>(ToUnicode(static_cast<char>(character.unicode()))));
        }
    }
    return result.contains(u'\r') ? result.replace(QStringLiteral("\r\n"), QStringLiteral("\n")) : result;
}

CString FromQt(const QString& text) {
    CString result;
    result.reserve(text.size());
    char before = 0;
    for (const char32_t character : text.toUcs4()) {
        int stored = FromUnicode(character);
        if (stored < 0) {
            const QString plain = QString::fromUcs4(&character, 1).normalized(QString::NormalizationForm_KD);
            stored = FromUnicode(plain.at(0).unicode());
        }
        if (character == U'\n' && before != '\r') result += '\r';
        before = stored < 0 ? '?' : static_cast<char>(stored);
        result += before;
    }
    return result;
}
