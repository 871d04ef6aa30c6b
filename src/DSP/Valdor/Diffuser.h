// One channel's input diffusion: a chain of four allpass delays whose lengths follow a mode and a size.
#pragma once

#include "DSP/Valdor/Block.h"
#include "DSP/Valdor/CoefficientGlider.h"
#include "DSP/Valdor/OnePole.h"
#include "Platform/Base/LargePages.h"

#include <array>
#include <cstdint>
#include <map>

namespace DSP::Valdor {

// Stages that a mode does not use delay the signal by one sample each.
class Diffuser {
public:
    static constexpr unsigned stageCount = 4;

    struct Stage {
        Platform::LargePageVector<float> ring; // one block longer than length, to repeat the first
        std::uint32_t length;
        std::uint32_t writePosition = 0;
        std::uint32_t delay = 1; // in samples of the running rate
        float gain = 0;
        std::uint32_t nextDelay = 1;
        float nextGain = 0;
    };

    // For each stage a length in reference samples, 0 where the mode doesn't use it, and a gain.
    struct Mode {
        std::array<std::int64_t, stageCount> lengths{};
        std::array<float, stageCount> gains{};
    };

    using Modes = std::map<unsigned, Mode>;

    // Has a mode for each Variant. The channels, 0 and 1, have different lengths.
    Diffuser(unsigned channel, float sampleRate);
    Diffuser(Modes ownModes, float sampleRate);

    // An unknown mode uses no stage. Sizes are 0 to 10. Changes that aren't immediate crossfade the delays,
    // then set the gains.
    void SetMode(bool immediate, unsigned newMode);
    void SetSize(bool immediate, float newSize);

    // Call once before each block: begins and ends the crossfades.
    void Update() {
        if (changePending || fading)
            ContinueChange();
    }

    bool IsFading() const { return fading; }

    // The weight of the next delays, stepped once a sample.
    CoefficientGlider& GetFade() { return fade; }

    std::array<Stage, stageCount>& GetStages() { return stages; }

    void Reset();

    OnePole lows; // what the high-pass takes away
    bool hasHighPass = true;
    bool glidesWithinBlocks = true; // the amount; otherwise it only changes between blocks

private:
    void ContinueChange();
    void Change(bool immediate);
    void PlanStages();
    void ApplyStages();

    Modes modes;
    float ratio; // of the running rate to the reference rate
    unsigned mode = 0;
    float size = 8;
    bool changePending = false;
    bool fading = false;
    CoefficientGlider fade;
    std::array<Stage, stageCount> stages;
};

} // namespace DSP::Valdor
