/*
 * Turns number ranges into two numbers with a space between them, and back. Both types share one
 * writer and one reader for the pair and differ in what the order of the numbers means: the plain
 * range refuses a pair that doesn't rise, while the directional one takes a falling pair as its
 * direction.
 */
#include "Kelvane/Property/IntervalTypes.h"

#include "Kelvane/Property/NumberTypes.h"
#include "VyxBase/Util/String.h"

namespace Kelvane {

namespace {

std::string WriteEnds(float first, float second) {
    return TextForms::FromFloat(first) + " " + TextForms::FromFloat(second);
}

std::optional<std::pair<float, float>> ReadEnds(std::string_view text) {
    const auto pieces = TextForms::SplitAtSpaces(text);
    if (pieces.size() != 2)
        return std::nullopt;
    // Both pieces have to be numbers. Unlike TextForms::ToFloat, this doesn't turn a bad piece
    // into 0, so "20 x" gives nothing.
    const auto first = String(pieces[0]).ToDouble(), second = String(pieces[1]).ToDouble();
    return first && second ? std::optional(std::pair(static_cast<float>(*first), static_cast<float>(*second)))
                           : std::nullopt;
}

} // namespace

std::string FloatIntervalPropertyType::ToString(const value_range<float>& value) {
    return WriteEnds(value.minimum, value.maximum);
}

std::optional<value_range<float>> FloatIntervalPropertyType::FromString(std::string_view text) {
    const auto ends = ReadEnds(text);
    // Equal ends are refused as well: "5 5" gives nothing.
    return ends && ends->second > ends->first ? std::optional(value_range<float>{ends->first, ends->second})
                                              : std::nullopt;
}

std::string DirectionalFloatIntervalPropertyType::ToString(const DirectionalFloatInterval& value) {
    // The order carries the direction: lower 20 and upper 20000 become "20000 20" when descending.
    return value.direction == DirectionalFloatInterval::Direction::Ascending
               ? WriteEnds(value.lower, value.upper)
               : WriteEnds(value.upper, value.lower);
}

std::optional<DirectionalFloatInterval>
DirectionalFloatIntervalPropertyType::FromString(std::string_view text) {
    using enum DirectionalFloatInterval::Direction;
    const auto ends = ReadEnds(text);
    if (!ends)
        return std::nullopt;
    const auto [first, second] = *ends;
    // The smaller number goes into lower whichever came first. Equal numbers count as Descending.
    return second > first ? DirectionalFloatInterval{Ascending, first, second}
                          : DirectionalFloatInterval{Descending, second, first};
}

} // namespace Kelvane
