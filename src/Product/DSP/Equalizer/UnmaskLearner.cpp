/*
 * Passes audio blocks to the analyzer while learning is on, and translates the analyzer's state
 * into the learner's. The bands stay in the analyzer until CopyLearnedBands reads them out.
 */
#include "Product/DSP/Equalizer/UnmaskLearner.h"

namespace OrvelReverb {

void UnmaskLearner::Process(const LearnerInput& input) {
    if (!IsListening())
        return;
    analysis.Process(input.dry, input.block);
    using State = DSP::UnmaskAnalyzer::State;
    switch (analysis.GetState()) {
    case State::AwaitingSignal: break;
    case State::Measuring: state = LearnState::Learning; break;
    case State::BandsFound: state = LearnState::DidLearn; break;
    case State::MaskingTooStrong:
    case State::NoBandsFound: state = LearnState::CouldNotLearn; break;
    }
}

void UnmaskLearner::CopyLearnedBands(std::span<LearnedBand> bands) const {
    const auto& found = analysis.GetBands();
    // Slots beyond the bands that were found are switched off but keep their other values.
    for (std::size_t i = 0; i < bands.size(); ++i) {
        bands[i].enabled = i < found.gains.size();
        if (bands[i].enabled)
            bands[i] = {true, found.gains[i], found.frequencies[i], found.qs[i]};
    }
}

} // namespace OrvelReverb
