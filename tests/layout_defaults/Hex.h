// Bytes written down by hand: pairs of hexadecimal digits, and texts between single quotes.
#pragma once

#include <string>
#include <vector>

inline std::vector<uint8_t> Hex(std::string_view text) {
    std::vector<uint8_t> bytes;
    bool quoted = false;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\'')
            quoted = !quoted;
        else if (quoted)
            bytes.push_back(text[i]);
        else if (text[i] != ' ')
            bytes.push_back(std::stoi(std::string(text.substr(i++, 2)), nullptr, 16));
    }
    return bytes;
}
