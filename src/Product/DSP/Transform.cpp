#include "Product/DSP/Transform.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Meter/MaskingMeterWrapper.h"
#include "DSP/Meter/PowerSpectrum.h"
#include "IPC/Meters/PowerSpectrumReceiver.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"
#include "Product/DSP/OutputElement.h"
#include "Product/DSP/Reverb/Reverb.h"
#include "Product/DSP/Shaper.h"

#include <utility>

namespace OrvelReverb {

namespace {

using DSP::ElementThreadID;

constexpr ElementSlot delayingElements[] = {ElementSlot::PreEqualizer, ElementSlot::Shaper,
                                            ElementSlot::Reverb, ElementSlot::PostEqualizer};

template <typename Element>
constexpr std::uint32_t globalBypassIndex = Element::GlobalBypass;
template <>
constexpr std::uint32_t globalBypassIndex<Reverb> = 0;

// Instances tell each other only the low half of a position. The whole one is the nearest that has it.
std::int64_t Widen(std::int32_t low, std::int64_t nearby) {
    return nearby +
           static_cast<std::int32_t>(static_cast<std::uint32_t>(low) - static_cast<std::uint32_t>(nearby));
}

} // namespace

Transform::Transform(DSP::ElementHost* host, DSP::ChannelConfig config, float sampleRate)
    : StudioTransformBase({"DSP/AutomatableParamList.txt"}), set(host) {
    SetupParameters(config, sampleRate);
}

void Transform::Setup(DSP::ChannelConfig config, float sampleRate) {
    StudioTransformBase::Setup(config, sampleRate);
    dryPath.emplace(DSP::GetChannelCount(config), sampleRate, set.GetHost()->GetMaxBlockSize());
}

void Transform::OnReset() { dryPath->Reset(); }

void Transform::ProcessAudio(std::uint32_t frames, float* const* channels) {
    auto* const output = set.Get<OutputElement>(ElementSlot::OutputElement);
    const bool bypassed = output->GetParam<bool>(ElementThreadID::Audio, OutputElement::GlobalBypass);
    dryPath->SetDelay(GetLatencySum());
    dryPath->Push(frames, channels);

    ProcessStage<OrvelReverbEqualizer>(ElementSlot::PreEqualizer, bypassed, frames, channels);
    ProcessElement(ElementSlot::PreEqualizerSmoothAudioStreamer, frames, channels);
    ProcessStage<Shaper>(ElementSlot::Shaper, bypassed, frames, channels);
    ProcessStage<Reverb>(ElementSlot::Reverb, bypassed, frames, channels);
    set.Get<OrvelReverbEqualizer>(ElementSlot::PostEqualizer)->SetDryInput(dryPath->GetBlock());
    ProcessStage<OrvelReverbEqualizer>(ElementSlot::PostEqualizer, bypassed, frames, channels);
    ProcessElement(ElementSlot::PostEqualizerSmoothAudioStreamer, frames, channels);

    MeasureMasking(frames, channels);
    output->SetDryInput(dryPath->GetBlock());
    output->Process(frames, channels);
    ProcessElement(ElementSlot::SmoothAudioStreamer, frames, channels);
}

std::uint32_t Transform::GetLatencySum() const {
    std::uint32_t sum = 0;
    for (const auto slot : delayingElements)
        sum += set.Get<DSP::Element>(slot)->GetLatency(ElementThreadID::Audio);
    return sum;
}

void Transform::ProcessElement(ElementSlot slot, std::uint32_t frames, float* const* channels) const {
    set.Get<DSP::Element>(slot)->Process(frames, channels);
}

// The global bypass is the output's; the stages follow it.
template <typename Element>
void Transform::ProcessStage(ElementSlot slot, bool bypassed, std::uint32_t frames,
                             float* const* channels) const {
    auto* const element = set.Get<Element>(slot);
    element->SetParam(ElementThreadID::Audio, globalBypassIndex<Element>, bypassed);
    element->Process(frames, channels);
}

// How much the reverberation hides the dry signal, or that of another instance.
void Transform::MeasureMasking(std::uint32_t frames, float* const* channels) {
    auto& meter = *set.Get<DSP::Meter::MaskingMeterWrapper>(ElementSlot::MaskingMeter);
    const bool withDry = set.Get<OutputElement>(ElementSlot::OutputElement)
                             ->GetParam<bool>(ElementThreadID::Audio, OutputElement::ProcessDryPowerSpectrum);
    if (std::exchange(comparesWithDry, withDry) != withDry)
        meter.ResetProcessingState();
    if (withDry)
        AddDrySpectrum(meter, frames);
    else
        AddReceivedSpectra(meter);
    meter.Process(frames, channels);
}

void Transform::AddDrySpectrum(DSP::Meter::MaskingMeterWrapper& meter, std::uint32_t frames) {
    auto* const spectrum = set.Get<DSP::Meter::PowerSpectrum>(ElementSlot::DryPowerSpectrum);
    spectrum->Process(frames, dryPath->GetChannels());
    if (const auto position = set.GetHost()->GetSamplePosition())
        meter.AddOtherSpectrum(*position, frames, spectrum->GetPower());
}

void Transform::AddReceivedSpectra(DSP::Meter::MaskingMeterWrapper& meter) {
    auto* const receiver = set.GetPowerSpectrumReceiver().get();
    if (!receiver || !receiver->IsActive()) {
        lastSpectrumSender.reset();
        return;
    }
    const std::int64_t here = set.GetHost()->GetSamplePosition().value_or(0);
    const auto add = [&](const IPC::PowerSpectrumReceiver::ReceivedSpectrum& received) {
        if (lastSpectrumSender != received.source) {
            lastSpectrumSender = received.source;
            meter.ResetProcessingState();
        }
        const auto& spectrum = received.spectrum;
        meter.AddOtherSpectrum(Widen(spectrum.nSampleIdx, here), spectrum.uNumSamples,
                               std::span(spectrum.fPower).first(spectrum.uBins));
    };
    while (receiver->ReadSpectrum(add)) {
    }
}

} // namespace OrvelReverb
