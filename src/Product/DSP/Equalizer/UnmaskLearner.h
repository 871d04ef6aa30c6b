// Finds where the reverberation hides the dry signal, and proposes to cut there.
#pragma once

#include "DSP/Meter/UnmaskAnalyzer.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"

namespace OrvelReverb {

class UnmaskLearner final : public LearnerProcessor {
public:
    // The number of bands the analyzer is asked for. CopyLearnedBands copes with a span of another
    // size.
    static constexpr std::uint32_t maxBands = 10;

    explicit UnmaskLearner(float sampleRate) : analysis(maxBands, sampleRate) {
        constexpr float thresholdReduction = 30; // percent
        analysis.SetThresholdReduction(thresholdReduction);
    }

    float GetLearningProgress() const override { return analysis.GetProgress(); }

    // The state stays at WaitingForAudio until the analyzer begins to measure, since Process
    // changes nothing while a signal is awaited.
    void StartLearning() override {
        ResetAnalysis();
        state = LearnState::WaitingForAudio;
    }

    void Process(const LearnerInput& input) override;

    // Leaves the learner's own state alone, which StartLearning sets afterwards.
    void ResetAnalysis() override { analysis.Reset(); }

    void CopyLearnedBands(std::span<LearnedBand> bands) const override;

private:
    DSP::UnmaskAnalyzer analysis;
};

} // namespace OrvelReverb
