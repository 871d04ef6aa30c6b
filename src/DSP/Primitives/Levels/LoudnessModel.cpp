/*
 * Turns band excitations into loudness in two stages: the constructor derives each band's
 * constants from tables by centre frequency, and the compute functions then only evaluate formulas
 * on them. Both formulas switch from a compressive law to a square root at high levels. With a
 * masker of 0 and a signal up to the switch, they agree but for rounding.
 */
#include "DSP/Primitives/Levels/LoudnessModel.h"

#include "DSP/Primitives/Levels/PiecewiseLinearTable.h"
#include "VyxBase/Util/Decibels.h"

#include <cmath>

namespace DSP {

namespace {

using Band = LoudnessModelParameters::Band;

// Above this excitation (100 dB) loudness grows with its square root.
constexpr float loud = 1e10f;
// With this scale the two laws nearly meet at the limit: for gain 1, offset 4.72 and exponent 0.2,
// the root gives about 98.1 and the compressive law about 98.6.
constexpr float loudScale = 1 / 1.04e6f;

// Gives a power, not an amplitude.
float fromDecibels(float decibels) { return static_cast<float>(Util::FromDecibels(2 * decibels)); }

// The offset keeps this above 0 even without excitation, so callers take off compress(band, 0) to
// make silence count as 0.
float compress(const Band& band, float excitation) {
    return std::pow(excitation * band.gain + band.offset, band.exponent);
}

float specificLoudness(const Band& band, float excitation) {
    if (excitation > loud)
        return std::sqrt(excitation * loudScale);
    const float compressed = compress(band, excitation) - compress(band, 0);
    if (excitation > band.threshold)
        return compressed;
    // The factor is 1 at the threshold, where the branches join, and falls below it: a third of
    // the threshold gives (2 / 4) ^ 1.5, about 0.35.
    return std::pow(2 * excitation / (excitation + band.threshold), 1.5f) * compressed;
}

float partialLoudness(const Band& band, float signal, float masker) {
    const float atThreshold = compress(band, band.threshold) - compress(band, 0);
    // The masker raises the level that the signal has to reach. It stays above 0, so a signal of 0
    // takes the first branch and never becomes a divisor.
    const float audible = band.maskingRatio * masker + band.threshold;
    const float total = signal + masker;
    // The total picks the law for every call, so that no difference below mixes the two.
    const auto grow = [&](float excitation) {
        return total > loud ? std::sqrt(excitation * loudScale) : compress(band, excitation);
    };
    // Where the signal reaches the audible level, the power and the quotient are both 1. That
    // leaves atThreshold, which is also where the formula for stronger signals begins.
    if (signal < audible)
        return std::pow(2 * signal / (signal + audible), 1.5f) * atThreshold * (grow(total) - grow(masker)) /
               (grow(masker + audible) - grow(masker));
    const float silence = total > loud ? 0 : compress(band, 0);
    // The masker's deduction fades as the signal grows: at 10 times the audible level the weight
    // is 0.1 ^ 0.3, about 0.5.
    return grow(total) - silence -
           std::pow(audible / signal, 0.3f) * (grow(masker + audible) - silence - atThreshold);
}

} // namespace

LoudnessModelParameters::LoudnessModelParameters(std::span<const float> bandCentres) {
    // Tables go on along their last segments, so the equal final values hold 3.73 dB above 1 kHz,
    // while below 50 Hz the threshold keeps rising.
    const PiecewiseLinearTable thresholdInQuiet({{50, 28.18f},
                                                 {63, 23.9f},
                                                 {80, 19.2f},
                                                 {100, 15.68f},
                                                 {125, 12.67f},
                                                 {160, 10.09f},
                                                 {200, 8.08f},
                                                 {250, 6.3f},
                                                 {315, 5.3f},
                                                 {400, 4.5f},
                                                 {500, 3.73f},
                                                 {630, 3.73f},
                                                 {750, 3.73f},
                                                 {800, 3.73f},
                                                 {1000, 3.73f}});
    const PiecewiseLinearTable offsetOfGain(
        {{-24.545309f, 8.852f},  {-23.78397f, 8.6315f},  {-22.781691f, 8.3584f}, {-19.783051f, 7.65258f},
         {-16.21055f, 6.99954f}, {-11.23866f, 6.10719f}, {-9.45902f, 5.8249f},   {-7.38338f, 5.55322f},
         {-5.89392f, 5.36425f},  {-4.97718f, 5.25064f},  {-3.62882f, 5.10314f},  {-2.50042f, 4.98203f},
         {-1.77405f, 4.90515f},  {-1.57745f, 4.88449f},  {-1.24006f, 4.84918f},  {-0.94596f, 4.81854f},
         {-0.75663f, 4.7989f},   {-0.52501f, 4.77494f},  {-0.35451f, 4.75736f},  {-0.1875f, 4.74019f},
         {-0.07845f, 4.72899f},  {-0.0247f, 4.72349f},   {0, 4.72096f}});
    const PiecewiseLinearTable exponentOfGain(
        {{-25, 0.26692f}, {-20, 0.25016f}, {-15, 0.23679f}, {-10, 0.22228f}, {-5, 0.21055f}, {0, 0.2f}});
    const PiecewiseLinearTable maskingRatio({{10, 13.3f},
                                             {50, 13.3f},
                                             {100, 5},
                                             {125, 3},
                                             {200, 0.5f},
                                             {300, -1},
                                             {400, -1.8f},
                                             {500, -2.6f},
                                             {900, -3},
                                             {20000, -3}});
    bands.reserve(bandCentres.size());
    for (const float centre : bandCentres) {
        const float threshold = thresholdInQuiet(centre); // dB
        // Must stay in decibels for the lookups below. At 100 Hz it is 3.73 - 15.68 = -11.95,
        // which gives an offset of about 6.23 and an exponent of about 0.228.
        const float gain = thresholdInQuiet(1000) - threshold;
        bands.push_back({fromDecibels(threshold), fromDecibels(gain), offsetOfGain(gain),
                         exponentOfGain(gain), fromDecibels(maskingRatio(centre))});
    }
}

void computeSpecificLoudness(const LoudnessModelParameters& model,
                             const MultichannelBufferView<const float>& excitation,
                             const MultichannelBufferView<float>& loudness) {
    // Each value is read before its place is written and not needed again, which lets the output
    // be the input.
    for (std::uint32_t c = 0; c < excitation.GetChannelCount(); ++c)
        for (std::size_t b = 0; b < model.bands.size(); ++b)
            loudness[c][b] = 2 * 0.046871f * specificLoudness(model.bands[b], excitation[c][b]);
}

void computePartialLoudness(const LoudnessModelParameters& model,
                            const MultichannelBufferView<const float>& signal,
                            const MultichannelBufferView<const float>& masker,
                            const MultichannelBufferView<float>& loudness) {
    for (std::uint32_t c = 0; c < signal.GetChannelCount(); ++c)
        for (std::size_t b = 0; b < model.bands.size(); ++b)
            loudness[c][b] = 0.093742f * partialLoudness(model.bands[b], signal[c][b], masker[c][b]);
}

} // namespace DSP
