// Short segments are transformed around their middles, then joined by Horner's rule.
#include "DSP/Primitives/Spectral/PartialDFT.h"

#include <algorithm>
#include <complex>
#include <numbers>

namespace DSP {

// Computes chosen bins of a Fourier transform by summing up the samples directly. The constructor
// prepares, for groups of neighbouring bins, how far each bin turns over half a sample, a sample,
// a segment and the way to the middle of the first segment. Forward first has Fold turn the
// samples into sums and differences, kept in segments, which SumUp then reads for one group after
// the other. As segments is shared, calls on one object must not overlap.
PartialDFT::PartialDFT(std::uint32_t frameLength, Range stretch, Range wantedBins)
    : sampleCount(stretch.count),
      binCount(wantedBins.count),
      groups((binCount + Phasors::count - 1) / Phasors::count),
      segments((sampleCount + 2 * halfSegment - 1) / (2 * halfSegment)) {
    const auto fill = [&](Phasors Group::* phasors, double distance) {
        const double angle = -2 * std::numbers::pi * distance / frameLength;
        const auto step = std::polar(1.0, angle);
        // Runs on in double through all groups; only the stored copies are rounded to float.
        auto phasor = std::polar(1.0, angle * wantedBins.first);
        for (auto& group : groups)
            for (std::uint32_t k = 0; k < Phasors::count; ++k, phasor *= step) {
                (group.*phasors).re[k / lanes][k % lanes] = static_cast<float>(phasor.real());
                (group.*phasors).im[k / lanes][k % lanes] = static_cast<float>(phasor.imag());
            }
    };
    fill(&Group::halfSample, 0.5);
    fill(&Group::sample, 1);
    fill(&Group::segment, 2 * halfSegment);
    fill(&Group::origin, stretch.first + halfSegment - 0.5);
}

inline PartialDFT::Phasors PartialDFT::Phasors::operator*(const Phasors& other) const {
    Phasors product;
    for (std::uint32_t v = 0; v < vectors; ++v) {
        product.re[v] = re[v] * other.re[v] - im[v] * other.im[v];
        product.im[v] = re[v] * other.im[v] + im[v] * other.re[v];
    }
    return product;
}

void PartialDFT::Forward(const float* samples, float* values) {
    Fold(samples);
    for (std::uint32_t first = 0; first < binCount; first += Phasors::count) {
        const auto sums = SumUp(groups[first / Phasors::count]);
        // The last group may hold more bins than wanted: 20 bins need two groups of 12, and the
        // last 4 are dropped.
        for (std::uint32_t k = 0; k < std::min(Phasors::count, binCount - first); ++k) {
            *values++ = sums.re[k / lanes][k % lanes];
            *values++ = sums.im[k / lanes][k % lanes];
        }
    }
}

void PartialDFT::Fold(const float* samples) {
    // Fills up the last segment with silence: 100 samples make 4 segments of 32, with 28 zeros.
    const auto at = [&](std::uint32_t n) { return n < sampleCount ? samples[n] : 0; };
    std::uint32_t middle = halfSegment;
    for (auto& segment : segments) {
        for (std::uint32_t i = 0; i < halfSegment; ++i) {
            const float later = at(middle + i), earlier = at(middle - 1 - i);
            segment[i] = {later + earlier, later - earlier};
        }
        middle += 2 * halfSegment;
    }
}

inline PartialDFT::Phasors PartialDFT::SumUp(const Group& group) const {
    // Computing these each time is cheaper than fetching them for all bins from memory.
    std::array<Phasors, halfSegment> turns;
    // The middle lies between two samples, so the distances are 0.5, 1.5 and so on up to 15.5.
    turns[0] = group.halfSample;
    for (std::uint32_t i = 1; i < halfSegment; ++i)
        turns[i] = turns[i - 1] * group.sample;

    Phasors total{};
    for (auto segment = segments.rbegin(); segment != segments.rend(); ++segment) {
        // Going from the last segment to the first turns each of them once for every segment
        // before it.
        total = total * group.segment;
        for (std::uint32_t i = 0; i < halfSegment; ++i)
            for (std::uint32_t v = 0; v < Phasors::vectors; ++v) {
                total.re[v] += (*segment)[i].sum * turns[i].re[v];
                total.im[v] += (*segment)[i].difference * turns[i].im[v];
            }
    }
    return total * group.origin;
}

} // namespace DSP
