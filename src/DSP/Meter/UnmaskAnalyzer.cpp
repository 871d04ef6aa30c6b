// Regrouping, and the course of a measurement.
#include "DSP/Meter/UnmaskAnalyzer.h"

#include "DSP/Primitives/MonoMix.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <utility>

namespace DSP {

namespace {

constexpr std::uint32_t stepsAHop = 8; // every hop is a multiple

} // namespace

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
    // At 48 kHz a hop of 512 gives steps of 64 frames.
    const auto stepFrames = hop / stepsAHop;
    // The comparison relies on the order of the states: all final ones come after Measuring, and
    // input is then ignored.
    for (std::uint32_t done = 0; done < source.GetFrames() && state <= State::Measuring;) {
        // Goes no further than the next step border: from position 100 with steps of 64, that is
        // 28 frames.
        const auto count = std::min(source.GetFrames() - done, stepFrames - position % stepFrames);
        MixToMono(source.Drop(done).Keep(count), sourceInput.block.data() + position);
        MixToMono(masker.Drop(done).Keep(count), maskerInput.block.data() + position);
        done += count;
        position += count;
        // Swapping hands over the full blocks without copying, and the next hop overwrites the old
        // ones. Position 0 is a step border too, so the first spectrum is made right below.
        if (position == hop) {
            position = 0;
            for (auto* input : {&sourceInput, &maskerInput})
                input->block.swap(input->lastBlock);
            nextStep = Step::SourceSpectrum;
        }
        // Off a border the input has run out, and no step is due yet.
        if (position % stepFrames != 0)
            break;
        if (estimator.HasHeardEnough())
            DecideOn();
        else
            MeasureOn();
    }
}

// Takes the step out before doing it, so that each runs once and names its successor. The five
// steps fit in the eight of a hop, which leaves the last blocks untouched until all are done.
void UnmaskAnalyzer::MeasureOn() {
    switch (std::exchange(nextStep, Step::None)) {
    case Step::SourceSpectrum:
        sourceInput.analysis.Process(sourceInput.lastBlock.data());
        nextStep = Step::MaskerSpectrum;
        break;
    case Step::MaskerSpectrum:
        maskerInput.analysis.Process(maskerInput.lastBlock.data());
        // Both have to sound in the same hop to start the measurement. From then on silence
        // doesn't interrupt it. Before that the chain ends here until the next hop.
        if (state == State::Measuring || (sourceInput.HasSound() && maskerInput.HasSound())) {
            state = State::Measuring;
            nextStep = Step::HearSource;
        }
        break;
    case Step::HearSource:
        estimator.HearSource(sourceInput.analysis.GetPower());
        nextStep = Step::HearMasker;
        break;
    case Step::HearMasker:
        estimator.HearMasker(maskerInput.analysis.GetPower());
        nextStep = Step::Compare;
        break;
    case Step::Compare: estimator.Compare(); break;
    case Step::None: break;
    }
}

// While the estimator isn't ready the state stays Measuring, so the next step border calls this
// again. Any other result ends the work.
void UnmaskAnalyzer::DecideOn() {
    switch (estimator.Decide()) {
    case UnmaskBandEstimator::Result::NotReady: break;
    case UnmaskBandEstimator::Result::Bands:
        state = State::BandsFound;
        bands = estimator.GetBands();
        break;
    case UnmaskBandEstimator::Result::NoBands: state = State::NoBandsFound; break;
    case UnmaskBandEstimator::Result::MaskingTooStrong: state = State::MaskingTooStrong; break;
    }
}

// The sample blocks needn't be cleared: with no step waiting and the position at 0, they are
// overwritten in full before they are analysed.
void UnmaskAnalyzer::Reset() {
    sourceInput.analysis.Reset();
    maskerInput.analysis.Reset();
    estimator.Reset();
    position = 0;
    nextStep = Step::None;
    state = State::AwaitingSignal;
    bands.Assign(maxBands, 0);
}

// Sums the power over all bins of the newest spectrum, so one loud bin is enough.
bool UnmaskAnalyzer::Input::HasSound() const {
    const auto power = analysis.GetPower();
    return VectorMath::Sum(power.data(), power.size()) > 1e-5f;
}

} // namespace DSP
