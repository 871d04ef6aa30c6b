// Measures, frame by frame, how much loudness a masker takes from a source.
#pragma once

#include "DSP/Primitives/Levels/LoudnessModel.h"
#include "DSP/Primitives/Spectral/Psychoacoust.h"

#include <cstdint>
#include <span>
#include <vector>

namespace DSP::Meter {

// All results have one value for each quarter-Bark band and are valid until the next frame. Only construction
// allocates. [one thread at a time]
class MaskingAnalysisCore {
public:
    // The hop is the distance between the spectra in samples.
    MaskingAnalysisCore(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize);

    // In seconds.
    struct SmoothingTimes {
        float fastAttack = 0.022f;
        float fastRelease = 0.05f;
        float slowAttack = 0.1f;
        float slowRelease = 2;
    };

    void SetSmoothingTimes(const SmoothingTimes& times);

    // Which of the two smoothed values is the masking.
    enum class Output : unsigned { Fast, Slow, Larger };

    void SetOutput(Output newOutput) { output = newOutput; }

    // Takes one power spectrum of each signal.
    void Analyze(std::span<const float> source, std::span<const float> masker);

    // The same in three steps of about equal cost, in this order. There are no results in between.
    void HearSource(std::span<const float> power);
    void HearMasker(std::span<const float> power);
    void Compare();

    // In sone.
    std::span<const float> GetSourceLoudness() const { return sourceLoudness; }

    std::span<const float> GetPartialLoudness() const { return partialLoudness; } // beside the masker

    std::span<const float> ComputeMaskerLoudness();

    // In phon.
    std::span<const float> GetSourceLevel() const { return sourceLevel; }

    std::span<const float> GetPartialLevel() const { return partialLevel; }

    // The smoothed difference of the two.
    std::span<const float> GetMasking() const { return masking; }

    void ResetSmoothers();

    // Forgets the sound so far.
    void Reset();

    std::uint32_t GetBandCount() const { return source.GetBandCount(); }

    std::vector<Psychoacoust::BarkBand> MakeBarkBands() const { return source.MakeBarkBands(); }

    static float ToPhon(float sone);

private:
    // One for all bands, with a state for each.
    struct Smoother {
        void Follow(std::span<const float> input);

        float attack = 1;
        float release = 1;
        std::vector<float> states;
    };

    static DSP::Psychoacoust MakeModel(float sampleRate, std::uint32_t fftSize, std::uint32_t hopSize);

    const float framesPerSecond;
    Output output = Output::Larger;
    Psychoacoust source;
    Psychoacoust masker;
    const LoudnessModelParameters loudness;
    Smoother fast;
    Smoother slow;
    std::vector<float> maskerExcitation;
    std::vector<float> maskerLoudness;
    std::vector<float> sourceLoudness;
    std::vector<float> partialLoudness;
    std::vector<float> sourceLevel;
    std::vector<float> partialLevel;
    std::vector<float> masking;
};

} // namespace DSP::Meter
