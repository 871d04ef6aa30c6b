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

// With at most so many decimals and none of them a trailing zero; always with a point.
std::string FromFloat(float value, int decimals = 5);
// Whether there were any.
bool SkipBlanks(std::string_view& text);
// The number that a text begins with, which is cut off; "nan" and "inf" count as numbers.
std::optional<float> TakeFloat(std::string_view& text);
// What is no number gives 0.
float ToFloat(const std::string& text);

// "#" stands for a blank in both.
std::vector<std::string> SplitAtCommas(std::string_view text);
std::vector<std::string> SplitAtSpaces(std::string_view text);
// The pieces of whichever of the two gives so many, at the commas first.
std::optional<std::vector<std::string>> SplitInto(std::size_t count, std::string_view text);

} // namespace TextForms

} // namespace Kelvane
