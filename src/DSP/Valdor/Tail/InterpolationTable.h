// Short filters that read a signal at any of 8192 places between two samples.
#pragma once

#include "DSP/Valdor/Lanes.h"
#include "Platform/Base/LargePages.h"

#include <cstdint>

namespace DSP::Valdor {

// Keeps every sixteenth filter, small enough for the nearest cache, and mixes those between.
class InterpolationTable {
public:
    static constexpr unsigned phaseBits = 13;
    static constexpr unsigned phaseCount = 1 << phaseBits;
    static constexpr unsigned tapCount = 16;
    static constexpr unsigned firstTap = 7; // how far the taps begin before the position, in whole samples
    static constexpr unsigned margin = 10;  // samples that the delay has to be longer than asked for

    // Made on the first call and shared by all tails of the process.
    static const InterpolationTable& Get();

    // One tap per lane, from the given one on.
    template <int lanes>
    typename Lanes<lanes>::Vector GetTaps(std::uint32_t phase, unsigned first) const {
        const auto* const row = &rows[phase / phasesPerRow];
        const float weight = float(phase % phasesPerRow) / phasesPerRow;
        const auto before = Lanes<lanes>::Load(row[0].taps + first),
                   after = Lanes<lanes>::Load(row[1].taps + first);
        return before + weight * (after - before);
    }

private:
    static constexpr unsigned phasesPerRow = 16;
    static constexpr unsigned rowCount = phaseCount / phasesPerRow;

    struct alignas(64) Row {
        float taps[tapCount];
    };

    InterpolationTable();

    Platform::LargePageVector<Row> rows;
};

} // namespace DSP::Valdor
