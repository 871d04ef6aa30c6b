// A band-limited interpolation filter, split into one short filter for each position between two samples.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace DSP {

struct PolyphaseInterpolatorSettings {
    std::uint32_t phases = 1;          // positions per sample, at least 1
    std::optional<std::uint32_t> taps; // of the whole filter; 16 * phases + 1 when absent
    float cutoff = 1;                  // in units of the input's Nyquist frequency
    float beta = 0;                    // of the Kaiser window
};

struct PolyphaseInterpolator {
    struct Phase {
        std::int32_t offset = 0; // samples from the first tap to the position's own sample
        std::vector<float> taps; // of sum about 1
    };

    std::uint32_t phases = 0;
    std::vector<Phase> table; // phases + 1 entries, the last for a whole sample
    std::uint32_t baseOffset = 0;
    std::uint32_t length = 0; // samples that a read needs, from its position's own sample on
};

PolyphaseInterpolator designPolyphaseInterpolator(const PolyphaseInterpolatorSettings& settings);

} // namespace DSP
