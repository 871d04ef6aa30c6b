// The lengths and wiring from which a tail is built.
#pragma once

#include <array>
#include <cstdint>

namespace DSP::Valdor {

inline constexpr unsigned stageCount = 10;
inline constexpr unsigned outputTapCount = 12;

// All lengths are those of size 1, in reference samples.
struct SectionSettings {
    float multitapLength;
    std::int64_t outputLength;
    std::int64_t innerLength;
    std::int64_t allpassEnd;                        // the outer delay is what the inner one leaves of it
    std::array<float, outputTapCount> tapPositions; // fractions of the length; negative: reference samples
};

extern const std::array<SectionSettings, stageCount> sectionSettings;

// Bit t is set when tap t of an even section goes to the right output. Odd sections have it the other way
// round.
inline constexpr unsigned evenRightTaps = 1 << 1 | 1 << 3 | 1 << 6 | 1 << 8;

struct JunctionSettings {
    unsigned dampingRow;
    float polarity;
};

extern const std::array<JunctionSettings, stageCount> junctionSettings;

// The taps of the spread envelopes that enter the ring in a stage, after its junction; -1 for none.
struct Injection {
    int left;
    int right;
};

extern const std::array<Injection, stageCount> injections;

} // namespace DSP::Valdor
