#include "output/WrapText.h"

int GetWidestWord(std::string_view text, const FontMetrics& metrics, int widestReference) {
    const size_t first = std::min(text.find_first_not_of(' '), text.size());
    int widest = 0;
    for (size_t start = first; start < text.size();) {
        const size_t end = std::min(text.find_first_of(" -", start), text.size() - 1) + 1;
        const std::string_view word = text.substr(start, end - start);
        const int width = metrics.GetWidth(word.substr(0, word.find_last_not_of(' ') + 1));
        const bool isReference = word.find_first_of("0123456789") != word.npos;
        widest = std::max(widest, isReference ? std::min(width, widestReference) : width);
        start = end;
    }
    return metrics.GetWidth(text.substr(0, first)) + widest;
}

size_t FindLineEnd(std::string_view text, const FontMetrics& metrics, int width) {
    float filled = 0;
    size_t end = 0;
    while (end < text.size() && (filled += metrics.GetWidth(text[end])) <= width) ++end;
    if (end == text.size() || text[end] == ' ') return std::max<size_t>(end, 1);
    const std::string_view line = text.substr(0, end);
    if (const size_t blank = line.rfind(' '); blank != line.npos) return blank;
    if (const size_t hyphen = line.rfind('-'); hyphen != line.npos) return hyphen + 1;
    return std::max<size_t>(end, 1);
}
