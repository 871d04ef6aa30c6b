// An identity of 16 bytes, kept in the order in which they are written out.
#pragma once

#include "VyxBase/Util/String.h"

#include <array>
#include <compare>
#include <cstdint>
#include <span>

namespace Util {

// All bytes zero stands for no identity.
struct VyxUUID {
    std::array<std::uint8_t, 16> bytes{};

    static VyxUUID MakeRandom();
    // A random one unless there are exactly 16 bytes.
    static VyxUUID FromBytes(std::span<const std::uint8_t> bytes);
    // All zero unless the text has 36 characters with digits in the right places.
    static VyxUUID FromText(const String& text);
    // Upper-case digits in groups of 8-4-4-4-12.
    String ToString() const;

    bool IsNull() const { return *this == VyxUUID(); }

    friend auto operator<=>(const VyxUUID&, const VyxUUID&) = default;
};

} // namespace Util
