// Finds equaliser bands that lower a masker where it hides a source.
#pragma once

#include "DSP/Meter/UnmaskBands.h"
#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>
#include <memory>

namespace DSP {

class ElementHost;

// Listens to both signals for some five seconds of sound. Only construction allocates. [one thread at a time]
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

    UnmaskAnalyzer(ElementHost* host, std::uint32_t maxBands, float sampleRate);
    ~UnmaskAnalyzer();

    // How much less masking, in percent, counts as too much already. 15 at first.
    void SetThresholdReduction(float percent);

    // The two views have the same length.
    void Process(const MultichannelBufferView<const float>& source,
                 const MultichannelBufferView<const float>& masker);

    // Starts afresh.
    void Reset();

    State GetState() const;
    // From 0 to 1.
    float GetProgress() const;
    // Until bands are found, as many zeros as there can be bands. Afterwards the bands by frequency.
    const UnmaskBands& GetBands() const;

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP
