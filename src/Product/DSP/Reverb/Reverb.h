// The reverb itself: early reflections and two tails, brought to the level of the dry signal.
#pragma once

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/Levels/LevelMatcher.h"
#include "DSP/Primitives/RoundedRamp.h"
#include "DSP/Valdor/EarlySection.h"
#include "DSP/Valdor/Tail/TailNetwork.h"
#include "Product/DSP/Reverb/ReverbParams.h"

#include <array>
#include <atomic>

namespace OrvelReverb {

// Replaces its input with the wet signal alone. Channels after the second fall silent.
class Reverb : public DSP::ElementDispatcher {
public:
    Reverb(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate);

    bool IsActive(DSP::ElementThreadID side) const override;

    // The seed of the random modulation is saved, so that a project sounds the same when it is opened again.
    std::uint32_t GetExtraStateSize() const override;
    void WriteExtraState(std::span<std::uint8_t> bytes) const override;
    void WriteDefaultExtraState(std::span<std::uint8_t> bytes) const override;
    void ApplyExtraState(std::span<const std::uint8_t> bytes) override;

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override;
    void Reset() override;
    std::uint32_t GetLatencyImpl(DSP::ElementThreadID side) const override;
    std::uint32_t GetMaxLatencyImpl() const override;
    std::uint32_t GetOwnProcessingMemorySize() const override;

private:
    class PlantSeedsCommand;
    using ParamList = DSP::ElementParamRegistrationData::List<Reverb>;

    // The table of parameters, with what each of them does.
    static const ParamList& GetParamList();
    static void AddGlobalParams(ParamList& list);
    static void AddEarlyParams(ParamList& list);
    static void AddTailParams(ParamList& list, ReverbTail tail);

    template <DSP::ParamValue T>
    T Get(unsigned index) const {
        return GetParam<T>(DSP::ElementThreadID::Audio, index);
    }

    DSP::Valdor::TailNetwork& GetTail(ReverbTail tail) { return tails[unsigned(tail)]; }

    bool IsSynchronised(ReverbTail tail) const;
    // In seconds, tied to the tempo if it is synchronised.
    float GetTailTime(ReverbTail tail) const;

    void PlantSeeds();
    void FadeIn(std::uint32_t frames, float* const* channels, std::uint32_t count);
    void FollowTempo();
    void UpdatePreDelay();
    void UpdateEarlyLevel();
    void UpdateTailTime(ReverbTail tail);
    void UpdateSynchronisedTail(ReverbTail tail);
    void UpdateTailLevel(ReverbTail tail);
    void UpdateMatchedLevel();

    std::atomic<std::uint32_t> seed;
    float tempo = 120;
    bool resetPending = false; // once the bypass has faded in
    bool isEmptied = false;    // by the reset after a bypass, with nothing processed since
    DSP::RoundedRamp inputRamp;
    DSP::Valdor::EarlySection early;
    std::array<DSP::Valdor::TailNetwork, 2> tails;
    float earlyPower = 0; // as the user has set it, without the loudness compensation
    std::array<float, 2> tailPowers{};
    DSP::ChannelDelay dryDelay; // so that the matcher compares what belongs together
    DSP::LevelMatcher levelMatcher;
};

} // namespace OrvelReverb
