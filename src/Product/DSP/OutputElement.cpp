#include "Product/DSP/OutputElement.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace OrvelReverb {

namespace {

// In seconds.
constexpr float mixTime = 0.002f; // short enough to be felt as at once
constexpr float glideTime = 0.01f;

} // namespace

OutputElement::OutputElement(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, Options{}, sampleRate),
      mixRamp(static_cast<std::uint32_t>(std::lround(mixTime * sampleRate))),
      outputGain{.coefficient = DSP::ToSmoothingCoefficient(glideTime * sampleRate)} {
    RegisterParams(*this, GetParamList());
    CommitParamRegistrations();
    EnableDryPath(true);
}

const DSP::ElementParamRegistrationData::List<OutputElement>& OutputElement::GetParamList() {
    using namespace DSP::ElementParamRegistrationData;
    using enum DSP::ParamPersistence;
    static const List<OutputElement> params{
        FloatParamData<OutputElement>{
            .id = "DryWetMix",
            .apply = [](OutputElement& self, float percent) { self.SetMix(percent / 100); },
            .defaultValue = 50,
            .info = {.label = "%"},
            .range = {0, 100}},
        BoolParamData<OutputElement>{.id = "GlobalBypass", .info = {.hostNumber = 0}},
        FloatParamData<OutputElement>{
            .id = "OutputGain",
            .apply = [](OutputElement& self, float gain) { self.SetOutputGain(gain); },
            .defaultValue = 0,
            .info = {.label = "dB"},
            .range = {-60, 10}},
        BoolParamData<OutputElement>{.id = "ProcessDryPowerSpectrum", .info = {.persistence = None}},
    };
    return params;
}

void OutputElement::JumpToMix() {
    mixRamp.Finish();
    mixJumps = true;
}

void OutputElement::SetMix(float newWet) {
    formerWet = GetWet();
    wet = newWet;
    if (!mixJumps)
        mixRamp.Start();
}

// So many frames from now, while the mix fades.
float OutputElement::GetWet(std::uint32_t ahead) const {
    return mixRamp.GetRest() == 0 ? wet : formerWet + (wet - formerWet) * mixRamp.GetValue(ahead);
}

void OutputElement::SetOutputGain(float decibels) {
    outputGain.target = static_cast<float>(Util::FromDecibels(decibels));
    if (outputGainJumps)
        outputGain.current = outputGain.target;
}

void OutputElement::Reset() {
    JumpToMix();
    outputGain.Reset();
    dryInput = {};
}

void OutputElement::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (IsFullyDry()) {
        mixRamp.Finish(); // unheard
        return;
    }
    if (dryInput.IsEmpty())
        return;
    const auto dry = std::exchange(dryInput, {});
    mixJumps = outputGainJumps = false;
    const auto fading = std::min(frames, mixRamp.GetRest());
    const float dryGain = 1 - wet;
    const auto start = outputGain;
    for (std::uint32_t c = 0; c < GetChannelCount(); ++c) {
        float* const samples = channels[c];
        if (dry.GetChannelCount() == GetChannelCount() && dry.GetFrames() == frames) {
            const float* const drySamples = dry.GetChannel(c);
            for (std::uint32_t i = 0; i < fading; ++i) {
                const float share = GetWet(i);
                samples[i] = drySamples[i] * (1 - share) + samples[i] * share;
            }
            for (std::uint32_t i = fading; i < frames; ++i)
                samples[i] = drySamples[i] * dryGain + samples[i] * wet;
        }
        // Every channel glides in the same way.
        outputGain = start;
        if (start.current != start.target)
            for (std::uint32_t i = 0; i < frames; ++i)
                samples[i] *= outputGain.Advance();
        else if (start.current != 1)
            for (std::uint32_t i = 0; i < frames; ++i)
                samples[i] *= start.current;
    }
    mixRamp.Advance(frames);
}

} // namespace OrvelReverb
