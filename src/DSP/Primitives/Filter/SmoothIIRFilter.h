// A cascade of filter sections that changes its coefficients without a click.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// All channels have the same coefficients. Without any, the samples stay as they are. For sections of order 1
// to 4. [audio thread]
template <std::size_t order>
class SmoothIIRFilterOf {
public:
    using Section = FilterSectionOf<order>;

    SmoothIIRFilterOf(std::uint32_t channelCount, std::uint32_t maxSections, float sampleRate);

    // Before anything has been processed, and after a reset, coefficients hold at once. Later a new cascade
    // runs unheard for 20 ms, until it has settled, and is then faded in over 20 ms. One that comes meanwhile
    // waits; only the latest counts.
    void SetCoefficients(std::span<const Section> sections);

    void Process(std::uint32_t frames, double* const* samples);

    // Whether processing would change nothing at all.
    bool IsTransparent() const;

    void Reset();

    bool enabled = true; // else the samples stay as they are

private:
    using State = std::array<double, order>; // the latest first

    struct Lane {
        std::vector<Section> sections;
        std::vector<State> states; // of all channels, section by section
    };

    void StartPending();
    template <std::size_t channelCount>
    void ProcessChannels(std::uint32_t firstChannel, std::uint32_t frames, double* const* samples);
    template <std::size_t channelCount>
    void ProcessLane(Lane& lane, std::uint32_t firstChannel, std::uint32_t frames,
                     double* const* samples) const;

    const std::uint32_t channels;
    const double fadeHalf; // frames
    const std::uint32_t fadeLength;
    std::uint32_t fadeFrame; // at the length: no fade runs
    std::vector<Section> pending;
    bool isPending = false;
    bool fresh = true; // nothing has been heard yet
    Lane current, previous;
};

using SmoothIIRFilter = SmoothIIRFilterOf<2>;

} // namespace DSP
