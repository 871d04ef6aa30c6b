/*
 * Moves a chain of stages from one set of delays and gains to another. The setters record the mode
 * or size and either apply it at once or leave a request. ContinueChange() takes the request up
 * between blocks, plans the next delays and gains, and makes them current when a crossfade of 50
 * ms has ended; the kernel that runs the stages does the fading meanwhile.
 */
#include "DSP/Valdor/Diffuser.h"

#include "DSP/Valdor/Limits.h"
#include "DSP/Valdor/Variants.h"

#include <algorithm>

namespace DSP::Valdor {

namespace {

Diffuser::Modes GetReverbModes(unsigned channel) {
    Diffuser::Modes modes;
    for (const auto& variant : variantSettings)
        modes[unsigned(modes.size())] = {variant.diffusionLengths[channel], variant.diffusionGains};
    return modes;
}

} // namespace

Diffuser::Diffuser(unsigned channel, float sampleRate) : Diffuser(GetReverbModes(channel), sampleRate) {}

Diffuser::Diffuser(Modes ownModes, float sampleRate)
    : modes(std::move(ownModes)), ratio(sampleRate / referenceRate), fade(sampleRate) {
    for (unsigned k = 0; k < stageCount; ++k) {
        std::int64_t longest = 0;
        for (const auto& [number, candidate] : modes)
            longest = std::max(longest, candidate.lengths[k]);
        // Room for the longest delay at the largest size, so that later changes don't have to
        // allocate.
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
    const auto found = modes.find(mode);
    const auto [lengths, gains] = found == modes.end() ? Mode() : found->second;
    for (unsigned k = 0; k < stageCount; ++k) {
        const auto scaled = std::int64_t(float(lengths[k]) * size);
        // At least 1, so that a length of 0 still reads a sample written earlier.
        stages[k].nextDelay = std::max(std::uint32_t(ratio * float(scaled) + 0.5f), 1u);
        stages[k].nextGain = gains[k];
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
        // The weight is 1 here, so the next delays are what already sounds; once they are current,
        // the weight can go back to 0 without a jump.
        ApplyStages();
        fade.Jump(0);
        fading = false;
    }
}

void Diffuser::Reset() {
    for (auto& stage : stages)
        std::fill(stage.ring.begin(), stage.ring.end(), 0.f);
    lows.state = 0;
    // Plans again from the recorded mode and size, which also covers a request made during the
    // fade.
    if (changePending || fading)
        Change(true);
    fading = false;
    fade.Jump(0);
}

} // namespace DSP::Valdor
