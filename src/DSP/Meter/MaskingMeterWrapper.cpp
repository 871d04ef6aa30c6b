// Brings the spectra of both signals together and feeds the masking meter.
#include "DSP/Meter/MaskingMeterWrapper.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Element/StreamSync/DSPSyncManager.h"
#include "DSP/Meter/MaskingMeter.h"
#include "DSP/Meter/PowerSpectrum.h"
#include "DSP/Meter/SpectralSubtractor.h"
#include "VyxBase/Util/Decibels.h"

#include <array>

namespace DSP::Meter {

namespace {

// The synchroniser's streams.
enum Stream : std::uint32_t { ownStream, otherStream, streamCount };

// One stream can run ahead of the other by this many spectra at most, as a spectrum waits in the
// synchroniser for its partner.
constexpr std::uint32_t keptSpectra = 100;

// In ms; below 0 is for ever.
constexpr std::array<float, 3> holdTimes{400, 3000, -1};

} // namespace

// Members are initialised in the order of their declaration, and the meter, the subtractor and the
// synchroniser take their sizes from the spectrum, so it has to stay first.
struct MaskingMeterWrapper::Impl : Platform::InLargePages {
    Impl(MaskingMeterWrapper& owner, ElementHost* host, ChannelConfig config, float sampleRate)
        : spectrum(host, config, "Power Spectrum", sampleRate),
          meter(host, config, "Masking Meter", spectrum.GetFftSize(), spectrum.GetHopSize(), sampleRate,
                [this] { RegisterStreams(); }),
          subtractor(spectrum.GetFftSize(), sampleRate, 10),
          sync(keptSpectra, spectrum.GetFftSize() / 2 + 1, streamCount),
          gainStream(owner, "Estimated Gain of Masker in Source (dB)") {
        // Inserting keeps an entry that is already there, so if two streams shared a name, the
        // meter's would win over the spectrum's.
        for (const auto* offered : {&meter.GetNameMap(), &spectrum.GetNameMap()})
            streams.insert(offered->begin(), offered->end());
        streams.try_emplace(gainStream.GetName(), &gainStream);
    }

    void RegisterStreams();
    void UpdateComputeMode(bool active, ElementHost& host);
    // Returns false while there is nothing to measure.
    bool FeedMeter();

    PowerSpectrum spectrum;
    MaskingMeter meter;
    SpectralSubtractor subtractor;
    DSPSyncManager sync;     // fed only while the meter has subscribers
    bool hasStreams = false; // [main thread]
    MeterResultDelegate<SingleValueResult> gainStream;
    NameMap streams; // of the wrapper and its children

    // Values of parameters.
    bool subtracts = false;
    // Applied after the subtraction, so it swaps the roles in the meter only.
    bool inverts = false;
    bool isBypassed = false;
};

MaskingMeterWrapper::MaskingMeterWrapper(ElementHost* host, ChannelConfig config, String name,
                                         float sampleRate)
    : ElementDispatcher(host, std::move(name), config, {}, sampleRate),
      impl(std::make_unique<Impl>(*this, host, config, sampleRate)) {
    AddChild(impl->spectrum);
    AddChild(impl->meter);
    RegisterParameters();
    CommitParamRegistrations();
    // With blocks of one hop, each call of ProcessImpl goes with one step of the spectrum and
    // hands the synchroniser one hop's worth of samples.
    SetFixedBlockSize(impl->spectrum.GetHopSize());
}

// Defined here because the unique_ptr can delete Impl only where its type is complete.
MaskingMeterWrapper::~MaskingMeterWrapper() = default;

// Indices follow the order of the calls, so a parameter inserted in the middle shifts all later
// ones. They differ from the meter's own: its averaging mode is 9 there but 14 here.
void MaskingMeterWrapper::RegisterParameters() {
    std::uint32_t index = 0;
    const auto forward = [&](const char* id, ElementDispatcher& inner, const char* innerID) {
        RegisterForwardedParam(index++, id, &inner, innerID);
    };
    auto& meter = impl->meter;
    forward("Masking Mode", meter, "Masking Mode");
    forward("Fast Smoothing Attack", meter, "Fast Smoothing Speed Attack");
    forward("Fast Smoothing Release", meter, "Fast Smoothing Speed Release");
    forward("Slow Smoothing Attack", meter, "Slow Smoothing Speed Attack");
    forward("Slow Smoothing Release", meter, "Slow Smoothing Speed Release");
    // The ends of the range map to those of the meter's: -100 becomes -1 and 100 becomes 1.
    RegisterParam(index++, "Collision Sensitivity", {-100, 100}, 0, nullptr)
        .Bind(&meter, MaskingMeter::collisionSensitivity, -1, 1);
    // The choice is an index into holdTimes, so the labels must keep the order of that array. The
    // default, 1, gives 3000 ms; 2 gives -1, which holds for ever.
    RegisterParam(index++, "Collision Peak Hold Time [ms]", {0, holdTimes.size() - 1}, 1,
                  {"400 ms", "3000 ms", "Infinite"}, nullptr, [this](unsigned choice) {
                      impl->meter.SetParam(ElementThreadID::Audio, MaskingMeter::collisionHoldTime,
                                           holdTimes[choice]);
                      GetElementHost()->RequestHostParameterRefresh();
                  });
    forward("Clear Collisions On Toggle", meter, "Clear Collisions On Toggle");
    forward("Clear Collisions For Single Band On Toggle", meter,
            "Clear Collisions For Single Band On Toggle");
    // Acts on the signal that passes here only; the other one arrives as finished spectra.
    forward("Source Power Spectrum Gain", impl->spectrum, "Input Gain");
    RegisterParam(index++, "Enable Subtraction", false, &impl->subtracts);
    RegisterParam(index++, "Subtraction Mode", {0, 2}, 0, {"Power", "Linear", "Linear with Threshold"},
                  nullptr,
                  [this](unsigned mode) { impl->subtractor.SetMode(ToSpectralSubtractionMode(mode)); });
    RegisterParam(index++, "Use Estimated Gain in Subtraction", true, nullptr,
                  [this](bool use) { impl->subtractor.SetGainEstimation(use); });
    RegisterParam(index++, "Invert Source & Masker", false, &impl->inverts);
    forward("Partial Loudness Averaging Mode", meter, "Partial Loudness Averaging Mode");
    forward("Loudness Averaging Smoothing Time", meter, "Loudness Averaging Smoothing Time");
    forward("Scale Partial Loudness Average", meter, "Scale Partial Loudness Average");
    forward("Minimum Input Value for Scaling Partial Loudness Average", meter,
            "Minimum for Partial Loudness Average Scale");
    forward("Maximum Input Value for Scaling Partial Loudness Average", meter,
            "Maximum for Partial Loudness Average Scale");
    RegisterParam(index++, "Bypass Masking Calculation", false, &impl->isBypassed);
}

const Element::NameMap& MaskingMeterWrapper::GetNameMap() const { return impl->streams; }

void MaskingMeterWrapper::AddOtherSpectrum(std::int64_t position, std::uint32_t length,
                                           std::span<const float> power) {
    // Before the first subscription the synchroniser has no streams registered, so spectra that
    // come while nobody listens are dropped.
    if (impl->meter.HasSubscribers())
        impl->sync.Sync(otherStream, position, length, power);
}

void MaskingMeterWrapper::Advance(std::uint32_t frames) { impl->meter.Advance(frames); }

void MaskingMeterWrapper::ProcessImpl(std::uint32_t frames, float* const* channels) {
    // Read once, so that the compute mode and the decision to measure agree for the whole block
    // even if a subscriber comes or goes meanwhile.
    const bool isActive = impl->meter.HasSubscribers();
    impl->UpdateComputeMode(isActive, *GetElementHost());
    // Runs even when the meter is idle or bypassed, because the spectrum has streams and
    // subscribers of its own.
    impl->spectrum.Process(frames, channels);
    if (!isActive || impl->isBypassed)
        return;
    // The offset places this block within the host's: at position 48000 and offset 512, the
    // spectrum is filed under 48512.
    if (const auto position = GetElementHost()->GetSamplePosition())
        impl->sync.Sync(ownStream, *position + GetElementHost()->GetBlockOffset(), frames,
                        impl->spectrum.GetPower());
    // Consumed only once both spectra have been found; otherwise the one that came first stays and
    // waits for its partner.
    if (impl->FeedMeter())
        impl->sync.Consume(frames);
    impl->meter.Process(frames, channels);
}

// Called for subscribers only, as the spectra of the streams take a fifth of the memory of a plug-in
// instance, and most instances are never looked at.
void MaskingMeterWrapper::Impl::RegisterStreams() {
    if (hasStreams)
        return;
    // The meter calls this before it counts its first subscriber, so the audio thread, which
    // checks that count first, never syncs to an unregistered stream.
    sync.RegisterStream(ownStream);
    sync.RegisterStream(otherStream);
    hasStreams = true;
}

void MaskingMeterWrapper::Impl::UpdateComputeMode(bool active, ElementHost& host) {
    const unsigned mode = active ? PowerSpectrum::always : PowerSpectrum::whileSubscribed;
    // The meter needs the spectrum even if nobody subscribes to the spectrum's own streams.
    // Comparing first limits the host's refresh to actual changes instead of one per block.
    if (spectrum.GetParam<unsigned>(ElementThreadID::Audio, PowerSpectrum::computeModeParam) == mode)
        return;
    spectrum.SetParam(ElementThreadID::Audio, PowerSpectrum::computeModeParam, mode);
    host.RequestHostParameterRefresh();
}

bool MaskingMeterWrapper::Impl::FeedMeter() {
    auto own = sync.GetAlignedFrame(ownStream);
    auto other = sync.GetAlignedFrame(otherStream);
    if (own.empty() || other.empty())
        return false;
    if (subtracts) {
        const auto spectra = subtractor.Process(own, other);
        own = spectra.source;
        other = spectra.masker;
        // The function runs only if someone subscribes to the gain and a free result is left. A
        // gain of 1 is published as 0 dB.
        gainStream.Produce([this](SingleValueResult& result) {
            const float gain = subtractor.GetGain();
            Util::VectorToDecibels(1, &gain, &result.value);
        });
    }
    // Swapping after the subtraction leaves the subtractor's view unchanged: the signal that
    // passes here is its source in either case.
    if (inverts)
        std::swap(own, other);
    meter.SetSpectra(own, other);
    return true;
}

void MaskingMeterWrapper::Reset() {
    impl->meter.ResetProcessingState();
    impl->spectrum.ResetProcessingState();
    // Not a child element like the other two, so it is reset by its own call.
    impl->subtractor.Reset();
}

} // namespace DSP::Meter
