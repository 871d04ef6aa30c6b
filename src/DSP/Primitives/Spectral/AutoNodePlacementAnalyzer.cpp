/*
 * Adds up the power spectrum of the input hop by hop and derives from the sum a running
 * distribution for percentiles and a smoothed spectrum for the peak search. Analyze collects a hop
 * and works it off in small steps as further frames arrive: one transform per channel, the
 * accumulation with smoothing, and the peak search. Finish runs the remaining steps at once. The
 * steps share one spectrum buffer, so their order is fixed.
 */
#include "DSP/Primitives/Spectral/AutoNodePlacementAnalyzer.h"

#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <utility>

namespace DSP {

namespace {

constexpr float windowSeconds = 0.07f;
constexpr float smoothingWidth = 0.15f; // in bandwidths of the ear
constexpr double silence = 1e-8;        // summed power times the number of blocks, per bin and channel
constexpr std::uint32_t stepsAHop = 32;

std::uint32_t chooseFftSize(float sampleRate) {
    // 0.07 s at 48000 Hz are 3360 samples, which become an FFT of 4096 and a hop of 2048.
    return std::bit_ceil(std::max(8u, static_cast<std::uint32_t>(std::ceil(windowSeconds * sampleRate))));
}

} // namespace

// The arrays take their size from smoothing, which works because smoothing is declared before them
// in the class.
AutoNodePlacementAnalyzer::AutoNodePlacementAnalyzer(float sampleRate, std::uint32_t channels)
    : blocks(channels, 0, chooseFftSize(sampleRate) / 2, {}),
      smoothing(MakeErbSmoothingTable(chooseFftSize(sampleRate), sampleRate, smoothingWidth)),
      peakAnalysis(smoothing.binCount),
      power(smoothing.binCount),
      spectrum(smoothing.binCount),
      distribution(smoothing.binCount) {
    filterbank.Initialize({.channels = channels,
                           .sampleRate = sampleRate,
                           .fftSize = smoothing.size,
                           .hopSize = smoothing.size / 2});
    lastBlock.Resize(channels, blocks.GetBlockSize());
    channelSpectrum.resize(filterbank.GetSpectrumSize());
}

void AutoNodePlacementAnalyzer::Reset() {
    blocks.Reset();
    filterbank.Reset();
    std::fill(power.begin(), power.end(), 0.0f);
    blockCount = 0;
    nextStep = Step::None;
}

void AutoNodePlacementAnalyzer::Analyze(const MultichannelBufferView<const float>& input) {
    blocks.Process(input, {}, [this](const FixedBlockAdapter::Block& block) {
        // The hop before must be done, since its block and spectrum are about to be overwritten.
        Finish();
        lastBlock.GetView().CopyFrom(block.input);
        std::fill(spectrum.begin(), spectrum.end(), 0.0f);
        nextStep = Step::Transform;
        nextChannel = unusedFrames = 0;
    });
    // With a hop of 2048, a step falls due every 64 frames; stereo takes four steps, so the
    // results are ready after 256 frames. A hop below 32 frames makes this 0, and the steps run at
    // once.
    const auto stepFrames = blocks.GetBlockSize() / stepsAHop;
    for (unusedFrames += input.GetFrames(); nextStep != Step::None && unusedFrames >= stepFrames;
         unusedFrames -= stepFrames)
        TakeStep();
}

void AutoNodePlacementAnalyzer::Finish() {
    while (nextStep != Step::None)
        TakeStep();
}

void AutoNodePlacementAnalyzer::TakeStep() {
    // Clearing the step first ends the work on the hop unless a case sets another one, as after a
    // spectrum that is not finite.
    switch (std::exchange(nextStep, Step::None)) {
    case Step::Transform:
        if (nextChannel < lastBlock.GetChannelCount())
            AddChannel(nextChannel++);
        nextStep = nextChannel < lastBlock.GetChannelCount() ? Step::Transform : Step::Accumulate;
        break;
    case Step::Accumulate:
        // A broken block would stay in the sum for good.
        if (std::isfinite(VectorMath::Sum(spectrum.data(), spectrum.size()))) {
            Accumulate();
            // Comes after Accumulate, which fills spectrum anew from the unsmoothed sum.
            SmoothSpectrum();
            nextStep = Step::FindPeaks;
        }
        break;
    case Step::FindPeaks: peaks = peakAnalysis.Analyze(spectrum.data()); break;
    case Step::None: break;
    }
}

void AutoNodePlacementAnalyzer::AddChannel(std::uint32_t channel) {
    float* const values = channelSpectrum.data();
    filterbank.AnalyzeChannel(channel, lastBlock.GetChannel(channel), lastBlock.GetFrames(), values);
    for (std::size_t k = 0; k < spectrum.size(); ++k)
        spectrum[k] += values[2 * k] * values[2 * k] + values[2 * k + 1] * values[2 * k + 1];
}

void AutoNodePlacementAnalyzer::Accumulate() {
    ++blockCount;
    VectorMath::Add(power.data(), spectrum.data(), power.data(), power.size());
    VectorMath::Scale(power.data(), static_cast<float>(blockCount), spectrum.data(), spectrum.size());

    const double sum = std::accumulate(spectrum.begin(), spectrum.end(), 0.0);
    // Silence leaves the distribution as it was: all zero at first, so that GetPercentile finds
    // nothing.
    if (sum > silence * double(lastBlock.GetChannelCount()) * double(spectrum.size())) {
        double below = 0;
        std::transform(spectrum.begin(), spectrum.end(), distribution.begin(),
                       [&](float value) { return (below += value) / sum; });
    }
}

// Smooths upwards, then downwards, so that nothing shifts.
void AutoNodePlacementAnalyzer::SmoothSpectrum() {
    const auto& share = smoothing.coefficients;
    for (std::size_t k = 1; k < spectrum.size(); ++k)
        spectrum[k] = (spectrum[k] - spectrum[k - 1]) * share[k] + spectrum[k - 1];
    for (std::size_t k = spectrum.size() - 1; k-- > 0;)
        spectrum[k] = (spectrum[k] - spectrum[k + 1]) * share[k] + spectrum[k + 1];
}

std::optional<float> AutoNodePlacementAnalyzer::GetPercentile(float percent) const {
    const double share = percent / 100.0;
    // Finds the first bin where the distribution reaches the share and interpolates from the bin
    // before. With a distribution of 0.1, 0.3, 0.7 and 1, 50 % gives 1 + 0.2 / 0.4 = 1.5 bins.
    const auto found = std::lower_bound(distribution.begin(), distribution.end(), share);
    if (found == distribution.end())
        return std::nullopt;
    if (found == distribution.begin())
        return 0.0f;
    const double below = found[-1];
    const double position = double(found - distribution.begin() - 1) + (share - below) / (*found - below);
    return static_cast<float>(position) * GetBinWidth();
}

} // namespace DSP
