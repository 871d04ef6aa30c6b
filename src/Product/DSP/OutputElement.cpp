/*
 * Blends the processed block with a dry one handed over beforehand, applies one gain to both, and
 * crossfades to the plain dry signal on a bypass. SetDryInput has to be called before each block
 * that is to be mixed, as ProcessImpl takes the view and leaves an empty one behind. Parameter
 * changes set targets, towards which Mix glides sample by sample; only before a first mixed block
 * may they jump.
 */
#include "Product/DSP/OutputElement.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "VyxBase/Util/Decibels.h"

#include <cmath>
#include <utility>

namespace OrvelReverb {

namespace {

// In seconds.
constexpr float mixTime = 0.002f; // short enough to feel immediate
constexpr float glideTime = 0.01f;
constexpr float bypassTime = 0.01f;

} // namespace

OutputElement::OutputElement(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, Options{}, sampleRate),
      wet(mixTime * sampleRate),
      outputGain{.coefficient = DSP::ToSmoothingCoefficient(glideTime * sampleRate)},
      fader(GetChannelCount(), static_cast<std::uint32_t>(std::lround(bypassTime * sampleRate))) {
    RegisterParams(*this, GetParamList());
    CommitParamRegistrations();
}

const DSP::ElementParamRegistrationData::List<OutputElement>& OutputElement::GetParamList() {
    using namespace DSP::ElementParamRegistrationData;
    using enum DSP::ParamPersistence;
    // The order must match the enum Param, whose values serve as indices. GlobalBypass needs no
    // apply function, because ProcessImpl asks for its value in each block that it mixes.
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
    // Nothing has been heard yet that the new share would have to glide away from.
    if (mixJumps)
        wet.Reset();
}

void OutputElement::SetOutputGain(float decibels) {
    outputGain.target = static_cast<float>(Util::FromDecibels(decibels));
    if (outputGainJumps)
        outputGain.current = outputGain.target;
}

bool OutputElement::IsBypassed() const {
    return !IsActive(DSP::ElementThreadID::Audio) || GetElementHost()->IsHostBypassing();
}

// Lets the mix jump again but leaves outputGainJumps as it is, so once a block has been mixed,
// gain changes glide even after a reset.
void OutputElement::Reset() {
    wet.Reset();
    mixJumps = true;
    outputGain.Reset();
    dryInput = {};
    fader.Reset(!IsActive(DSP::ElementThreadID::Audio));
}

void OutputElement::ProcessImpl(std::uint32_t frames, float* const* channels) {
    // Taken and cleared at once, so that a block without a new dry input fails the check below and
    // passes unchanged, instead of being mixed with old samples.
    const auto dry = std::exchange(dryInput, {});
    if (dry.GetFrames() != frames || dry.GetChannelCount() != GetChannelCount())
        return;
    fader.SetBypassed(IsBypassed());
    // When the fader is fully dry the mix wouldn't be heard. Without Mix, the share and the gain
    // stand still until the bypass ends.
    if (!fader.IsDry())
        Mix(dry, channels);
    fader.Process(frames, dry.GetChannelPointers(), channels);
}

void OutputElement::Mix(const DSP::MultichannelBufferView<const float>& dry, float* const* channels) {
    const std::uint32_t frames = dry.GetFrames();
    mixJumps = outputGainJumps = false;
    for (std::uint32_t from = 0, to = 0; from < frames; from = to) {
        // One sample at a time while something moves, then the rest at once.
        to = wet.IsResting() && outputGain.IsResting() ? frames : from + 1;
        // Both advance once a pass. With a wet share of 0.25 and a gain of 2, a dry 0.4 and a wet
        // 0.8 become 2 * (0.3 + 0.2) = 1.
        const float wetShare = wet.Advance(), dryShare = 1 - wetShare, gain = outputGain.Advance();
        for (std::uint32_t c = 0; c < GetChannelCount(); ++c) {
            const float* const drySamples = dry.GetChannel(c);
            float* const samples = channels[c];
            for (std::uint32_t i = from; i < to; ++i)
                samples[i] = gain * (drySamples[i] * dryShare + samples[i] * wetShare);
        }
    }
}

} // namespace OrvelReverb
