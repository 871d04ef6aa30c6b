/*
 * Computes a gain for each sample from the sound's own level and multiplies the audio by it. Each
 * channel's level goes through one of two detectors, then four envelope followers, whose ratios
 * become an attack and a sustain weight; these blend the two gains, which may be smoothed once
 * more. Parameter callbacks turn times and decibels into the coefficients and factors that all
 * channels share, while detectors, followers and delay lines are kept per channel. The audio is
 * delayed only after its level has been read, so the gain runs ahead of it.
 */
#include "DSP/Shared/TransientShaper/TransientShaper.h"

#include "DSP/Element/ElementHost.h"
#include "DSP/Primitives/Filter/Enveloper.h"
#include "DSP/Primitives/Filter/PeakLevelDetector.h"
#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Shared/TransientShaper/EnvelopeFollowers.h"
#include "DSP/Shared/TransientShaper/FixedDelayLine.h"
#include "DSP/Shared/TransientShaper/ShapeWeights.h"
#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace DSP::Shared::TransientShaper {

namespace {

// The size of the stack buffers in ProcessChunk, which must not be given more frames than this.
constexpr std::uint32_t chunkFrames = 128;

// The smoothing time is passed on in samples: 5 ms at 48 kHz is 240.
float toCoefficient(float milliseconds, float sampleRate) {
    return ToSmoothingCoefficient(milliseconds * 0.001f * sampleRate);
}

// Within the hold time a peak falls to 63 %.
float toPeakDecay(float holdTime, float sampleRate) {
    // For 0.01 s at 48 kHz this is the 480th root of 0.632, about 0.99904.
    return static_cast<float>(std::pow(0.63212055882855767, 1.0 / (holdTime * sampleRate)));
}

// Indexes the coefficients, the followers and the buffers in ProcessChunk alike, so envelopeCount
// has to stay last.
enum Envelope { TransientFast, TransientSlow, SustainFast, SustainSlow, envelopeCount };

struct Channel {
    explicit Channel(std::uint32_t lookaheadFrames) : lookahead(lookaheadFrames) {}

    // Leaves the followers and the delayed audio alone, so a change of detection mode doesn't cut
    // the sound that is still in the delay line.
    void ResetDetectors() {
        enveloper.Reset();
        peakDetector.envelope = 0;
    }

    // The peak detector's decay survives, as it comes from a parameter and not from the audio.
    void Reset() {
        ResetDetectors();
        envelopes.Reset();
        postShape.Reset();
        lookahead.Clear();
    }

    Enveloper enveloper;
    PeakLevelDetector peakDetector;
    EnvelopeFollowers<envelopeCount> envelopes;
    EnvelopeFollowers<1> postShape;
    FixedDelayLine lookahead;
};

} // namespace

struct TransientShaper::Impl : Platform::InLargePages {
    explicit Impl(TransientShaper& element);

    void RegisterParams();
    void UpdateEnvelopeTimes();
    void UpdateLookahead(bool enabled);
    void ProcessChunk(Channel& channel, std::uint32_t frames, float* samples);

    TransientShaper& self;
    // Declared before lookaheadFrames, and that before channels, because members are initialised
    // in this order and each needs the one before.
    const float sampleRate;
    const std::uint32_t lookaheadFrames;

    // Indexed by Param, so the slots of the switches and of the detection mode stay 0.
    std::array<float, MaxSustain + 1> values{}; // of the parameters that are numbers
    bool lookaheadEnabled = true;
    bool overlapsSustain = false;
    bool shapesGain = false;
    unsigned detectionMode = 0;

    float attackGain = 1, sustainGain = 1; // linear
    FollowerCoefficients<envelopeCount> envelopeTimes{};
    FollowerCoefficients<1> postShapeTimes{};
    std::vector<Channel> channels;
};

// The lookahead is rounded to whole samples: 3 ms is 144 at 48 kHz and 132 at 44.1 kHz. Every
// channel begins as a copy of one prototype.
TransientShaper::Impl::Impl(TransientShaper& element)
    : self(element),
      sampleRate(element.GetSampleRate()),
      lookaheadFrames(static_cast<std::uint32_t>(std::lround(sampleRate * 0.003f))),
      channels(element.GetChannelCount(), Channel(lookaheadFrames)) {}

// The registrations keep pointers into this object and callbacks that capture it, so it must not
// move while the element lives.
void TransientShaper::Impl::RegisterParams() {
    // Ignores its argument and reads values instead, so a new value has to be stored there before
    // the callback runs.
    const auto updateTimes = [this](float) { UpdateEnvelopeTimes(); };
    const auto registerFloat = [this](Param param, const char* id, value_range<float> range, float initial,
                                      Setter<float> apply = {}) {
        self.RegisterParam(param, id, range, initial, &values[param], std::move(apply));
    };

    registerFloat(AttackGain, "Attack Gain", {-50, 50}, 0,
                  [this](float dB) { attackGain = float(Util::FromDecibels(dB)); });
    registerFloat(SustainGain, "Sustain Gain", {-50, 50}, 0,
                  [this](float dB) { sustainGain = float(Util::FromDecibels(dB)); });
    registerFloat(TransientFastAttack, "Transient Fast Attack", {0.01f, 8}, 5, updateTimes);
    registerFloat(TransientFastRelease, "Transient Fast Release", {1, 2000}, 30, updateTimes);
    registerFloat(TransientSlowAttack, "Transient Slow Attack", {2.5f, 200}, 100, updateTimes);
    registerFloat(TransientSlowRelease, "Transient Slow Release", {5, 2000}, 30, updateTimes);
    registerFloat(SustainFastAttack, "Sustain Fast Attack", {0.01f, 200}, 5, updateTimes);
    registerFloat(SustainFastRelease, "Sustain Fast Release", {5, 400}, 30, updateTimes);
    registerFloat(SustainSlowAttack, "Sustain Slow Attack", {0.01f, 200}, 100, updateTimes);
    registerFloat(SustainSlowRelease, "Sustain Slow Release", {100, 10000}, 30, updateTimes);
    self.RegisterParam(EnableLookahead, "Enable Lookahead", true, &lookaheadEnabled,
                       [this](bool enabled) { UpdateLookahead(enabled); });
    // In seconds, unlike the other times, so it isn't scaled by 0.001.
    registerFloat(PeakHoldTime, "Peak Hold Time", {0.001f, 0.1f}, 0.01f, [this](float seconds) {
        for (Channel& channel : channels) {
            channel.peakDetector.decay = toPeakDecay(seconds, sampleRate);
            channel.peakDetector.envelope = 0;
        }
    });
    // Both detectors are cleared, since the one being switched to still holds the level from when
    // it last ran.
    self.RegisterParam(EnvelopeDetectionMode, "Envelope Detection Mode", {0, 1}, 0,
                       {"Enveloper (Like Brastow 2)", "Peak Hold (Like Corvane)"}, &detectionMode,
                       [this](unsigned) { std::ranges::for_each(channels, &Channel::ResetDetectors); });
    registerFloat(SustainOverlap, "Sustain Overlap", {0.01f, 10}, 1, updateTimes);
    self.RegisterParam(UseSustainOverlap,
                       "Use Sustain Overlap (Overrides all sustain envelope parameters like \"Sustain Fast "
                       "Attack\")",
                       false, &overlapsSustain, [this](bool) { UpdateEnvelopeTimes(); });
    registerFloat(PostShapeAttack, "Post Shape Attack", {0.001f, 200}, 0.01f,
                  [this](float ms) { postShapeTimes.attack[0] = toCoefficient(ms, sampleRate); });
    registerFloat(PostShapeRelease, "Post Shape Release", {0.001f, 2000}, 0.01f,
                  [this](float ms) { postShapeTimes.release[0] = toCoefficient(ms, sampleRate); });
    // While shaping is off the follower stands still and would resume from an old gain. From 0
    // instead, the gain climbs to its level at the speed of the post shape attack.
    self.RegisterParam(PostGainShaping, "Post Gain Shaping", false, &shapesGain, [this](bool) {
        for (Channel& channel : channels)
            channel.postShape.Reset();
    });
    // These four need no callback, as ProcessChunk builds its weight ranges from values each time.
    registerFloat(MinTransience, "Min Transience", {0.25f, 1.9f}, 1.9f);
    registerFloat(MaxTransience, "Max Transience", {1, 10}, 2.5f);
    registerFloat(MinSustain, "Min Sustain", {0.25f, 1.9f}, 0.9f);
    registerFloat(MaxSustain, "Max Sustain", {1, 10}, 1.3f);
}

// Recomputes all eight coefficients whichever time has changed, because with overlap the sustain
// envelopes depend on the transient times too.
void TransientShaper::Impl::UpdateEnvelopeTimes() {
    const auto set = [this](Envelope envelope, float attack, float release) {
        envelopeTimes.attack[envelope] = toCoefficient(attack, sampleRate);
        envelopeTimes.release[envelope] = toCoefficient(release, sampleRate);
    };
    set(TransientFast, values[TransientFastAttack], values[TransientFastRelease]);
    set(TransientSlow, values[TransientSlowAttack], values[TransientSlowRelease]);
    // Relies on Param listing both groups in the same order: fast attack, fast release, slow
    // attack, slow release. With an overlap of 2, transient attacks of 5 and 100 ms give sustain
    // attacks of 10 and 200 ms.
    const std::size_t first = overlapsSustain ? TransientFastAttack : SustainFastAttack;
    const float stretch = overlapsSustain ? values[SustainOverlap] : 1;
    set(SustainFast, values[first] * stretch, values[first + 1] * stretch);
    set(SustainSlow, values[first + 2] * stretch, values[first + 3] * stretch);
}

void TransientShaper::Impl::UpdateLookahead(bool enabled) {
    // ProcessChunk stops running the delay line now, and what it holds would otherwise be heard
    // when lookahead comes back on.
    if (!enabled)
        for (Channel& channel : channels)
            channel.lookahead.Clear();
    // The switch moves the latency between 0 and lookaheadFrames.
    if (self.NotifiesHost())
        self.GetElementHost()->LatencyChanged(ElementThreadID::Audio);
}

void TransientShaper::Impl::ProcessChunk(Channel& channel, std::uint32_t frames, float* samples) {
    // Holds the detected level at first, and the gain once the weights are known.
    std::array<float, chunkFrames> gain;
    if (detectionMode == 0)
        channel.enveloper.Process(frames, samples, gain.data());
    else
        channel.peakDetector.Process(frames, &samples, gain.data());

    std::array<std::array<float, chunkFrames>, envelopeCount> envelopes;
    for (std::uint32_t i = 0; i < frames; ++i) {
        // Refers to the followers' own state, which the next step overwrites, so the values are
        // copied out, one array per envelope as ComputeWeights reads them.
        const auto& current = channel.envelopes.Step(envelopeTimes, gain[i]);
        for (std::size_t e = 0; e < envelopeCount; ++e)
            envelopes[e][i] = current[e];
    }

    // An attack is where the fast envelope runs ahead, sustain where the slow one stays above it.
    auto& attack = envelopes[TransientFast];
    auto& sustain = envelopes[SustainSlow];
    // The weights replace the fast envelope in place. That is harmless to the sustain weights,
    // which come from the other pair.
    ShapeWeightRange(values[MinTransience], values[MaxTransience])
        .ComputeWeights(frames, attack.data(), envelopes[TransientSlow].data(), attack.data());
    ShapeWeightRange(values[MinSustain], values[MaxSustain])
        .ComputeWeights(frames, sustain.data(), envelopes[SustainFast].data(), sustain.data());
    // A weight of 0 leaves a factor at 1, a weight of 1 applies the whole gain. With attackGain 2,
    // an attack weight of 0.5 and no sustain weight, the gain is 1.5.
    for (std::uint32_t i = 0; i < frames; ++i)
        gain[i] = (1 + attack[i] * (attackGain - 1)) * (1 + sustain[i] * (sustainGain - 1));
    if (shapesGain)
        for (std::uint32_t i = 0; i < frames; ++i)
            gain[i] = channel.postShape.Step(postShapeTimes, gain[i])[0];

    // Has to come after detection and before the multiplication: the gain from the newest input
    // then meets audio that is lookaheadFrames older.
    if (lookaheadEnabled)
        channel.lookahead.Process(frames, samples);
    for (std::uint32_t i = 0; i < frames; ++i)
        samples[i] *= gain[i];
}

TransientShaper::TransientShaper(ElementHost* host, float sampleRate, ChannelConfig config)
    : ElementDispatcher(host, "TransientShaper", config, {}, sampleRate),
      impl(std::make_unique<Impl>(*this)) {
    // Waits until impl is set, since this class's overrides go through it.
    impl->RegisterParams();
    CommitParamRegistrations();
}

// Defined here, where Impl is complete, as unique_ptr needs that to delete it.
TransientShaper::~TransientShaper() = default;

// Clears the signal state alone; parameter values and coefficients stay.
void TransientShaper::Reset() { std::ranges::for_each(impl->channels, &Channel::Reset); }

// A block of 300 frames runs as chunks of 128, 128 and 44, with each channel's state carried from
// one to the next.
void TransientShaper::ProcessImpl(std::uint32_t frames, float* const* channels) {
    for (std::uint32_t done = 0; done < frames; done += chunkFrames)
        for (std::size_t c = 0; c < impl->channels.size(); ++c)
            impl->ProcessChunk(impl->channels[c], std::min(chunkFrames, frames - done), channels[c] + done);
}

// Feeds just the delay line, so the next block begins with the audio that was skipped. Detectors
// and followers stay as they were.
void TransientShaper::Skip(std::uint32_t frames, const float* const* channels) {
    for (std::size_t c = 0; c < impl->channels.size(); ++c)
        impl->channels[c].lookahead.Push(frames, channels[c]);
}

// Asks for the parameter as the given side sees it, rather than reading lookaheadEnabled.
std::uint32_t TransientShaper::GetLatencyImpl(ElementThreadID side) const {
    return GetParam<bool>(side, EnableLookahead) ? impl->lookaheadFrames : 0;
}

// Doesn't depend on the switch, so it still holds when lookahead is turned on later.
std::uint32_t TransientShaper::GetMaxLatencyImpl() const { return impl->lookaheadFrames; }

} // namespace DSP::Shared::TransientShaper
