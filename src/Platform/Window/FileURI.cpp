/*
 * Turns paths into file URIs and back, working byte by byte so that UTF-8 needs no decoding;
 * whatever GetURIOfPath writes, GetPathOfURI reads back unchanged, unless the path holds a zero
 * byte.
 */
#include "Platform/Window/FileURI.h"

#include <charconv>

namespace Platform {

namespace {

constexpr std::string_view scheme = "file://";

bool IsPlain(char character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') ||
           (character >= '0' && character <= '9') ||
           std::string_view("/-._~").find(character) != std::string_view::npos;
}

} // namespace

std::string GetURIOfPath(std::string_view path) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string uri(scheme);
    for (const char character : path) {
        if (IsPlain(character)) {
            uri += character;
        } else {
            // Where char is signed, a byte such as 0xC3 would be negative and index before the
            // digits; as unsigned it gives "%C3".
            const auto byte = static_cast<unsigned char>(character);
            uri += {'%', digits[byte >> 4], digits[byte & 15]};
        }
    }
    return uri;
}

std::optional<std::string> GetPathOfURI(std::string_view uri) {
    if (!uri.starts_with(scheme))
        return std::nullopt;
    uri.remove_prefix(scheme.size());
    const auto root = uri.find('/'); // a machine's name may stand before it
    if (root == std::string_view::npos)
        return std::nullopt;
    std::string path;
    for (auto rest = uri.substr(root); !rest.empty(); rest.remove_prefix(1)) {
        unsigned char byte = 0;
        // Both digits must be read for an escape to count: "%41" becomes "A", while "%4G" and a
        // "%4" at the end stay as they are.
        if (rest[0] == '%' && rest.size() > 2 &&
            std::from_chars(rest.data() + 1, rest.data() + 3, byte, 16).ptr == rest.data() + 3) {
            path += char(byte);
            rest.remove_prefix(2);
        } else {
            path += rest[0];
        }
    }
    // A zero byte, from "%00" for instance, would end the path early in C functions.
    return path.find('\0') == std::string::npos ? std::optional(path) : std::nullopt;
}

} // namespace Platform
