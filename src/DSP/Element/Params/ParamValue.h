// A parameter's value of any kind, and where a change of it came from.
#pragma once

#include "DSP/Element/ElementThreadID.h"

#include <concepts>
#include <cstdint>
#include <variant>

namespace DSP {

// An enumerated parameter's value is the number of its choice.
using ParamValueVariant = std::variant<float, bool, unsigned>;

template <typename T>
concept ParamValue = std::same_as<T, float> || std::same_as<T, bool> || std::same_as<T, unsigned>;

enum class ParamOrigin : std::uint32_t { Ordinary = 0, Host = 1 };

// Travels with every change; what the host wrote itself is not reported back to it.
struct ParamValueSource {
    ParamOrigin origin = ParamOrigin::Ordinary;
    ElementThreadID side = ElementThreadID::Audio; // on which the change started

    friend constexpr bool operator==(ParamValueSource, ParamValueSource) = default;
};

} // namespace DSP
