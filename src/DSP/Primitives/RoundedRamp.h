// A rise from 0 to 1 that is rounded at both ends: no fade with it clicks.
#pragma once

#include <algorithm>
#include <cstdint>

namespace DSP {

// Counts as finished before its first start.
class RoundedRamp {
public:
    // The length is in frames.
    explicit RoundedRamp(std::uint32_t rampLength) : length(std::max(rampLength, 1u)), position(length) {}

    void Start() { position = 0; }

    void Finish() { position = length; }

    // The frames that are left.
    std::uint32_t GetRest() const { return length - position; }

    // The value this many frames from now, within the rest.
    float GetValue(std::uint32_t ahead = 0) const {
        const float way = static_cast<float>(position + ahead) / static_cast<float>(length);
        return way * way * (3 - 2 * way);
    }

    void Advance(std::uint32_t frames) { position += std::min(frames, GetRest()); }

private:
    std::uint32_t length;
    std::uint32_t position;
};

} // namespace DSP
