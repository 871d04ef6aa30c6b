// Tells whether a number is one of an enumeration that counts from zero.
#pragma once

#include <optional>

namespace Controller {

// The value itself if it lies between start and Count - 1.
template <unsigned Count>
constexpr std::optional<unsigned> FindIndexInSequence(unsigned value, unsigned start = 0) {
    return value >= start && value < Count ? std::optional(value) : std::nullopt;
}

} // namespace Controller
