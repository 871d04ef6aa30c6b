// What happens to each block: equaliser, transient shaper, reverb, equaliser, and the mix with the dry
// signal.
#pragma once

#include "DSP/Set/Transform/StudioTransformBase.h"
#include "Product/DSP/DSPSet.h"
#include "Product/DSP/DryPath.h"
#include "VyxBase/Util/VyxUUID.h"

#include <optional>

namespace DSP::Meter {
class MaskingMeterWrapper;
}

namespace OrvelReverb {

class Transform final : public DSP::StudioTransformBase {
public:
    Transform(DSP::ElementHost* host, DSP::ChannelConfig config, float sampleRate);

    DSPSet& GetDSPSet() const override { return set; }

    void OnStateChanged() override { set.SetFixedParams(); }

private:
    void Setup(DSP::ChannelConfig config, float sampleRate) override;
    void ProcessAudio(std::uint32_t frames, float* const* channels) override;
    void OnReset() override;

    std::uint32_t GetLatencySum() const;
    // Does nothing if the element isn't there.
    void ProcessElement(ElementSlot slot, std::uint32_t frames, float* const* channels) const;
    template <typename Element>
    bool ProcessStage(ElementSlot slot, bool bypassed, std::uint32_t frames, float* const* channels) const;
    void MeasureMasking(std::uint32_t frames, float* const* channels);
    void AddDrySpectrum(DSP::Meter::MaskingMeterWrapper& meter, std::uint32_t frames);
    void AddReceivedSpectra(DSP::Meter::MaskingMeterWrapper& meter);

    mutable DSPSet set;
    std::optional<DryPath> dryPath; // since the first setup
    bool comparesWithDry = false;   // whether the masking meter did, in the last block
    std::optional<Util::VyxUUID> lastSpectrumSender;
};

} // namespace OrvelReverb
