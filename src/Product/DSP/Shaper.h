// The transient shaper with one control for the user.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Shared/TransientShaper/TransientShaper.h"

namespace OrvelReverb {

class Shaper final : public DSP::ElementDispatcher {
public:
    // Parameters, by index.
    enum Param : std::uint32_t { Bypass, GlobalBypass, Amount };

    Shaper(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate);

    // Either bypass is enough to make it inactive. The values are those of the given thread's
    // side.
    bool IsActive(DSP::ElementThreadID side) const override {
        return !GetParam<bool>(side, Bypass) && !GetParam<bool>(side, GlobalBypass);
    }

protected:
    // Resets at once, while the global bypass leaves it to ProcessImpl.
    void Reset() override { shaper.ForceReset(); }

    void ProcessImpl(std::uint32_t frames, float* const* channels) override;

    // The shaper's latency counts during a bypass too: neither of the two bypasses is looked at
    // here.
    std::uint32_t GetLatencyImpl(DSP::ElementThreadID side) const override { return shaper.GetLatency(side); }

    std::uint32_t GetMaxLatencyImpl() const override { return shaper.GetMaxLatency(); }

private:
    static const DSP::ElementParamRegistrationData::List<Shaper>& GetParamList();

    void SetAmount(float percent);

    DSP::Shared::TransientShaper::TransientShaper shaper;
    // Set when the global bypass comes on, cleared by the reset in ProcessImpl.
    bool shaperResetPending = false; // once the global bypass has faded in
};

} // namespace OrvelReverb
