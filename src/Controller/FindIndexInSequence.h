// Tells whether a number is one of an enumeration that counts from zero.
#pragma once

#include <optional>

namespace Controller {

// The position of the value among 0 to Count - 1, from the start on.
template <unsigned Count>
constexpr std::optional<unsigned> FindIndexInSequence(unsigned value, unsigned start = 0) {
    return value >= start && value < Count ? std::optional(value) : std::nullopt;
}

} // namespace Controller
