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
    const bool fits = dry.GetChannelCount() == GetChannelCount() && dry.GetFrames() == frames;
    std::uint32_t glided = 0;
    for (; fits && glided < frames && !wet.IsResting(); ++glided) {
        const float share = wet.Advance();
        for (std::uint32_t c = 0; c < GetChannelCount(); ++c)
            channels[c][glided] = dry.GetChannel(c)[glided] * (1 - share) + channels[c][glided] * share;
    }
    const float wetShare = wet.GetCurrent(), dryShare = 1 - wetShare;
    const auto start = outputGain;
    for (std::uint32_t c = 0; c < GetChannelCount(); ++c) {
        float* const samples = channels[c];
        if (fits) {
            const float* const drySamples = dry.GetChannel(c);
            for (std::uint32_t i = glided; i < frames; ++i)
                samples[i] = drySamples[i] * dryShare + samples[i] * wetShare;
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
}

} // namespace OrvelReverb
