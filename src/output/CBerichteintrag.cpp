#include "output/CBerichteintrag.h"

void AppendOnOneLine(CString& line, std::string_view text) {
    char before = 0;
    for (char character : text) {
        if (character != '\n' || before != '\r') line += static_cast<unsigned char>(character) < ' ' ? ' ' : character;
        before = character;
    }
}
