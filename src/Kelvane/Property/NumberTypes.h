// Numbers as properties.
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <array>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace Kelvane {

// One value for all four positions, or four.
using Float4Dim = std::variant<float, std::array<float, 4>>;

struct IntPropertyType : PlainType<IntPropertyType, int> {
    static std::string Key() { return "Int"; }

    static std::string ToString(int value);
    // Decimal, else hexadecimal.
    static std::optional<int> FromString(const std::string& text);
};

struct FloatPropertyType : PlainType<FloatPropertyType, float> {
    static std::string Key() { return "Float"; }

    static std::string ToString(float value);
    static std::optional<float> FromString(const std::string& text);
};

struct Float4DimPropertyType : PlainType<Float4DimPropertyType, Float4Dim> {
    static std::string Key() { return "Float4Dim"; }

    static std::string ToString(const Float4Dim& value);
    // What isn't a number counts as 0.
    static std::optional<Float4Dim> FromString(const std::string& text);
};

namespace TextForms {

// Writes at most this many decimals, without trailing zeros. The separator is always a point.
std::string FromFloat(float value, int decimals = 5);
// Returns whether there was any white space.
bool SkipBlanks(std::string_view& text);
// The number that a text begins with, which is cut off; "nan" and "inf" count as numbers.
std::optional<float> TakeFloat(std::string_view& text);
// 0 for a text that isn't a number.
float ToFloat(const std::string& text);

// "#" stands for a space in both.
std::vector<std::string> SplitAtCommas(std::string_view text);
std::vector<std::string> SplitAtSpaces(std::string_view text);
// Splits at the commas or, if that doesn't give count pieces, at the spaces; nothing if neither does.
std::optional<std::vector<std::string>> SplitInto(std::size_t count, std::string_view text);

} // namespace TextForms

} // namespace Kelvane
