// Turns the highest masking into a curve of cuts.
#include "DSP/Meter/UnmaskBandEstimator.h"

#include "DSP/Meter/MaskingThresholds.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace DSP {

namespace {

// At 48 kHz, with hops of 512 samples, this is about 4.6 seconds.
constexpr std::uint32_t measuredFrames = 430;

float GridFrequency(std::size_t point) {
    return float(point) * EqCurveFitter::gridSampleRate / EqCurveFitter::gridFftSize;
}

} // namespace

// The core comes first, because its band count sizes the lists. The bands get their full length
// here so that later assignments up to it need no memory.
UnmaskBandEstimator::UnmaskBandEstimator(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize,
                                         std::uint32_t maxBands)
    : core(sampleRate, fftSize, hopSize),
      highestMasking(core.GetBandCount()),
      excess(core.GetBandCount()),
      rises(core.GetBandCount()),
      fitter(maxBands) {
    for (const auto& band : core.MakeBarkBands())
        centres.push_back(band.centreHz);
    bands.Assign(maxBands, 0);
}

float UnmaskBandEstimator::GetProgress() const { return std::min(float(frameCount) / measuredFrames, 1.0f); }

// The excess, its factors and the target are written anew by the next decision, so they keep their
// old values here. The threshold scale is a setting and stays as well.
void UnmaskBandEstimator::Reset() {
    core.Reset();
    std::fill(highestMasking.begin(), highestMasking.end(), 0.0f);
    frameCount = 0;
    stage = Stage::Judging;
}

// Needs both spectra of the frame to have been heard. Keeps a running maximum per band, so one
// strongly masked frame counts however quiet the rest are.
void UnmaskBandEstimator::Compare() {
    core.Compare();
    const auto masking = core.GetMasking();
    std::transform(masking.begin(), masking.end(), highestMasking.begin(), highestMasking.begin(),
                   [](float now, float before) { return std::max(before, now); });
    ++frameCount;
}

bool UnmaskBandEstimator::HasHeardEnough() const { return frameCount >= measuredFrames; }

// Each call does the work of one stage and returns NotReady unless the decision is made. A result
// doesn't move the stage on, which is why a reset has to follow.
UnmaskBandEstimator::Result UnmaskBandEstimator::Decide() {
    switch (stage) {
    case Stage::Judging:
        if (const auto result = Judge(); result != Result::NotReady)
            return result;
        BuildTarget();
        stage = Stage::Moderating;
        break;
    case Stage::Moderating:
        Moderate();
        stage = Stage::Placing;
        break;
    case Stage::Placing:
        if (!fitter.Begin(target, bands))
            return Result::NoBands;
        stage = Stage::Fitting;
        break;
    case Stage::Fitting:
        // Fitting may take many calls; the stage stays the same until the fitter is done.
        if (!fitter.Continue(bands))
            break;
        // A gain of -10 dB becomes -9.25, and one of +2 becomes 0.
        for (float& gain : bands.gains)
            gain = std::min(0.925f * gain, 0.0f); // the fit may balance a deep cut with a rise
        return Result::Bands;
    }
    return Result::NotReady;
}

// Returns NotReady as long as cuts may help.
UnmaskBandEstimator::Result UnmaskBandEstimator::Judge() {
    const auto& thresholds = Meter::maskingThresholds;
    // With the scale at 0.85, a threshold of 20 counts as 17, so masking of 25 leaves an excess of
    // 8. Thresholds below 0 count as 0. Bands beyond the end of the table keep the excess of 0
    // they were made with.
    for (std::size_t b = 0; b < std::min(excess.size(), thresholds.size()); ++b)
        excess[b] = std::max(0.0f, highestMasking[b] - std::max(0.0f, thresholds[b] * thresholdScale));

    // No band exceeds its threshold by a whole phon, so there is nothing worth cutting.
    if (*std::max_element(excess.begin(), excess.end()) < 1)
        return Result::NoBands;
    // The same as a mean excess above 30 phon.
    if (std::accumulate(excess.begin(), excess.end(), 0.0f) > 30 * float(excess.size()))
        return Result::MaskingTooStrong;
    return Result::NotReady;
}

// Cuts by the excess, less and less up to 8 kHz.
void UnmaskBandEstimator::BuildTarget() {
    std::transform(excess.begin(), excess.end(), rises.begin(),
                   [](float phon) { return Util::FromDecibels(phon); });
    std::size_t band = 0;
    for (std::size_t k = 0; k < target.size(); ++k) {
        const float frequency = GridFrequency(k);
        target[k] = 1;
        // Outside the range of the centres there is nothing to interpolate between, so the curve
        // stays flat there.
        if (frequency < centres.front() || frequency > std::min(centres.back(), 8000.0f))
            continue;
        // Frequencies rise with k, so the search goes on from the last band instead of starting
        // over. It stops at the last but one, because the next centre is read below.
        while (band + 2 < centres.size() && centres[band + 1] <= frequency)
            ++band;
        const float weight = (frequency - centres[band]) / (centres[band + 1] - centres[band]);
        const double rise = std::lerp(rises[band], rises[band + 1], weight);
        // The inverse of the rise, drawn towards 1 as the frequency nears 8 kHz. A rise of 4 at 2
        // kHz gives 1 - 0.75 * 0.75, about 0.44 instead of 0.25.
        target[k] = static_cast<float>(1 + (1 / rise - 1) * (1 - frequency / 8000));
    }
}

// The deeper the curve is on average, the less of it is taken. Most of it is flat, and needs no work.
void UnmaskBandEstimator::Moderate() {
    // Flat points would add 0 dB, so they are skipped in the sum but still count in the mean.
    double sum = 0;
    for (const float gain : target)
        if (gain != 1)
            sum += Util::ToDecibels(gain);
    const auto mean = static_cast<float>(sum / double(target.size()));
    if (mean >= -0.3f)
        return;
    // A power of the gain scales its decibels. A mean of -2.3 dB gives 0.5, which halves every
    // cut; from -3.9 dB down the scale stays at 0.1. It starts from 1 at -0.3 dB, so there is no
    // jump at that limit.
    const float scale = std::max(0.1f, 1 - 0.25f * (-0.3f - mean));
    for (float& gain : target)
        if (gain != 1)
            gain = std::pow(gain, scale);
}

} // namespace DSP
