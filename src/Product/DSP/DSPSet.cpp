/*
 * Tells the lazy-loading base which elements it can create, each with a name, a factory and a
 * fixed index, and makes the message client. Once the base is initialised, two parameters are set
 * that this product never leaves to chance. They are found by paths that begin with the names
 * given in the description.
 */
#include "Product/DSP/DSPSet.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "DSP/Meter/MaskingMeterWrapper.h"
#include "DSP/Meter/PowerSpectrum.h"
#include "DSP/Meter/SmoothAudioStreamer.h"
#include "IPC/Transport/MessageClient_SharedDataMux.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"
#include "Product/DSP/OutputElement.h"
#include "Product/DSP/Reverb/Reverb.h"
#include "Product/DSP/Shaper.h"

namespace OrvelReverb {

namespace {

using Equalizer = OrvelReverbEqualizer;

// The audio format given to the shared-data library, though this instance sends audio only in messages.
constexpr std::uint32_t channelCount = 2;
constexpr float announcedSampleRate = 44100;

// The name is used twice, for the slot and as the element's own. The index comes from the enum and
// not from the place in the list: OutputElement is listed third but gets 6.
template <typename Class, typename... Arguments>
DSP::LazyLoadingDSPSet::ElementSlot Slot(const char* name, ElementSlot slot, const Arguments&... arguments) {
    return {.name = name,
            .factory = DSP::LazyLoadingDSPSet::makeElementFactoryFunction<Class>(String(name), arguments...),
            .index = static_cast<std::uint32_t>(slot)};
}

// The enumerators brought in here hide classes of the same name, which is why Reverb, Shaper and
// others are written with their namespace below.
DSP::LazyLoadingDSPSet::Description Describe() {
    using namespace DSP::Meter;
    using enum ElementSlot;
    DSP::LazyLoadingDSPSet::Description description;
    description.elements = {
        Slot<OrvelReverb::Reverb>("Reverb", Reverb),
        Slot<MaskingMeterWrapper>("MaskingMeter", MaskingMeter),
        Slot<OrvelReverb::OutputElement>("OutputElement", OutputElement),
        Slot<Equalizer>("PreEqualizer", PreEqualizer, Equalizer::Options{Equalizer::Type::Pre}),
        Slot<Equalizer>("PostEqualizer", PostEqualizer, Equalizer::Options{Equalizer::Type::Post}),
        Slot<DSP::Meter::SmoothAudioStreamer>("SmoothAudioStreamer", SmoothAudioStreamer),
        Slot<OrvelReverb::Shaper>("Shaper", Shaper),
        Slot<DSP::Meter::SmoothAudioStreamer>("PreEqualizerSmoothAudioStreamer",
                                              PreEqualizerSmoothAudioStreamer),
        Slot<DSP::Meter::SmoothAudioStreamer>("PostEqualizerSmoothAudioStreamer",
                                              PostEqualizerSmoothAudioStreamer),
        Slot<PowerSpectrum>("DryPowerSpectrum", DryPowerSpectrum),
    };
    return description;
}

} // namespace

// The client is made once and the pointer to it is const, so it stays the same for the life of the
// set.
DSPSet::DSPSet(DSP::ElementHost* elementHost)
    : LazyLoadingDSPSet(elementHost, Describe()),
      messageClient(std::make_shared<IPC::MessageClient_SharedDataMux>(channelCount, std::nullopt,
                                                                       announcedSampleRate)) {}

void DSPSet::Initialize(float newSampleRate, DSP::ChannelConfig config) {
    // The base goes first, so that the fixed values are written after whatever it sets.
    LazyLoadingDSPSet::Initialize(newSampleRate, config);
    SetFixedParams();
}

void DSPSet::SetFixedParams() {
    // The part before the dot must match the name of a slot in Describe. A parameter that isn't
    // found is skipped.
    if (auto* invert = GetBoolParam("MaskingMeter.Invert Source & Masker"))
        invert->Set(true);
    if (auto* mode = GetEnumParam("DryPowerSpectrum.Compute power spectrum mode"))
        mode->Set(DSP::Meter::PowerSpectrum::always);
}

} // namespace OrvelReverb
