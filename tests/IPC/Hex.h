// Bytes as text, as in "cd 01 00"; what stands in quotes is text.
#pragma once

#include "IPC/MessageClientInterface.h"

#include <iomanip>
#include <sstream>
#include <string>

inline IPC::Bytes FromHex(std::string_view text) {
    IPC::Bytes bytes;
    for (std::size_t i = 0; i < text.size();) {
        if (text[i] == ' ') {
            ++i;
        } else if (text[i] == '"') {
            // Quoted text is taken as it stands, spaces included, and needs its closing quote.
            const auto end = text.find('"', i + 1);
            bytes.insert(bytes.end(), text.begin() + static_cast<std::ptrdiff_t>(i + 1),
                         text.begin() + static_cast<std::ptrdiff_t>(end));
            i = end + 1;
        } else {
            // Takes two digits at a time, so "cd01" reads like "cd 01".
            bytes.push_back(
                static_cast<std::uint8_t>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
            i += 2;
        }
    }
    return bytes;
}

inline std::string ToHex(IPC::BytesView bytes) {
    std::ostringstream text;
    // The wider type makes the stream print a number and not a character. A space follows the last
    // byte too, so 1 gives "01 ".
    for (const unsigned byte : bytes)
        text << std::hex << std::setw(2) << std::setfill('0') << byte << ' ';
    return text.str();
}
