// The product's processing elements.
#pragma once

#include "DSP/Set/LazyLoadingDSPSet.h"

namespace OrvelReverb {

// For LazyLoadingDSPSet::GetFixedElement.
enum class ElementSlot : std::uint32_t {
    Reverb,
    MaskingMeter,
    SmoothAudioStreamer,
    Shaper,
    PreEqualizer,
    PostEqualizer,
    OutputElement,
    PreEqualizerSmoothAudioStreamer,
    PostEqualizerSmoothAudioStreamer,
    DryPowerSpectrum,
};

class DSPSet final : public DSP::LazyLoadingDSPSet {
public:
    explicit DSPSet(DSP::ElementHost* elementHost);

    void Initialize(float newSampleRate, DSP::ChannelConfig config) override;

    // Null as long as the element isn't loaded. [audio thread]
    template <typename Element>
    Element* Get(OrvelReverb::ElementSlot slot) const {
        return static_cast<Element*>(GetFixedElement(static_cast<std::size_t>(slot)));
    }
};

} // namespace OrvelReverb
