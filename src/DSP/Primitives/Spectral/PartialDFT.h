// Some bins of the Fourier transform of a frame that is silent except for one stretch.
#pragma once

#include "Platform/Base/LargePages.h"

#include <array>
#include <cstdint>

namespace DSP {

// Sums up directly, at a cost of samples times bins: with few of either, that is a fraction of a whole FFT.
// Only the constructor allocates. [one thread at a time]
class PartialDFT {
public:
    struct Range {
        std::uint32_t first = 0;
        std::uint32_t count = 0;
    };

    PartialDFT(std::uint32_t frameLength, Range stretch, Range wantedBins);

    // Takes the samples of the stretch, and writes real and imaginary part of each wanted bin, unscaled.
    void Forward(const float* samples, float* values);

private:
    static constexpr std::uint32_t lanes = 4;
    static constexpr std::uint32_t halfSegment = 16;

    using Vector = float __attribute__((vector_size(lanes * sizeof(float))));

    // One complex value for each of some neighbouring bins.
    struct Phasors {
        static constexpr std::uint32_t vectors = 3;
        static constexpr std::uint32_t count = vectors * lanes;

        Phasors operator*(const Phasors& other) const;

        std::array<Vector, vectors> re;
        std::array<Vector, vectors> im;
    };

    // How far these bins turn over certain distances.
    struct Group {
        Phasors halfSample;
        Phasors sample;
        Phasors segment;
        Phasors origin; // from the start of the frame to the middle of the first segment
    };

    // Two samples that lie equally far from the middle of their segment share one cosine and one sine.
    struct Pair {
        float sum = 0;
        float difference = 0;
    };

    using Segment = std::array<Pair, halfSegment>; // from the middle outwards

    void Fold(const float* samples);
    Phasors SumUp(const Group& group) const;

    std::uint32_t sampleCount;
    std::uint32_t binCount;
    Platform::LargePageVector<Group> groups;
    Platform::LargePageVector<Segment> segments;
};

} // namespace DSP
