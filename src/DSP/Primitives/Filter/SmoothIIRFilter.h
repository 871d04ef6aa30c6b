// A cascade of second-order sections that changes its coefficients without a click.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// All channels have the same coefficients. Nothing is changed until the first have been set. [audio thread]
class SmoothIIRFilter {
public:
    SmoothIIRFilter(std::uint32_t channelCount, std::uint32_t maxSections, float sampleRate);

    // A new cascade runs unheard for 20 ms, until it has settled, and is then faded in over 20 ms. One that
    // comes meanwhile waits, and only the latest. Another number of sections takes over at once.
    void SetCoefficients(std::span<const FilterSection> sections);

    void Process(std::uint32_t frames, double* const* channels);

    // Whether processing would change nothing at all.
    bool IsTransparent() const;

    // Forgets the past; the latest coefficients hold from the next sample on.
    void Reset();

private:
    struct State {
        double w1 = 0, w2 = 0;
    };

    struct Lane {
        std::vector<FilterSection> sections;
        std::vector<State> states; // of all channels, section by section
    };

    template <std::size_t channelCount>
    void ProcessLane(Lane& lane, std::uint32_t firstChannel, std::uint32_t frames,
                     double* const* samples) const;
    template <std::size_t channelCount>
    void ProcessChannels(std::uint32_t firstChannel, std::uint32_t frames, double* const* samples);
    void StartFade();

    const std::uint32_t channels;
    const double fadeHalf; // frames
    const std::uint32_t fadeLength;
    std::uint32_t fadeFrame;
    std::vector<FilterSection> pending; // empty when nothing waits
    Lane current, previous;
};

} // namespace DSP
