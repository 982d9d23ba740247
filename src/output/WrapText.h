// Breaking a text into lines that fit.
#pragma once

#include <algorithm>

#include "platform/CDC.h"

// The width below which a word would be cut. Hyphens part words, and the indent counts too. A word with figures in it,
// such as a bank's reference, asks for no more than `widestReference`.
int GetWidestWord(std::string_view text, const FontMetrics& metrics, int widestReference);
// Where the first line ends: at a blank, else behind a hyphen, else where it is full.
size_t FindLineEnd(std::string_view text, const FontMetrics& metrics, int width);

// Calls onLine(line, indent, number) for each line, and returns how many there are. All lines begin below the first
// letter, so blanks before the text indent them. An empty text has no line.
template <class F>
int WrapText(std::string_view text, const FontMetrics& metrics, int width, F onLine) {
    int indent = 0;
    if (text.starts_with(' ')) {
        const int whole = metrics.GetWidth(text);
        text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
        indent = std::min(whole - metrics.GetWidth(text), std::max(width / 2, 0));
    }
    int count = 0;
    while (!text.empty()) {
        const bool fits = metrics.GetWidth(text) <= width - indent;
        const size_t end = fits ? text.size() : FindLineEnd(text, metrics, width - indent);
        const std::string_view line = text.substr(0, end);
        onLine(line.substr(0, line.find_last_not_of(' ') + 1), indent, count++);
        text.remove_prefix(std::min(text.find_first_not_of(' ', end), text.size()));
    }
    return count;
}
