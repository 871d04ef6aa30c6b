#include "DSP/Valdor/Diffuser.h"

#include <algorithm>

namespace DSP::Valdor {

namespace {

constexpr unsigned modeCount = 3;
constexpr float maxSize = 10;

struct Mode {
    float gain;
    std::array<std::int64_t, Diffuser::stageCount> lengths; // in reference samples; 0: stage not used
};

constexpr Mode modes[2][modeCount] = {
    {{0.5f, {3, 11, 17, 31}}, {0.45f, {19, 37, 43}}, {0.4f, {47, 89}}},
    {{0.5f, {5, 7, 23, 37}}, {0.45f, {29, 31, 47}}, {0.4f, {59, 79}}},
};

} // namespace

Diffuser::Diffuser(unsigned side, float sampleRate)
    : channel(side), ratio(sampleRate / referenceRate), fade(sampleRate) {
    for (unsigned k = 0; k < stageCount; ++k) {
        std::int64_t longest = 0;
        for (const auto& candidate : modes[channel])
            longest = std::max(longest, candidate.lengths[k]);
        const auto samples = std::uint32_t(float(longest) * maxSize * ratio + 0.5f);
        stages[k].length = (samples / blockSize + 2) * blockSize;
        stages[k].ring.resize(stages[k].length + blockSize);
    }
    Change(true);
}

void Diffuser::SetMode(bool immediate, unsigned newMode) {
    mode = newMode;
    Change(immediate);
}

void Diffuser::SetSize(bool immediate, float newSize) {
    size = newSize;
    Change(immediate);
}

void Diffuser::Change(bool immediate) {
    changePending = !immediate;
    if (immediate) {
        PlanStages();
        ApplyStages();
    }
}

void Diffuser::PlanStages() {
    const auto& [gain, lengths] = modes[channel][mode];
    for (unsigned k = 0; k < stageCount; ++k) {
        const auto scaled = std::int64_t(float(lengths[k]) * size);
        stages[k].nextDelay = std::max(std::uint32_t(ratio * float(scaled) + 0.5f), 1u);
        stages[k].nextGain = lengths[k] == 0 ? 0 : gain;
    }
}

void Diffuser::ApplyStages() {
    for (auto& stage : stages) {
        stage.delay = stage.nextDelay;
        stage.gain = stage.nextGain;
    }
}

void Diffuser::ContinueChange() {
    if (!fading) {
        // A request that arrives from now on waits for the end of this fade.
        changePending = false;
        PlanStages();
        fade.Set(false, 1, 0.05f, Pace::EverySample);
        fading = true;
    } else if (fade.IsResting()) {
        ApplyStages();
        fade.Jump(0);
        fading = false;
    }
}

void Diffuser::Reset() {
    for (auto& stage : stages)
        std::fill(stage.ring.begin(), stage.ring.end(), 0.f);
    lows.state = 0;
    if (changePending || fading)
        Change(true);
    fading = false;
    fade.Jump(0);
}

} // namespace DSP::Valdor
