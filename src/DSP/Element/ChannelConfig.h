// The host's code for a channel layout, and its number of channels.
#pragma once

#include <cstdint>

namespace DSP {

// Any code of the host can be held; only these two have a name of their own here.
enum class ChannelConfig : std::uint32_t { Mono = 0, Stereo = 1 };

// 0 for a code without a layout, at most 24.
constexpr std::uint32_t GetChannelCount(ChannelConfig config) {
    constexpr std::uint8_t first[] = {1, 2, 2, 3, 3, 4, 4, 5, 6, 7, 7, 9, 8, 8, 10};
    constexpr std::uint8_t last[] = {0, 3, 5, 6, 6, 6, 7, 8, 10, 9};
    const auto code = static_cast<std::uint32_t>(config);
    if (code < 15)
        return first[code];
    if (code <= 36)
        return code - 12;
    return code <= 46 ? last[code - 37] : 0;
}

} // namespace DSP
