// What only the Unicode tables know.
#pragma once

#include <string>

// In UTF-8: a letter and its accent, which some systems write one behind the other, become one character.
std::string ComposeLetters(const std::string& utf8);
