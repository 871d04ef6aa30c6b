// The steepest low-pass and high-pass filters: elliptic cascades of even order.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

#include <cstdint>
#include <span>

namespace DSP {

struct EllipticDesign {
    bool highPass = false;
    std::uint32_t order = 12; // even
    double sampleRate = 0;
    double passFrequency = 0;     // Hz, below half the sample rate
    double passRippleDb = -0.025; // negative, but the pass band rises by as much above 0 dB
    double stopFrequency = 0;     // Hz; moved out to what the order allows. A high-pass mirrors it.
    double stopAttenuationDb = -90;
};

// The steepest ratio of pass-band edge to stop-band edge that an order reaches.
double ellipticSelectivity(std::uint32_t order, double passRippleDb, double stopAttenuationDb);

// Writes order / 2 digital sections; nothing when there is room for more or fewer.
void designEllipticSections(const EllipticDesign& design, std::span<FilterSection> sections);

// The bilinear transform that keeps one frequency in its place.
FilterSection bilinearSection(const FilterSection& analog, double prewarpFrequency, double sampleRate);

} // namespace DSP
