// Raises or lowers the attacks and the sustained parts of a sound, each channel by itself.
#pragma once

#include "DSP/Element/ElementDispatcher.h"

#include <cstdint>
#include <memory>

namespace DSP::Shared::TransientShaper {

// Two pairs of envelopes, a fast and a slow one each, tell attacks and sustain from their surroundings. With
// lookahead, the audio is delayed by 3 ms, so that the gain is there when the attack comes.
class TransientShaper final : public ElementDispatcher {
public:
    // The index of each parameter. Gains are in dB, times in ms unless noted.
    enum Param : std::uint32_t {
        AttackGain,
        SustainGain,
        TransientFastAttack,
        TransientFastRelease,
        TransientSlowAttack,
        TransientSlowRelease,
        SustainFastAttack,
        SustainFastRelease,
        SustainSlowAttack,
        SustainSlowRelease,
        EnableLookahead,
        PeakHoldTime, // s
        EnvelopeDetectionMode,
        SustainOverlap,    // sustain times are this many transient times ...
        UseSustainOverlap, // ... while this is on
        PostShapeAttack,
        PostShapeRelease,
        PostGainShaping,
        MinTransience, // ratios of the fast to the slow envelope
        MaxTransience,
        MinSustain, // ratios of the slow to the fast envelope
        MaxSustain,
    };

    TransientShaper(ElementHost* host, float sampleRate, ChannelConfig config);
    ~TransientShaper() override;

    // Call instead of processing a block that isn't heard, so that the next one goes on without a gap. A
    // plain reset may keep what was skipped, a forced one forgets it. [audio thread]
    void Skip(std::uint32_t frames, const float* const* channels);

protected:
    void Reset() override;
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    std::uint32_t GetLatencyImpl(ElementThreadID side) const override;
    std::uint32_t GetMaxLatencyImpl() const override;

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP::Shared::TransientShaper
