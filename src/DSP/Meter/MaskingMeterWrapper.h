// Measures how much a signal that passes elsewhere masks the one here, or the other way round.
#pragma once

#include "DSP/Element/ElementDispatcher.h"

#include <memory>
#include <span>

namespace DSP::Meter {

// The one signal passes through, unchanged; of the other, the owner hands over the power spectra. The two are
// brought together by their positions on the host's timeline: without a position, nothing is measured. The
// signal that passes is the source and the other the masker, unless "Invert Source & Masker" is on.
//
// Streams: those of MaskingMeter and PowerSpectrum, and "Estimated Gain of Masker in Source (dB)".
class MaskingMeterWrapper final : public ElementDispatcher {
public:
    MaskingMeterWrapper(ElementHost* host, ChannelConfig config, String name, float sampleRate);
    ~MaskingMeterWrapper() override;

    // Takes one power spectrum of the other signal, before the block that it belongs to is processed: where
    // it starts on the timeline, and how many samples it stands for. [audio thread]
    void AddOtherSpectrum(std::int64_t position, std::uint32_t length, std::span<const float> power);

    // Call after each block, with its frames: the analysis of a hop is spread over the blocks that follow it.
    // [audio thread]
    void Advance(std::uint32_t frames);

    const NameMap& GetNameMap() const override;

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    void Reset() override;

    bool WritesOutput() const override { return false; }

private:
    void RegisterParameters();

    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP::Meter
