// Short filters that read a signal at any of 8192 places between two samples.
#pragma once

#include <cstdint>
#include <vector>

namespace DSP::Valdor {

class InterpolationTable {
public:
    static constexpr unsigned phaseBits = 13;
    static constexpr unsigned phaseCount = 1 << phaseBits;
    static constexpr unsigned tapCount = 16;
    static constexpr unsigned firstTap = 7; // samples before the one that the position falls behind
    static constexpr unsigned margin = 10;  // samples that the delay has to be longer than asked for

    // 512 KB, made on the first call and shared by all tails of the process.
    static const InterpolationTable& Get();

    // Aligned to a cache line.
    const float* GetTaps(std::uint32_t phase) const { return rows[phase].taps; }

private:
    InterpolationTable();

    struct alignas(64) Row {
        float taps[tapCount];
    };

    std::vector<Row> rows;
};

} // namespace DSP::Valdor
