/*
 * Runs each block through a chain of elements in place, while a delayed copy of the input is kept
 * for the mix at the end. The output element runs twice: first with an empty block, because its
 * bypass state steers the stages, and after them with the audio and the dry signal. Before that
 * mix, a meter compares the wet signal with the dry one or with received spectra. Elements can be
 * absent from the set, so each is looked up and tested before use.
 */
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

// The index under which an element takes the global bypass. Reverb has a numbering of its own, in
// which GlobalBypass is 0.
template <typename Element>
constexpr std::uint32_t globalBypassIndex = Element::GlobalBypass;
template <>
constexpr std::uint32_t globalBypassIndex<Reverb> = 0;

// Spectra travel with the lower half of their position only. Of all positions that fit, theirs is the one
// nearest to that of the block.
std::int64_t WidenPosition(std::int32_t lowerHalf, std::int64_t blockPosition) {
    // The unsigned difference wraps round, and read as signed it's the shortest way to go. At
    // block position 4294967312 a lower half of -16 gives -32, and so position 4294967280.
    const auto distance = static_cast<std::uint32_t>(lowerHalf) - static_cast<std::uint32_t>(blockPosition);
    return blockPosition + static_cast<std::int32_t>(distance);
}

} // namespace

Transform::Transform(DSP::ElementHost* host, DSP::ChannelConfig config, float sampleRate)
    : StudioTransformBase({"DSP/AutomatableParamList.txt"}), set(host) {
    SetupParameters(config, sampleRate);
}

void Transform::Setup(DSP::ChannelConfig config, float sampleRate) {
    StudioTransformBase::Setup(config, sampleRate);
    // Each setup replaces the dry path, and with it the audio it held.
    dryPath.emplace(DSP::GetChannelCount(config), sampleRate, set.GetHost()->GetMaxBlockSize());
}

void Transform::OnReset() {
    StudioTransformBase::OnReset();
    // Needs a setup before, which creates the dry path.
    dryPath->Reset();
}

void Transform::ProcessAudio(std::uint32_t frames, float* const* channels) {
    // Some of the host's layouts have no channels: then the elements only run their commands.
    if (DSP::GetChannelCount(GetChannelConfig()) == 0)
        channels = nullptr;
    auto* const output = set.Get<OutputElement>(ElementSlot::OutputElement);
    if (output)
        output->Process(0, nullptr); // runs its commands: all elements have to hear of a bypass at once
    const bool bypassed = output && output->IsBypassed();
    // The dry signal is delayed by as much as the stages together, so that it lines up with the
    // wet one in the mix. It has to be pushed before the stages overwrite the channels.
    dryPath->SetDelay(GetLatencySum());
    dryPath->Push(frames, channels);

    if (ProcessStage<OrvelReverbEqualizer>(ElementSlot::PreEqualizer, bypassed, frames, channels))
        ProcessElement(ElementSlot::PreEqualizerSmoothAudioStreamer, frames, channels);
    ProcessStage<Shaper>(ElementSlot::Shaper, bypassed, frames, channels);
    ProcessStage<Reverb>(ElementSlot::Reverb, bypassed, frames, channels);
    // The dry block has to be handed over before the equaliser processes.
    if (auto* const equalizer = set.Get<OrvelReverbEqualizer>(ElementSlot::PostEqualizer))
        equalizer->SetDryInput(dryPath->GetBlock());
    if (ProcessStage<OrvelReverbEqualizer>(ElementSlot::PostEqualizer, bypassed, frames, channels))
        ProcessElement(ElementSlot::PostEqualizerSmoothAudioStreamer, frames, channels);

    // At this point the channels still hold the wet signal alone; the output mixes in the dry one
    // afterwards.
    MeasureMasking(frames, channels);
    if (output) {
        output->SetDryInput(dryPath->GetBlock());
        output->Process(frames, channels);
    }
    ProcessElement(ElementSlot::SmoothAudioStreamer, frames, channels);
}

std::uint32_t Transform::GetLatencySum() const {
    std::uint32_t sum = 0;
    for (const auto slot : delayingElements)
        if (const auto* const element = set.Get<DSP::Element>(slot))
            sum += element->GetLatency(ElementThreadID::Audio);
    return sum;
}

void Transform::ProcessElement(ElementSlot slot, std::uint32_t frames, float* const* channels) const {
    if (auto* const element = set.Get<DSP::Element>(slot))
        element->Process(frames, channels);
}

// The global bypass is the output's; the stages follow it.
template <typename Element>
bool Transform::ProcessStage(ElementSlot slot, bool bypassed, std::uint32_t frames,
                             float* const* channels) const {
    auto* const element = set.Get<Element>(slot);
    if (!element)
        return false;
    // Set before Process, so that the bypass applies to this very block.
    element->SetParam(ElementThreadID::Audio, globalBypassIndex<Element>, bypassed);
    element->Process(frames, channels);
    return true;
}

// Measures how much the reverberation hides the dry signal, or that of another instance.
void Transform::MeasureMasking(std::uint32_t frames, float* const* channels) {
    auto* const meter = set.Get<DSP::Meter::MaskingMeterWrapper>(ElementSlot::MaskingMeter);
    if (!meter)
        return;
    const auto* const output = set.Get<OutputElement>(ElementSlot::OutputElement);
    const bool withDry =
        output && output->GetParam<bool>(ElementThreadID::Audio, OutputElement::ProcessDryPowerSpectrum);
    // What was measured against one kind of spectrum is no use against the other, so a change of
    // mode starts the meter afresh.
    if (std::exchange(comparesWithDry, withDry) != withDry)
        meter->ResetProcessingState();
    if (withDry)
        AddDrySpectrum(*meter, frames);
    else
        AddReceivedSpectra(*meter);
    meter->Process(frames, channels);
    meter->Advance(frames);
}

void Transform::AddDrySpectrum(DSP::Meter::MaskingMeterWrapper& meter, std::uint32_t frames) {
    auto* const spectrum = set.Get<DSP::Meter::PowerSpectrum>(ElementSlot::DryPowerSpectrum);
    if (!spectrum)
        return;
    spectrum->Process(frames, dryPath->GetChannels());
    // Without a position from the host the dry spectrum can't be placed in time and is left out.
    if (const auto position = set.GetHost()->GetSamplePosition())
        meter.AddOtherSpectrum(*position, frames, spectrum->GetPower());
}

void Transform::AddReceivedSpectra(DSP::Meter::MaskingMeterWrapper& meter) {
    auto* const receiver = set.GetPowerSpectrumReceiver().get();
    // Forgetting the sender makes the next spectrum count as one from a new sender, even if it's
    // the same, and so resets the meter.
    if (!receiver || !receiver->IsActive()) {
        lastSpectrumSender.reset();
        return;
    }
    const auto position = set.GetHost()->GetSamplePosition().value_or(0);
    const auto add = [&](const IPC::PowerSpectrumReceiver::ReceivedSpectrum& received) {
        if (lastSpectrumSender != received.source) {
            lastSpectrumSender = received.source;
            meter.ResetProcessingState();
        }
        const auto& spectrum = received.spectrum;
        meter.AddOtherSpectrum(WidenPosition(spectrum.nSampleIdx, position), spectrum.uNumSamples,
                               std::span(spectrum.fPower).first(spectrum.uBins));
    };
    // Reads until nothing is left, as several spectra can arrive between two blocks.
    while (receiver->ReadSpectrum(add)) {
    }
}

} // namespace OrvelReverb
