// Finds the resonances of the input, one for each of four ranges, and proposes to cut them.
#pragma once

#include "DSP/Primitives/Spectral/AutoNodePlacementProcessor.h"
#include "Product/DSP/Equalizer/LearnerProcessor.h"

#include <array>

namespace OrvelReverb {

class AutoCutLearner final : public LearnerProcessor {
public:
    AutoCutLearner(std::uint32_t channelCount, float sampleRate);

    float GetLearningProgress() const override;
    void StartLearning() override;
    void ClearLearnState() override;
    void Process(const LearnerInput& input) override;

    void ResetAnalysis() override { placement.ResetAnalysis(); }

    void CopyLearnedBands(std::span<LearnedBand> bands) const override;

private:
    static constexpr std::size_t nodeCount = 8; // four bands, and four that only mark the spectrum's ends

    const float learningTime; // in samples
    std::uint32_t learnedSamples = 0;
    DSP::AutoNodePlacementProcessor placement;
    std::array<DSP::AutoNodePlacementProcessor::Node, nodeCount> nodes;
};

} // namespace OrvelReverb
