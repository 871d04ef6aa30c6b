// Finds equaliser bands that lower a masker where it hides a source.
#pragma once

#include "DSP/Meter/SpectrumAnalysis.h"
#include "DSP/Meter/UnmaskBandEstimator.h"
#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>

namespace DSP {

// Listens to both signals for some five seconds, starting when both sound together. The work is done in short
// steps, one every eighth of a hop, so that no block takes long and the size of blocks makes no difference.
// Only construction allocates. [one thread at a time]
class UnmaskAnalyzer {
public:
    // The last three are final until the next reset.
    enum class State : std::uint32_t {
        AwaitingSignal,
        Measuring,
        BandsFound,
        MaskingTooStrong,
        NoBandsFound
    };

    UnmaskAnalyzer(std::uint32_t maxBands, float sampleRate);

    // Lowers the masking thresholds by this many percent. 15 at first.
    void SetThresholdReduction(float percent) { estimator.SetThresholdReduction(percent); }

    // The two have the same length, but not always as many channels.
    void Process(const MultichannelBufferView<const float>& source,
                 const MultichannelBufferView<const float>& masker);

    // Starts over.
    void Reset();

    State GetState() const { return state; }

    // From 0 to 1.
    float GetProgress() const { return estimator.GetProgress(); }

    // Until bands are found, as many zeros as there can be bands. Afterwards the bands by frequency.
    const UnmaskBands& GetBands() const { return bands; }

private:
    struct Input {
        explicit Input(float sampleRate)
            : analysis(sampleRate), block(analysis.GetHopSize()), lastBlock(block) {}

        bool HasSound() const;

        Meter::SpectrumAnalysis analysis;
        std::vector<float> block;     // the channels mixed, up to the next hop
        std::vector<float> lastBlock; // complete
    };

    // What is done with the last blocks while the next ones fill, in this order.
    enum class Step { SourceSpectrum, MaskerSpectrum, HearSource, HearMasker, Compare, None };

    void MeasureOn();
    void DecideOn();

    Input sourceInput;
    Input maskerInput;
    std::uint32_t position = 0; // in the blocks of both
    Step nextStep = Step::None;
    UnmaskBandEstimator estimator;
    const std::uint32_t maxBands;
    UnmaskBands bands;
    State state = State::AwaitingSignal;
};

} // namespace DSP
