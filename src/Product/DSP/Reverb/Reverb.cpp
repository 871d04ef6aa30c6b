/*
 * Runs the early reflections and two tails side by side on the same input, adds them up and
 * matches the sum to the level of the delayed dry signal. The Update methods turn parameters into
 * times, delays and levels for the sections, and keep the powers that the matcher needs in step
 * with them. A block first follows the host's tempo, then cleans and fades the input, and
 * overwrites the channels only after every section has read them. The modulation starts from a
 * seed that is saved with the state, or from a fixed one.
 */
#include "Product/DSP/Reverb/Reverb.h"

#include "Controller/NoteLength.h"
#include "DSP/Element/DSPCommand.h"
#include "DSP/Element/ElementHost.h"
#include "DSP/Primitives/BadSamples.h"
#include "DSP/Primitives/ScratchBuffer.h"
#include "DSP/Valdor/LevelGlide.h"
#include "DSP/Valdor/Limits.h"
#include "Product/DSP/Reverb/SeedCounter.h"
#include "Product/DSP/Reverb/TailTypes.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace OrvelReverb {

namespace {

constexpr float inputFadeTime = 0.01f; // s

constexpr DSP::LevelMatcher::Settings levelSettings{
    .referenceTime = 0.28f,
    .attackTime = 0.1f,
    .releaseTime = 0.8f,
    .gainTime = 0.2f,
    .threshold = 0.177827939f, // -15 dB
    .minSignal = 0.000316228f, // -70 dB
    .minRatio = 0.063095741f,  // -24 dB
    .maxRatio = 15.8489313f,   // 24 dB
    .referenceFromSilence = true,
    .sourceFallTime = DSP::Valdor::longestLevelGlide,
};

std::uint32_t ToSamples(float milliseconds, float sampleRate) {
    return static_cast<std::uint32_t>(std::lround(milliseconds / 1000 * sampleRate));
}

// The tempo is in quarter notes a minute.
float GetNoteSeconds(Controller::NoteRange notes, unsigned value, float tempo) {
    // The length is in quarter notes: a length of 1 at a tempo of 120 gives 1 / (2 / 1) = 0.5 s.
    return 1 / (tempo / 60 / Controller::GetNoteLength(notes, value));
}

// The power of a section at the level that the user has set.
float GetSetPower(bool bypassed, float level) {
    // A power rather than an amplitude, hence the division by 10: -3 dB gives about 0.5.
    return std::pow(10.f, (bypassed ? DSP::Valdor::silentLevel : level) / 10);
}

// The saved state: two little-endian numbers.
struct SavedSeed {
    static constexpr std::uint32_t size = 8;
    static constexpr std::uint32_t currentVersion = 1;

    // The version goes into bytes 0 to 3 and the seed into 4 to 7, lowest byte first on any
    // machine. The span must hold at least size bytes.
    static void Write(std::span<std::uint8_t> bytes, std::uint32_t seed) {
        for (unsigned i = 0; i < 4; ++i) {
            bytes[i] = std::uint8_t(currentVersion >> 8 * i);
            bytes[4 + i] = std::uint8_t(seed >> 8 * i);
        }
    }

    // 0 when there is none.
    static std::uint32_t Read(std::span<const std::uint8_t> bytes) {
        if (bytes.size() < size)
            return 0;
        // The top byte is made unsigned before the shift, as it would otherwise reach the sign bit
        // of an int.
        const auto number = [bytes](std::size_t at) {
            return bytes[at] | bytes[at + 1] << 8 | bytes[at + 2] << 16 | std::uint32_t(bytes[at + 3]) << 24;
        };
        // A state of another version counts as one without a seed.
        return number(0) == currentVersion ? number(4) : 0;
    }
};

} // namespace

// Seeds the tails after a state has been applied, so that ApplyExtraState needn't touch them
// itself. The seed is read when the command runs, not when it is posted, so of two states applied
// in quick succession the later one wins. The element must outlive the command.
class Reverb::PlantSeedsCommand : public DSP::DSPCommand {
public:
    explicit PlantSeedsCommand(Reverb& element) : reverb(element) {}

    bool Execute() override {
        // With a fixed seed the modulation needn't start over.
        if (!reverb.Get<bool>(GetParamIndex(ReverbGlobalParam::UseFixedSeed)))
            reverb.PlantSeeds();
        return false;
    }

private:
    Reverb& reverb;
};

Reverb::Reverb(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
    : ElementDispatcher(host, std::move(name), config, Options{}, sampleRate),
      seed(SeedCounter::GetShared().Take()),
      inputRamp(static_cast<std::uint32_t>(std::lround(inputFadeTime * sampleRate))),
      early(sampleRate),
      tails{DSP::Valdor::TailNetwork(sampleRate), DSP::Valdor::TailNetwork(sampleRate)},
      dryDelay(ToSamples(DSP::Valdor::longestPreDelay, sampleRate)),
      levelMatcher(sampleRate, levelSettings) {
    // The shapes of the tails and the width angle of the second are fixed here; no parameter sets
    // them.
    GetTail(ReverbTail::ReverbTailOne).SetShape(24);
    GetTail(ReverbTail::ReverbTailTwo).SetShape(54);
    GetTail(ReverbTail::ReverbTailTwo).SetWidthAngle(-11.25f);
    RegisterParams(*this, GetParamList());
    CommitParamRegistrations();
    EnableDryPath(true);
}

bool Reverb::IsActive(DSP::ElementThreadID side) const {
    return !GetParam<bool>(side, GetParamIndex(ReverbGlobalParam::GlobalBypass));
}

std::uint32_t Reverb::GetLatencyImpl(DSP::ElementThreadID) const { return GetMaxLatencyImpl(); }

// One block of the sections, whatever the parameters and the host's block size are.
std::uint32_t Reverb::GetMaxLatencyImpl() const { return DSP::Valdor::blockSize; }

// Seeds.

std::uint32_t Reverb::GetExtraStateSize() const { return SavedSeed::size; }

void Reverb::WriteExtraState(std::span<std::uint8_t> bytes) const { SavedSeed::Write(bytes, seed); }

// A seed of 0 reads back as none, so applying the default state keeps the seed that the element
// already has.
void Reverb::WriteDefaultExtraState(std::span<std::uint8_t> bytes) const { SavedSeed::Write(bytes, 0); }

void Reverb::ApplyExtraState(std::span<const std::uint8_t> bytes) {
    const std::uint32_t savedSeed = SavedSeed::Read(bytes);
    if (savedSeed == 0)
        return;
    SeedCounter::GetShared().KeepAbove(savedSeed);
    seed = savedSeed; // at once, since the state may be saved again before the next block
    PostCommand(new PlantSeedsCommand(*this));
}

void Reverb::PlantSeeds() {
    constexpr std::uint32_t fixedSeed = 42;
    const bool fixed = Get<bool>(GetParamIndex(ReverbGlobalParam::UseFixedSeed));
    const std::uint32_t first = fixed ? fixedSeed : seed.load();
    // Unsigned arithmetic wraps round, so any seed will do. In both pairs the second number lies
    // 0x7FFFF above the first: for 42 the second tail gets 0x80000029 and 0x80080028.
    GetTail(ReverbTail::ReverbTailOne).Seed(first, first + 0x7FFFF);
    GetTail(ReverbTail::ReverbTailTwo).Seed(first + 0x7FFFFFFF, first - 0x7FF80002);
}

// Processing.

std::uint32_t Reverb::GetOwnProcessingMemorySize() const {
    // The dry mean, a section's two channels and the sum of the sections, with some room to align them.
    const std::uint32_t frames = GetMaxBlockSize();
    // In bytes, and to be kept in step with the scratch buffers in ProcessImpl. For 512 frames and
    // two channels this is 6144 + 44 + 2 * 2056 = 10300, while the five buffers of 512 floats take
    // 10240.
    return 12 * frames + 44 + GetChannelCount() * (4 * frames + 8);
}

void Reverb::ProcessImpl(std::uint32_t frames, float* const* channels) {
    if (frames == 0)
        return;
    if (IsFullyDry()) {
        // The reset waits until the bypass has faded in, so that the tails aren't cut off while
        // they can still be heard. isEmptied is set after Reset, which clears it.
        if (std::exchange(resetPending, false)) {
            Reset();
            isEmptied = true;
        }
        return;
    }
    FollowTempo();
    if (std::exchange(isEmptied, false))
        inputRamp.Start();

    // With a single channel, left and right below are the same samples.
    const std::uint32_t used = std::min(GetChannelCount(), 2u);
    // Bad samples have to go before anything with a memory sees them: a NaN in a recursive filter
    // would never leave it.
    for (std::uint32_t c = 0; c < used; ++c)
        std::transform(channels[c], channels[c] + frames, channels[c], DSP::DropBadSample);
    FadeIn(frames, channels, used);
    const float* const left = channels[0];
    const float* const right = channels[used - 1];

    auto* const host = GetElementHost();
    const DSP::ScratchBuffer dry(host, frames), section(host, 2 * frames), sum(host, used * frames);
    // Has to be taken now, as the channels are overwritten with the wet signal further down.
    for (std::uint32_t i = 0; i < frames; ++i)
        dry[i] = 0.5f * (left[i] + right[i]);
    std::fill_n(sum.Get(), used * frames, 0.f);
    const auto run = [&](auto& reverbSection) {
        // Each section works in place, so the next one needs a fresh copy of the input.
        std::copy_n(left, frames, section.Get());
        std::copy_n(right, frames, section.Get() + frames);
        reverbSection.Process(section.Get(), section.Get() + frames, frames);
        // The left half comes first in the buffer, so with a single channel only the left output
        // is added.
        for (std::uint32_t i = 0; i < used * frames; ++i)
            sum[i] += section[i];
    };
    run(early);
    run(tails[0]);
    run(tails[1]);

    for (std::uint32_t c = 0; c < used; ++c)
        std::copy_n(sum.Get() + c * frames, frames, channels[c]);
    for (std::uint32_t c = used; c < GetChannelCount(); ++c)
        std::fill_n(channels[c], frames, 0.f);
    const DSP::MultichannelBufferView<float> wet(used, frames, channels);
    float* const delayedDry = section.Get(); // which is free again
    dryDelay.Process(frames, dry.Get(), delayedDry);
    levelMatcher.Process(delayedDry, wet, wet);
}

// Without the fade, the middle of a note would be heard as its beginning.
void Reverb::FadeIn(std::uint32_t frames, float* const* channels, std::uint32_t count) {
    // With 100 values of the ramp left, a block of 512 frames has only its first 100 scaled. The
    // ramp advances once, after all channels, so that they share the same curve.
    const auto fading = std::min(frames, inputRamp.GetRest());
    for (std::uint32_t c = 0; c < count; ++c)
        for (std::uint32_t i = 0; i < fading; ++i)
            channels[c][i] *= inputRamp.GetValue(i);
    inputRamp.Advance(fading);
}

void Reverb::Reset() {
    isEmptied = false;
    // An ordinary reset is followed by no fade; only the one after a bypass asks for it, through
    // isEmptied.
    inputRamp.Finish();
    early.Reset();
    for (auto& tail : tails)
        tail.Reset();
    dryDelay.Reset();
    levelMatcher.Reset();
}

// Times that follow the tempo.

void Reverb::FollowTempo() {
    const auto current = GetElementHost()->GetTempo();
    // A host without a tempo leaves the last known one in force, which is 120 at first.
    if (!current || float(*current) == tempo)
        return;
    // Stored before the updates, as they read it to work out their times.
    tempo = float(*current);
    UpdateSynchronisedTail(ReverbTail::ReverbTailOne);
    UpdateSynchronisedTail(ReverbTail::ReverbTailTwo);
    UpdatePreDelay();
}

bool Reverb::IsSynchronised(ReverbTail tail) const {
    return Get<bool>(GetParamIndex(tail, ReverbTailParam::HostSyncReverbTimeEnabled));
}

float Reverb::GetTailTime(ReverbTail tail) const {
    if (!IsSynchronised(tail))
        return Get<float>(GetParamIndex(tail, ReverbTailParam::ReverbTime));
    const auto choice = Get<unsigned>(GetParamIndex(tail, ReverbTailParam::HostSyncReverbTime));
    return GetNoteSeconds(Controller::DecayNotes, choice, tempo);
}

void Reverb::UpdateTailTime(ReverbTail tail) { GetTail(tail).SetTime(GetTailTime(tail)); }

void Reverb::UpdateSynchronisedTail(ReverbTail tail) {
    UpdateTailTime(tail);
    // Otherwise the time hasn't changed, and a level that is still gliding isn't disturbed.
    if (IsSynchronised(tail))
        UpdateTailLevel(tail);
}

void Reverb::UpdatePreDelay() {
    float milliseconds = Get<float>(GetParamIndex(ReverbGlobalParam::PreDelay));
    if (Get<bool>(GetParamIndex(ReverbGlobalParam::HostSyncPreDelayEnabled)))
        milliseconds =
            1000 * GetNoteSeconds(Controller::PreDelayNotes,
                                  Get<unsigned>(GetParamIndex(ReverbGlobalParam::HostSyncPreDelay)), tempo);
    // A long note at a slow tempo could exceed the longest delay, for which dryDelay was made.
    milliseconds = std::clamp(milliseconds, 0.f, DSP::Valdor::longestPreDelay);
    // The dry delay counts samples at the actual rate, the sections count reference samples; both
    // come from the same milliseconds.
    dryDelay.SetDelay(ToSamples(milliseconds, GetSampleRate()));
    const auto delay = DSP::Valdor::ToReferenceSamples(milliseconds);
    early.SetPreDelay(delay);
    for (auto& tail : tails)
        tail.SetPreDelay(delay);
}

// Levels, which make up for what the times and sizes do to the loudness.

void Reverb::UpdateEarlyLevel() {
    const float time = Get<float>(GetParamIndex(ReverbEarlyParam::EarlyTime));
    // In decibels. At 0 ms the excess is about 6.96 dB, so a level of -3 dB becomes -9.96 dB; at
    // 30.6 ms it is about -0.78 dB and the section is raised a little. The number added to the
    // time keeps the logarithm finite at 0.
    const float excess = -2.8238902f * std::log(time + 2.1069345f) + 9.064959f;
    const bool bypassed = Get<bool>(GetParamIndex(ReverbEarlyParam::Bypass));
    const float level = Get<float>(GetParamIndex(ReverbEarlyParam::EarlyLevel));
    early.SetLevel(bypassed ? DSP::Valdor::silentLevel : level - excess);
    earlyPower = GetSetPower(bypassed, level);
    UpdateMatchedLevel();
}

void Reverb::UpdateTailLevel(ReverbTail tail) {
    // A short note at a fast tempo can be shorter than what users can set.
    const float time = std::max(GetTailTime(tail), shortestDecay);
    // Depends on type, time and size, so a change to any of them has to come through here.
    const float compensation =
        GetTailCompensation(tail, Get<unsigned>(GetParamIndex(tail, ReverbTailParam::ReverbType)), time,
                            Get<float>(GetParamIndex(tail, ReverbTailParam::ReverbSize)));
    const bool bypassed = Get<bool>(GetParamIndex(tail, ReverbTailParam::Bypass));
    const float level = Get<float>(GetParamIndex(tail, ReverbTailParam::ReverbLevel));
    GetTail(tail).SetLevel(bypassed ? DSP::Valdor::silentLevel : level + compensation);
    tailPowers[unsigned(tail)] = GetSetPower(bypassed, level);
    UpdateMatchedLevel();
}

void Reverb::UpdateMatchedLevel() {
    // The root of the mean power. It is divided by 3 even when sections are bypassed: one section
    // at 0 dB beside two silent ones gives about 0.58.
    levelMatcher.SetSourceLevel(std::sqrt((earlyPower + tailPowers[0] + tailPowers[1]) / 3));
}

} // namespace OrvelReverb
