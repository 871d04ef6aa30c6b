// The product's processing elements.
#pragma once

#include "DSP/Set/LazyLoadingDSPSet.h"

#include <memory>

namespace IPC {
class MessageClientInterface;
class PowerSpectrumReceiver;
} // namespace IPC

namespace OrvelReverb {

// Indices for LazyLoadingDSPSet::GetFixedElement.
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

    // Sets what is fixed for this product, whatever a restored state holds.
    void SetFixedParams();

    // Null as long as the element isn't loaded. [audio thread]
    template <typename Element>
    Element* Get(OrvelReverb::ElementSlot slot) const {
        return static_cast<Element*>(GetFixedElement(static_cast<std::size_t>(slot)));
    }

    // The instance's connection to the others.
    const std::shared_ptr<IPC::MessageClientInterface>& GetMessageClient() const { return messageClient; }

    // Where the masking meter takes another instance's spectra from; null at first. Set under the processing
    // lock, since the former one may be destroyed.
    void SetPowerSpectrumReceiver(std::shared_ptr<IPC::PowerSpectrumReceiver> receiver) {
        powerSpectrumReceiver = std::move(receiver);
    }

    const std::shared_ptr<IPC::PowerSpectrumReceiver>& GetPowerSpectrumReceiver() const {
        return powerSpectrumReceiver;
    }

private:
    const std::shared_ptr<IPC::MessageClientInterface> messageClient;
    std::shared_ptr<IPC::PowerSpectrumReceiver> powerSpectrumReceiver;
};

} // namespace OrvelReverb
