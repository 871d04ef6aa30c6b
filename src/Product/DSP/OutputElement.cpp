#include "Product/DSP/OutputElement.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "VyxBase/Util/Decibels.h"

#include <utility>

namespace OrvelReverb {

namespace {

// In seconds.
constexpr float mixTime = 0.002f; // short enough to be felt as at once
constexpr float glideTime = 0.01f;

} // namespace

OutputElement::OutputElement(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, Options{}, sampleRate),
      wet(mixTime * sampleRate),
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

void OutputElement::SetMix(float newWet) {
    wet.SetTarget(newWet);
    if (mixJumps)
        wet.Reset();
}

void OutputElement::SetOutputGain(float decibels) {
    outputGain.target = static_cast<float>(Util::FromDecibels(decibels));
    if (outputGainJumps)
        outputGain.current = outputGain.target;
}

void OutputElement::Reset() {
    wet.Reset();
    mixJumps = true;
    outputGain.Reset();
    dryInput = {};
}

void OutputElement::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (IsFullyDry() || dryInput.IsEmpty())
        return;
    const auto dry = std::exchange(dryInput, {});
    mixJumps = outputGainJumps = false;
    const auto firstWet = wet;
    const auto firstGain = outputGain;
    // Every channel glides in the same way.
    for (std::uint32_t c = 0; c < GetChannelCount(); ++c) {
        float* const samples = channels[c];
        if (dry.GetChannelCount() == GetChannelCount() && dry.GetFrames() == frames) {
            const float* const drySamples = dry.GetChannel(c);
            std::uint32_t i = 0;
            for (wet = firstWet; i < frames && !wet.IsResting(); ++i) {
                const float share = wet.Advance();
                samples[i] = drySamples[i] * (1 - share) + samples[i] * share;
            }
            const float share = wet.GetCurrent();
            const float dryShare = 1 - share;
            for (; i < frames; ++i)
                samples[i] = drySamples[i] * dryShare + samples[i] * share;
        }
        outputGain = firstGain;
        if (firstGain.current != firstGain.target)
            for (std::uint32_t i = 0; i < frames; ++i)
                samples[i] *= outputGain.Advance();
        else if (firstGain.current != 1)
            for (std::uint32_t i = 0; i < frames; ++i)
                samples[i] *= firstGain.current;
    }
}

} // namespace OrvelReverb
