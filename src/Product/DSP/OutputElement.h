// The end of the chain: mixes wet and dry, and sets the level of both.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Primitives/BypassCrossfader.h"
#include "DSP/Primitives/MultichannelBufferView.h"
#include "DSP/Primitives/SmoothedGain.h"
#include "DSP/Primitives/SoftGain.h"

namespace OrvelReverb {

class OutputElement final : public DSP::ElementDispatcher {
public:
    // Parameters, by index.
    enum Param : std::uint32_t { DryWetMix, GlobalBypass, OutputGain, ProcessDryPowerSpectrum };

    OutputElement(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate);

    // The dry signal of the block that is processed next. Without one, that block stays as it is. [audio
    // thread]
    void SetDryInput(const DSP::MultichannelBufferView<const float>& block) { dryInput = block; }

    bool IsActive(DSP::ElementThreadID side) const override { return !GetParam<bool>(side, GlobalBypass); }

    // Whether the user or the host has switched the reverb off. [audio thread]
    bool IsBypassed() const;

protected:
    void Reset() override;
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;

private:
    static const DSP::ElementParamRegistrationData::List<OutputElement>& GetParamList();

    void SetMix(float newWet);
    void SetOutputGain(float decibels);
    void Mix(const DSP::MultichannelBufferView<const float>& dry, float* const* channels);

    DSP::SoftGain wet;    // the share of the processed signal
    bool mixJumps = true; // until the next block that is mixed
    DSP::SmoothedGain outputGain;
    bool outputGainJumps = true; // until the first block that is mixed
    DSP::MultichannelBufferView<const float> dryInput;
    // In place of the base class's, as a bypass fades to the dry signal, not to the element's input.
    DSP::BypassCrossfader fader;
};

} // namespace OrvelReverb
