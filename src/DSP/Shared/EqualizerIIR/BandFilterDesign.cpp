/*
 * Designs the filter sections of one band in two steps. DesignBand bends frequency, gain and Q by
 * the two global percentages, then DesignBandSections picks a design for the shape. Some shapes
 * get their sections straight from a design function, others start as an analog prototype that the
 * IIRDesign converts. The section count comes from the shape table, so a case must not write more
 * sections than its entry there allows.
 */
#include "DSP/Shared/EqualizerIIR/BandFilterDesign.h"

#include "DSP/Primitives/FilterDesign/BandPrototypes.h"
#include "DSP/Primitives/FilterDesign/BandShelf.h"
#include "DSP/Primitives/FilterDesign/BaxandallShelf.h"
#include "DSP/Primitives/FilterDesign/Butterworth.h"
#include "DSP/Primitives/FilterDesign/EllipticDesign.h"
#include "DSP/Primitives/FilterDesign/VintageShelf.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace DSP::Shared::EqualizerIIR {

namespace {

// Replaces minus infinity near zero: two zero ends in moveFrom then differ by 0 instead of giving
// NaN, and exp turns -1e35 back into 0.
float guardedLog(float x) { return std::fabs(x) < 1e-36f ? -1e35f : std::log(x); }

// Moves on a logarithmic scale: amount 0 gives the end, 1 the value.
float moveFrom(float end, float value, float amount) {
    // Half way from 20000 to 200 is 2000, the geometric mean, since the steps are even in
    // logarithms.
    const float start = guardedLog(end);
    return std::exp(start + amount * (guardedLog(value) - start));
}

} // namespace

SectionCoefficients DesignBand(const BandDesignKey& key, IIRDesign& design, const BandRanges& ranges) {
    float frequency = key.frequency, gain = key.gain, quality = key.quality;
    // At 100 percent the value passes through unclamped. Otherwise 10 dB at 200 percent becomes 20
    // and ends at the maximum, 15 by default. A cut filter moves only below 100 percent; at 0, a
    // high-pass sits at the lowest frequency.
    if (key.boostFlattenGain != 100) {
        const float amount = key.boostFlattenGain * 0.01f;
        const auto family = GetInfo(key.shape).family;
        if (family == BandFamily::Gain)
            gain = ranges.gain.Clamp(amount * gain);
        else if (amount < 1)
            frequency =
                moveFrom(family == BandFamily::LowPass ? ranges.frequency.maximum : ranges.frequency.minimum,
                         frequency, amount);
    }
    if (key.narrowWidenQ != 100) {
        const float amount = key.narrowWidenQ * 0.01f;
        // The point that Q moves to at 0 percent lies beyond the range: 12 * e^1.5 is about 53.8.
        // Q 1 at 50 percent gives sqrt(53.8), about 7.3; Q 4 at 200 percent gives 16 / 53.8, about
        // 0.3. The clamp brings results such as 53.8 back into the range.
        const float narrowest = guardedLog(ranges.quality.maximum) + 1.5f;
        quality = ranges.quality.Clamp(std::exp(amount * (guardedLog(quality) - narrowest) + narrowest));
    }
    return DesignBandSections(key.shape, design, frequency, gain, quality, ranges.gain, ranges.quality);
}

namespace {

constexpr double twoPi = 2 * std::numbers::pi;

// Each order adds 6 dB per octave: a slope of 20 picks 24, hence order 4.
std::uint32_t butterworthOrder(float slope) { return flatSlopes[FindFlatSlope(slope)] / 6; }

void designFlatHighPass(IIRDesign& design, std::uint32_t order, std::span<FilterSection> sections,
                        double frequency) {
    ButterworthHighpassPrototype(order, sections, frequency);
    // One section holds two orders, so order 1 converts one section and order 8 all four.
    for (auto& section : sections.first((order + 1) / 2))
        design.ConvertAnalogSection(section, section, static_cast<float>(frequency / 3));
}

void designBrickwall(bool highPass, double sampleRate, std::span<FilterSection> sections, double frequency) {
    // Beyond half the sample rate the transform would turn stable poles into growing ones.
    designEllipticSections({.highPass = highPass,
                            .order = 12,
                            .sampleRate = sampleRate,
                            .passFrequency = std::min(frequency, 0.499 * sampleRate)},
                           sections);
}

// Multiplying by s squared after the substitution clears the fractions, which swaps the outer
// coefficients in each half of the section.
FilterSection vintageHighShelfPrototype(double frequency, double gain, double shape) {
    if (std::fabs(gain) < 0.01)
        return unitySection;
    const auto low = DesignAnalogShelf(frequency, gain, shape);
    const double w2 = std::pow(twoPi * frequency, 2); // mirrors by s -> w2 / s
    return {low[2] * w2 * w2, low[1] * w2, low[0], low[5] * w2 * w2, low[4] * w2, low[3]};
}

// First order. The values are those of the tone circuit's components.
FilterSection baxandallTreblePrototype(double frequency, double gain) {
    // Without this, d would be 0 and x would divide by it.
    if (gain == 0)
        return {1, 1, 0, 1, 1, 0};
    const double a = Util::FromDecibels(gain), d = a - 1;
    const double b = d * 500000 * 570000 - (1 + a) * 100000 * 1.04e6;
    // The root of the quadratic that stays between 0 and 1: near 0.5 for gains around 0 dB,
    // towards 1 for strong boosts and towards 0 for deep cuts.
    const double x =
        (b + std::sqrt(b * b + 4 * d * a * 500000 * 100000 * 570000 * 1.04e6)) / (2 * d * 500000 * 570000);
    const double k = 74807.69230769231 / (twoPi * frequency);
    const double shared = 1.425e7 * (x - 1) * x;
    return {-3.89e11, k * (-5.2e6 * x + shared), 0, -3.89e11, k * (5.2e6 * (x - 1) + shared), 0};
}

} // namespace

SectionCoefficients DesignBandSections(BandShape shape, IIRDesign& design, double frequency, double gain,
                                       double quality, value_range<float> gainRange,
                                       value_range<float> qualityRange) {
    const auto& info = GetInfo(shape);
    SectionCoefficients result(info.sectionCount);
    const auto sections = result.GetSections();
    const auto narrowQuality = static_cast<float>(quality);
    // Q 6.1, the middle of 0.2 to 12, becomes 0.5 in a range of 0 to 1, and 27 in the slope range,
    // which then picks 24 dB.
    const float meaningOfQ = Rescale(narrowQuality, qualityRange, info.meaningOfQ);
    const auto convert = [&](const FilterSection& analog, double referenceRate) {
        design.ConvertAnalogSection(sections[0], analog, referenceRate);
    };

    switch (shape) {
    case BandShape::Bell: sections[0] = designBellSection(design, frequency, gain, quality); break;
    case BandShape::LowShelf:
        sections[0] = designLowShelfSection(design, frequency, gain, std::clamp(narrowQuality, 0.1f, 1.0f));
        break;
    case BandShape::HighShelf:
        sections[0] = designHighShelfSection(design, frequency, gain, std::clamp(narrowQuality, 0.1f, 1.0f));
        break;
    case BandShape::LowPass: sections[0] = designLowPassSection(design, frequency, quality); break;
    case BandShape::HighPass: sections[0] = designHighPassSection(design, frequency, quality); break;
    // A second-order low-pass has gain Q at its cutoff, so two in series with sqrt(Q) reach Q
    // again.
    case BandShape::LowPass24dB:
        sections[0] = sections[1] = designLowPassSection(design, frequency, std::sqrt(quality));
        break;
    case BandShape::HighPass24dB:
        sections[0] = sections[1] = designHighPassSection(design, frequency, std::sqrt(quality));
        break;
    case BandShape::FlatLowPass:
        DesignFlatLowPass(design, butterworthOrder(meaningOfQ), sections, frequency);
        break;
    case BandShape::FlatHighPass:
        designFlatHighPass(design, butterworthOrder(meaningOfQ), sections, frequency);
        break;
    case BandShape::BrickwallLowPass:
        designBrickwall(false, design.GetSampleRate(), sections, frequency);
        break;
    case BandShape::BrickwallHighPass:
        designBrickwall(true, design.GetSampleRate(), sections, frequency);
        break;
    case BandShape::VintageLowShelf:
        convert(DesignAnalogShelf(frequency, gain, meaningOfQ), 24 * frequency);
        break;
    case BandShape::VintageHighShelf:
        convert(vintageHighShelfPrototype(frequency, gain, meaningOfQ), frequency);
        break;
    case BandShape::VintageBell:
        // Cuts get narrower with depth: -9 dB triples Q, while boosts and cuts under 1 dB leave
        // it.
        sections[0] = designBellSection(design, frequency, gain,
                                        quality * std::max(1.0, std::sqrt(std::max(0.0, -gain))));
        break;
    case BandShape::BaxandallBass:
        convert(BaxandallBassSection(frequency, gain, gainRange.minimum, gainRange.maximum), 48 * frequency);
        break;
    case BandShape::BaxandallTreble: convert(baxandallTreblePrototype(frequency, gain), 2 * frequency); break;
    case BandShape::ResonantLowShelf:
        sections[0] = designResonantLowShelfSection(design, frequency, gain, meaningOfQ);
        break;
    case BandShape::ResonantHighShelf:
        sections[0] = designResonantHighShelfSection(design, frequency, gain, meaningOfQ);
        break;
    case BandShape::ProportionalBell:
        // About 12 dB of boost or cut doubles Q.
        sections[0] =
            designBellSection(design, frequency, gain, quality * std::pow(10, std::fabs(gain) / 40));
        break;
    case BandShape::BandShelf: {
        // Turns Q into a bandwidth in octaves: 1.414 gives 1, and 1 gives about 1.39.
        const double halfWidth = 1 / (2 * quality);
        const double octaves = 2 * std::log2(halfWidth + std::sqrt(halfWidth * halfWidth + 1));
        const auto analog = designBandShelfPrototype(frequency, gain, std::numbers::sqrt2 / 2, octaves);
        for (std::size_t i = 0; i < 2; ++i)
            design.ConvertAnalogSection(sections[i], analog[i], 4 * frequency);
        break;
    }
    }
    return result;
}

} // namespace DSP::Shared::EqualizerIIR
