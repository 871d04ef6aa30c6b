// A parametric equaliser of any number of bands, each with a shape of its own.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Shared/EqualizerIIR/BandFilterDesign.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace DSP {
class IIRDesignSet;
}

namespace DSP::Shared::EqualizerIIR {

struct Options {
    std::uint32_t bandCount = 13;
    value_range<float> qualityRange = BandRanges().quality;
    std::vector<value_range<float>> bandQualityRanges{};        // one per band, or none
    value_range<float> gainRange = BandRanges().gain;           // dB
    value_range<float> frequencyRange = BandRanges().frequency; // Hz
    bool designsShapesOnUISide = true; // else a band that gets another shape is designed on the audio side
    IIRDesignSet* designSet = nullptr; // without one the element has designers of its own
};

struct BandSettings {
    bool enabled = false;
    unsigned shape = 0;     // a BandShape
    float frequency = 1000; // Hz
    float gain = 0;         // dB
    float quality = 0.707f; // for some shapes a slope or a resonance on the same scale
    bool saturationEnabled = false;
    float saturationAmount = 0;
    float saturationAsymmetry = 0; // at 1 only one half of the wave saturates
};

// Starts bypassed and with all bands off. Adds no latency. Bands changed on the UI side are designed there;
// those that the owner changes on the audio side are designed before the next block.
class EqualizerIIR final : public ElementDispatcher {
public:
    using Options = Shared::EqualizerIIR::Options;

    enum class Param : std::uint32_t { BoostFlattenGain, NarrowWidenQ, Bypass };

    // The IDs are "Band %1 Frequency" and so on, counted from 1.
    enum class BandParam : std::uint32_t {
        Frequency,
        Gain,
        Quality,
        Enable,
        Shape,
        SaturationEnable,
        SaturationAmount,
        SaturationAsymmetry,
    };

    EqualizerIIR(ElementHost* host, float sampleRate, ChannelConfig config, const Options& options);
    ~EqualizerIIR() override;

    std::uint32_t GetBandCount() const;

    // The index of a parameter for GetParam and SetParam. Bands are counted from 0.
    static constexpr std::uint32_t GetIndex(Param param) { return static_cast<std::uint32_t>(param); }

    std::uint32_t GetIndex(BandParam param, std::uint32_t band) const {
        return 3 + static_cast<std::uint32_t>(param) * GetBandCount() + band;
    }

    // Returns the defaults for a band that doesn't exist. [main thread]
    BandSettings GetBandSettings(std::uint32_t band) const;

    bool IsActive(ElementThreadID side) const override;

    // Makes the controller sets of all equalisers. Set at load time by the library above that has them;
    // without it they get the plain set.
    using ControllerSetFactory = std::unique_ptr<Controller::ControllerSet> (*)(EqualizerIIR&);
    static void SetControllerSetFactory(ControllerSetFactory factory);

protected:
    void Reset() override;
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    std::unique_ptr<Controller::ControllerSet> CreateControllerSet() override;

private:
    template <ParamValue T>
    class ChangeCommand;
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP::Shared::EqualizerIIR
