// Regrouping, and the course of a measurement.
#include "DSP/Meter/UnmaskAnalyzer.h"

#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>

namespace DSP {

UnmaskAnalyzer::UnmaskAnalyzer(std::uint32_t maximumBands, float sampleRate)
    : sourceInput(sampleRate),
      maskerInput(sampleRate),
      estimator(sampleRate, sourceInput.analysis.GetFftSize(), sourceInput.analysis.GetHopSize(),
                maximumBands),
      maxBands(maximumBands) {
    bands.Assign(maxBands, 0);
}

void UnmaskAnalyzer::Process(const MultichannelBufferView<const float>& source,
                             const MultichannelBufferView<const float>& masker) {
    const auto hop = sourceInput.analysis.GetHopSize();
    for (std::uint32_t done = 0; done < source.GetFrames() && state <= State::Measuring;) {
        const auto count = std::min(source.GetFrames() - done, hop - position);
        MixToMono(source.Drop(done).Keep(count), sourceInput.block.data() + position);
        MixToMono(masker.Drop(done).Keep(count), maskerInput.block.data() + position);
        done += count;
        position += count;
        if (position == hop) {
            position = 0;
            AnalyzeBlock();
        }
    }
}

void UnmaskAnalyzer::AnalyzeBlock() {
    for (auto* input : {&sourceInput, &maskerInput})
        input->analysis.Process(input->block.data());
    if (state == State::AwaitingSignal) {
        if (!sourceInput.HasSound() || !maskerInput.HasSound())
            return;
        state = State::Measuring;
    }
    switch (estimator.Step(sourceInput.analysis.GetPower(), maskerInput.analysis.GetPower())) {
    case UnmaskBandEstimator::Result::NotReady: break;
    case UnmaskBandEstimator::Result::Bands:
        state = State::BandsFound;
        bands = estimator.GetBands();
        break;
    case UnmaskBandEstimator::Result::NoBands: state = State::NoBandsFound; break;
    case UnmaskBandEstimator::Result::MaskingTooStrong: state = State::MaskingTooStrong; break;
    }
}

void UnmaskAnalyzer::Reset() {
    sourceInput.analysis.Reset();
    maskerInput.analysis.Reset();
    estimator.Reset();
    position = 0;
    state = State::AwaitingSignal;
    bands.Assign(maxBands, 0);
}

bool UnmaskAnalyzer::Input::HasSound() const {
    const auto power = analysis.GetPower();
    return VectorMath::Sum(power.data(), power.size()) > 1e-5f;
}

} // namespace DSP
