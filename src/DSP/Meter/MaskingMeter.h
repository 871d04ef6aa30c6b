// Publishes how much a masker hides a source, band by band.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Meter/CollisionCounter.h"
#include "DSP/Meter/CollisionResult.h"
#include "DSP/Meter/LoudnessResult.h"
#include "DSP/Meter/MaskingAnalysisCore.h"
#include "DSP/Meter/MeterResultDelegate.h"
#include "DSP/Meter/SingleValueResult.h"
#include "DSP/Primitives/Filter/RunningExp.h"

#include <functional>
#include <span>
#include <vector>

namespace DSP::Meter {

// Its owner hands it the power spectra of both signals; it hears no audio itself.
//
// Streams with one value per quarter-Bark band: "Source Loudness", "Source Partial Loudness" and "Masking
// Amount" in phon, and "Masking Collisions". Streams of one value, in phon, though the first may be scaled to
// 0 to 100: "Source Partial Loudness Average", "Source Specific Loudness Average" and "Masker Specific
// Loudness Average".
class MaskingMeter final : public ElementDispatcher {
public:
    // Parameters, by index.
    enum Param : std::uint32_t {
        maskingMode,
        fastAttack,
        fastRelease,
        slowAttack,
        slowRelease,
        collisionSensitivity,
        collisionHoldTime,
        clearCollisions,
        clearCollisionsOfBand,
        partialLoudnessAveragingMode,
        averagingTime,
        scalePartialLoudness,
        partialLoudnessMinimum,
        partialLoudnessMaximum
    };

    // The hop is the distance between the spectra in samples. The function is called for the first subscriber
    // of each stream, before HasSubscribers counts it.
    MaskingMeter(ElementHost* host, ChannelConfig config, String name, std::uint32_t fftSize,
                 std::uint32_t analysisHop, float sampleRate, const std::function<void()>& onFirstUse = {});

    // Sets the spectra that the next call of Process begins to analyse: linear power, fftSize / 2 + 1 values
    // each. Finishes the last analysis first. [audio thread]
    void SetSpectra(std::span<const float> source, std::span<const float> masker);

    // Carries the analysis on in proportion to the frames that have passed: it is published within a hop,
    // with the time of its beginning. [audio thread]
    void Advance(std::uint32_t frames);

    // Whether anybody listens. [any thread]
    bool HasSubscribers() const;

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    void Reset() override;

    bool WritesOutput() const override { return false; }

private:
    enum AveragingMode : unsigned { highest, average, weightedAverage };

    enum class Step { HearSource, HearMasker, Compare, None };

    // A stream of one smoothed loudness.
    struct AverageStream {
        // Takes the loudness in sone, and how to publish its level in phon. Neither is called while nobody
        // listens.
        template <typename GetLoudness, typename Scale>
        void Publish(std::int64_t time, GetLoudness getLoudness, Scale scale);

        MeterResultDelegate<SingleValueResult> delegate;
        RunningExp<float> smoother{};
    };

    static const ElementParamRegistrationData::List<MaskingMeter>& GetParams();

    // Returns a function that gives a result room for one value per band.
    template <typename Result>
    std::function<void(Result&)> MakeRoom() const;

    void TakeStep();
    void Publish();
    void PublishAverages();
    void CountCollisions();

    float AverageBands(std::span<const float> loudness, unsigned mode) const;
    float ScalePartialLevel(float phon) const;

    void SetHoldTime(float milliseconds);
    void ClearCollisions();

    const std::uint32_t hopSize;
    MaskingAnalysisCore core;
    std::vector<float> sourceSpectrum;
    std::vector<float> maskerSpectrum;
    bool hasNewSpectra = false;

    // The analysis that is under way.
    Step nextStep = Step::None;
    std::uint32_t unusedFrames = 0;
    std::int64_t analysisTime = 0;

    // Values of parameters.
    MaskingAnalysisCore::SmoothingTimes smoothingTimes;
    float sensitivity = 0;
    unsigned partialAveragingMode = highest;
    bool scalesPartialLoudness = false;
    value_range<float> partialScale;

    std::vector<CollisionCounter> collisionCounters;
    std::vector<float> aboveThreshold;
    std::vector<float> collisions;

    MeterResultDelegate<LoudnessResult> sourceStream;
    MeterResultDelegate<LoudnessResult> partialStream;
    MeterResultDelegate<LoudnessResult> maskingStream;
    MeterResultDelegate<CollisionResult> collisionStream;
    AverageStream partialAverage;
    AverageStream sourceAverage;
    AverageStream maskerAverage;
};

} // namespace DSP::Meter
