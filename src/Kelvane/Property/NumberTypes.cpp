/*
 * Converts whole numbers, floats and four-position values to and from text, and holds the
 * splitting and float helpers that other property types share. The readers differ in strictness:
 * the Int and Float types return nothing for a text they can't read, while Float4Dim refuses only
 * a wrong number of pieces and reads each piece with ToFloat.
 */
#include "Kelvane/Property/NumberTypes.h"

#include "Platform/Base/Text.h"
#include "VyxBase/Util/String.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>

namespace Kelvane {

namespace {

// Takes the text with or without "0x" and stops at the first character that doesn't fit. Going
// through 32 unsigned bits lets "FFFFFFFF" come out as -1.
int ReadHexadecimal(const std::string& text) {
    return static_cast<int>(static_cast<std::uint32_t>(std::strtoul(text.c_str(), nullptr, 16)));
}

// Begins with one empty piece, so an empty text gives one piece and not none, and "1,,2" gives
// three with an empty one in the middle.
std::vector<std::string> SplitAt(char separator, std::string_view text) {
    std::vector<std::string> pieces(1);
    for (const char c : text)
        if (c == separator)
            pieces.emplace_back();
        else
            pieces.back() += c == '#' ? ' ' : c;
    return pieces;
}

} // namespace

std::string IntPropertyType::ToString(int value) { return fmt::format("{}", value); }

std::optional<int> IntPropertyType::FromString(const std::string& text) {
    // A blank text is a valid 0, not a failure.
    if (String(text).Trimmed().IsEmpty())
        return 0;
    // Decimal is tried first, so "10" is ten and not sixteen.
    if (const auto value = String(text).ToInt())
        return *value;
    const auto isDigit = [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
    };
    // The "x" of a prefix isn't a hexadecimal digit, so prefixed texts need the second test.
    if (std::ranges::all_of(text, isDigit) || text.find("0x") != std::string::npos)
        return ReadHexadecimal(text);
    return std::nullopt;
}

std::string FloatPropertyType::ToString(float value) { return TextForms::FromFloat(value); }

std::optional<float> FloatPropertyType::FromString(const std::string& text) {
    // Drops everything from the first "f" on, so "0.5f" is read as "0.5". Without an "f", find
    // returns npos and substr keeps the whole text.
    const auto value = String(text.substr(0, text.find('f'))).ToDouble();
    return value ? std::optional(static_cast<float>(*value)) : std::nullopt;
}

std::string Float4DimPropertyType::ToString(const Float4Dim& value) {
    if (const float* all = std::get_if<float>(&value))
        return fmt::format("{:g}", *all);
    const auto& four = std::get<1>(value);
    return fmt::format("{:g} {:g} {:g} {:g}", four[0], four[1], four[2], four[3]);
}

std::optional<Float4Dim> Float4DimPropertyType::FromString(const std::string& text) {
    const auto atCommas = TextForms::SplitAtCommas(text), atSpaces = TextForms::SplitAtSpaces(text);
    // A single piece under both splits is the one value for all positions, and stays a float in
    // the variant.
    if (atCommas.size() == 1 && atSpaces.size() == 1)
        return TextForms::ToFloat(atCommas.front());
    // Refused before the spaces get a chance: "1, 2 3 4" has two pieces at the comma and gives
    // nothing, although it has four at the spaces.
    if (atCommas.size() == 2 || atCommas.size() == 3)
        return std::nullopt;
    const auto& pieces = atCommas.size() == 4 ? atCommas : atSpaces;
    if (pieces.size() != 4)
        return std::nullopt;
    std::array<float, 4> values;
    // Writes without a bounds check; the test for four pieces above is what makes them fit the
    // array.
    std::ranges::transform(pieces, values.begin(), TextForms::ToFloat);
    return values;
}

namespace TextForms {

std::string FromFloat(float value, int decimals) {
    std::string text = fmt::format("{:.{}f}", value, decimals);
    if (text.find('.') != std::string::npos) {
        // With five decimals, 0.25 goes from "0.25000" to "0.25", and 20 from "20.00000" by way of
        // "20." to "20". The test for a point protects whole numbers: without it, 100 written with
        // no decimals would shrink to "1".
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.')
            text.pop_back();
    }
    return text;
}

bool SkipBlanks(std::string_view& text) {
    // For a text of nothing but blanks the search returns npos, which min lowers to the length, so
    // the whole view is removed.
    const auto count = std::min(text.find_first_not_of(" \t\n\v\f\r"), text.size());
    text.remove_prefix(count);
    return count > 0;
}

std::optional<float> TakeFloat(std::string_view& text) {
    std::string_view rest = text;
    // from_chars doesn't accept a leading plus, so it is taken off here. "+-1" is refused, or it
    // would pass as -1. The caller's view stays untouched on every failure, because the work is
    // done on a copy.
    if (Platform::Take(rest, "+") && rest.starts_with('-'))
        return std::nullopt;
    float value = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), value);
    if (error == std::errc::invalid_argument)
        return std::nullopt;
    const std::string_view number = rest.substr(0, static_cast<std::size_t>(end - rest.data()));
    if (error == std::errc::result_out_of_range) {
        // What is too small for a float is 0; what is too large isn't a number.
        double wide = 0;
        const auto result = std::from_chars(number.data(), number.data() + number.size(), wide);
        // The double tells the two cases apart: "1e-50" is at most 1 in size and becomes 0, "1e50"
        // is larger and is refused. If even a double can't hold the number, a negative exponent
        // marks it as too small.
        if (result.ec != std::errc() ? number.find("e-") == std::string_view::npos : wide > 1 || wide < -1)
            return std::nullopt;
        value = 0;
    }
    text = rest.substr(number.size());
    return value;
}

float ToFloat(const std::string& text) { return static_cast<float>(String(text).ToDouble().value_or(0)); }

std::vector<std::string> SplitAtCommas(std::string_view text) { return SplitAt(',', text); }

std::vector<std::string> SplitAtSpaces(std::string_view text) {
    std::string spaced(text);
    std::ranges::replace(spaced, '#', ' ');
    // Each space separates, so without trimming " 1 2" would begin with an empty piece. Two spaces
    // in a row inside the text still give one.
    return SplitAt(' ', String(spaced).Trimmed().GetBytes());
}

std::optional<std::vector<std::string>> SplitInto(std::size_t count, std::string_view text) {
    // For four pieces, "1 2 3 4" gives one at the commas and then four at the spaces.
    if (auto pieces = SplitAtCommas(text); pieces.size() == count)
        return pieces;
    if (auto pieces = SplitAtSpaces(text); pieces.size() == count)
        return pieces;
    return std::nullopt;
}

} // namespace TextForms

} // namespace Kelvane
