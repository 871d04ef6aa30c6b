/*
 * Makes, parses and prints identities of 16 bytes. FromText and ToString take the places of the
 * dashes from the same helper, so a printed identity reads back as the same bytes. Unusable input
 * ends differently: FromBytes falls back to a new random identity, FromText to the null one.
 */
#include "VyxBase/Util/VyxUUID.h"

#include <boost/uuid/random_generator.hpp>

#include <algorithm>
#include <charconv>

namespace Util {

namespace {

constexpr std::size_t textLength = 36;

// Two digits a byte: dashes before bytes 4, 6, 8 and 10 give groups of 8, 4, 4, 4 and 12 digits.
bool HasDashBefore(std::size_t byte) { return byte == 4 || byte == 6 || byte == 8 || byte == 10; }

} // namespace

VyxUUID VyxUUID::MakeRandom() {
    const auto random = boost::uuids::random_generator()();
    VyxUUID uuid;
    std::copy(random.begin(), random.end(), uuid.bytes.begin());
    return uuid;
}

VyxUUID VyxUUID::FromBytes(std::span<const std::uint8_t> bytes) {
    VyxUUID uuid;
    if (bytes.size() != uuid.bytes.size())
        return MakeRandom();
    std::copy(bytes.begin(), bytes.end(), uuid.bytes.begin());
    return uuid;
}

VyxUUID VyxUUID::FromText(const String& text) {
    if (text.GetLength() != textLength)
        return {};
    VyxUUID uuid;
    const char* cursor = text.GetCString();
    for (std::size_t i = 0; i < uuid.bytes.size(); ++i) {
        // Steps over the dash's place without looking at the character. The cursor stays inside
        // the text because 16 * 2 digits and 4 dashes are the 36 characters checked above.
        cursor += HasDashBefore(i) ? 1 : 0;
        const auto [end, error] = std::from_chars(cursor, cursor + 2, uuid.bytes[i], 16);
        // from_chars succeeds after a single digit, as in "1G"; only the comparison of the end
        // rejects that.
        if (error != std::errc() || end != cursor + 2)
            return {};
        cursor = end;
    }
    return uuid;
}

String VyxUUID::ToString() const {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    text.reserve(textLength);
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        if (HasDashBefore(i))
            text += '-';
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return String(std::move(text));
}

} // namespace Util
