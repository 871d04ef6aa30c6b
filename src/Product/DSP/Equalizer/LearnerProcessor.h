// Listens to an equaliser's input and proposes bands for it.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"
#include "Product/DSP/Equalizer/LearnState.h"

#include <cstdint>
#include <span>

namespace OrvelReverb {

struct LearnedBand {
    bool enabled = false;
    float gain = 0; // dB
    float frequency = 314.15927f;
    float q = 1;
};

struct LearnerInput {
    DSP::MultichannelBufferView<const float> block; // as it reaches the equaliser
    DSP::MultichannelBufferView<const float> dry;   // as it was before all processing, aligned
};

// Only the constructor allocates. [audio thread]
class LearnerProcessor {
public:
    virtual ~LearnerProcessor() = default;

    LearnState GetLearnState() const { return state; }

    // If not, it needs no ResetAnalysis: the next start begins afresh.
    bool IsListening() const { return state == LearnState::WaitingForAudio || state == LearnState::Learning; }

    // From 0 to 1.
    virtual float GetLearningProgress() const = 0;

    // Waits for the first sound.
    virtual void StartLearning() = 0;

    virtual void ClearLearnState() { state = LearnState::NotLearned; }

    // Listens only while it learns.
    virtual void Process(const LearnerInput& input) = 0;
    // Forgets what it has heard, but goes on learning.
    virtual void ResetAnalysis() = 0;

    virtual void CopyLearnedBands(std::span<LearnedBand> bands) const = 0;

protected:
    LearnState state = LearnState::NotLearned;
};

} // namespace OrvelReverb
