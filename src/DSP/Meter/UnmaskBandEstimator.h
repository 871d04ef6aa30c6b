// Decides where a masker hides a source too much, and which equaliser bands help.
#pragma once

#include "DSP/Meter/EqCurveFitter.h"
#include "DSP/Meter/MaskingAnalysisCore.h"
#include "DSP/Meter/UnmaskBands.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace DSP {

// Takes the highest masking of each band over some five seconds. Only construction allocates. [one thread at
// a time]
class UnmaskBandEstimator {
public:
    enum class Result { NotReady, Bands, NoBands, MaskingTooStrong };

    UnmaskBandEstimator(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize,
                        std::uint32_t maxBands);

    // Lowers the masking thresholds by this many percent. 15 at first.
    void SetThresholdReduction(float percent) { thresholdScale = 1 - percent / 100; }

    // A frame takes three steps, in this order: one power spectrum of each signal, and their comparison.
    void HearSource(std::span<const float> power) { core.HearSource(power); }

    void HearMasker(std::span<const float> power) { core.HearMasker(power); }

    void Compare();

    bool HasHeardEnough() const;

    // Call once enough has been heard: each call does one short step of the decision. After a result, a reset
    // has to come first.
    Result Decide();

    // The bands by frequency, once they are the result.
    const UnmaskBands& GetBands() const { return bands; }

    // From 0 to 1.
    float GetProgress() const;

    // Starts a new measurement.
    void Reset();

private:
    using Curve = std::array<float, EqCurveFitter::gridSize>;

    enum class Stage { Judging, Moderating, Placing, Fitting };

    Result Judge();
    void BuildTarget();
    void Moderate();

    Meter::MaskingAnalysisCore core;
    std::vector<float> centres; // Hz, one per band
    std::vector<float> highestMasking;
    std::vector<float> excess; // above the thresholds, in phon
    std::vector<double> rises; // the same as factors
    float thresholdScale = 0.85f;
    std::uint32_t frameCount = 0;
    Stage stage = Stage::Judging; // of the decision
    Curve target{};
    EqCurveFitter fitter;
    UnmaskBands bands;
};

} // namespace DSP
