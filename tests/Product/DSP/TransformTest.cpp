/*
 * Runs the whole chain of elements over noise and sines, and checks its delay, clicks, loudness,
 * metering, allocations and channel layouts. Tests set parameters by element and parameter name,
 * process a signal in place, then compare it with the delayed input or measure its level. The host
 * belongs to the fixture and its flags steer how changes arrive: while processingActive is set
 * they travel as commands. Tests that need a setting in place beforehand therefore make it before
 * raising that flag.
 */
#include "Product/DSP/Transform.h"

#include "DSP/Meter/Listener.h"
#include "DSP/Meter/LoudnessResult.h"
#include "Product/DSP/OutputElement.h"
#include "Product/DSP/Signal.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

#include <numbers>
#include <numeric>
#include <utility>

namespace OrvelReverb {
namespace {

using TestSupport::GetSteepest;
using TestSupport::MakeNoise;
using TestSupport::MakeSine;
using TestSupport::Process;
using TestSupport::Signal;

class TransformTest : public testing::Test {
protected:
    // The element is used without a check, so its name must exist in the set. The type of the
    // value counts as well: 13u, 100.f and true select different alternatives of the variant.
    static void Set(Transform& transform, const char* element, const char* param,
                    DSP::ParamValueVariant value) {
        transform.GetDSPSet().GetElement(element)->SetParamByName(DSP::ElementThreadID::UI, param, value);
    }

    // Adds up what the elements report, which is the delay of the whole chain as long as those
    // with latency run one after another.
    static std::uint32_t GetLatency(const Transform& transform) {
        std::uint32_t latency = 0;
        for (const auto& [name, element] : transform.GetDSPSet().GetElements())
            latency += element->GetLatency(DSP::ElementThreadID::Audio);
        return latency;
    }

    // The greatest difference between the output and the delayed input.
    static float GetDifference(const Signal& input, const Signal& output, std::uint32_t delay) {
        // A result of 0 means equal to the last bit. The delay must be shorter than the signal, or
        // nothing is compared and the result is 0 as well.
        float difference = 0;
        for (std::size_t c = 0; c < input.size(); ++c)
            for (std::size_t i = delay; i < input[c].size(); ++i)
                difference = std::max(difference, std::abs(output[c][i] - input[c][i - delay]));
        return difference;
    }

    TestSupport::RecordingElementHost host;
};

TEST_F(TransformTest, KeepsDryAndBypassedSignalAlignedAtEveryRate) {
    const auto input = MakeNoise(4000);
    for (const float rate : {44100.f, 48000.f, 88200.f, 96000.f, 176400.f, 192000.f, 384000.f}) {
        Transform transform(&host, DSP::ChannelConfig::Stereo, rate);
        const auto latency = GetLatency(transform);
        // At 48000 Hz this is 144 + 32 = 176 samples, at 44100 Hz 132 + 32 = 164. The largest,
        // 1184 at 384000 Hz, still leaves most of the 4000 frames to compare.
        EXPECT_EQ(latency, std::lround(0.003f * rate) + 32);
        Set(transform, "OutputElement", "DryWetMix", 0.f);
        auto dry = input;
        Process(transform, dry, 300);
        EXPECT_EQ(GetDifference(input, dry, latency), 0) << rate;

        transform.Reset();
        Set(transform, "OutputElement", "GlobalBypass", true);
        auto bypassed = input;
        Process(transform, bypassed, 300);
        // The bypassed signal must be delayed exactly like the dry one, or switching between them
        // would shift it in time.
        EXPECT_EQ(GetDifference(input, bypassed, latency), 0) << rate;
    }
}

TEST_F(TransformTest, NeverCutsOrClicksTheDrySignalWhenAStageIsBypassed) {
    Transform transform(&host, DSP::ChannelConfig::Stereo, 48000);
    Set(transform, "OutputElement", "DryWetMix", 0.f);
    const auto input = MakeNoise(2 * 4800);
    auto output = input;
    // This first pass fills the delay with the end of the input, so the passes below start with
    // known samples instead of silence.
    Process(transform, output);
    auto delayed = input; // what comes out while the input repeats
    // Brings the last samples to the front: with a latency of 176, the first output of a repeat is
    // input sample 9600 - 176 = 9424. The comparison below can then begin at sample 0, right where
    // the stage is switched.
    for (auto& channel : delayed)
        std::ranges::rotate(channel, channel.end() - GetLatency(transform));
    for (const char* stage : {"PreEqualizer", "Shaper", "PostEqualizer"}) {
        // The transform is not reset between passes, so both directions of the switch are tried in
        // a running signal.
        for (const bool bypassed : {true, false, true, false}) {
            Set(transform, stage, "Bypass", bypassed);
            output = input;
            Process(transform, output);
            EXPECT_EQ(GetDifference(delayed, output, 0), 0) << stage;
        }
    }
}

TEST_F(TransformTest, FadesToTheDrySignalAndBack) {
    Transform transform(&host, DSP::ChannelConfig::Stereo, 48000);
    Set(transform, "OutputElement", "DryWetMix", 0.f);
    // About halves the dry signal, so that it differs from the bypassed one and a missing fade
    // would show. A sudden change from 0.5 to 0.25 would be a step of 0.25, while the sine's own
    // steps stay below 0.007.
    Set(transform, "OutputElement", "OutputGain", -6.f);
    constexpr std::uint32_t period = 48000 / 100;
    float last = 0; // before the switch, which may click at once
    for (const bool bypassed : {false, true, false, true}) {
        Set(transform, "OutputElement", "GlobalBypass", bypassed);
        auto signal = MakeSine(100 * period, 100);
        const auto steepestInput = GetSteepest(signal[0]);
        Process(transform, signal);
        signal[0].insert(signal[0].begin(), std::exchange(last, signal[0].back()));
        EXPECT_LT(GetSteepest(signal[0]), 1.5f * steepestInput) << bypassed;
    }
}

// What is heard after the last change is at most a little louder than what settles before or after it.
TEST_F(TransformTest, IsNeverLouderThanBothSettingsWhenSomethingChanges) {
    struct Setting {
        const char *element, *param;
        DSP::ParamValueVariant value;
    };

    // The settings are applied just before the noise starts, and stay in force in later phases. An
    // empty list plays on with what is already set.
    struct Phase {
        std::vector<Setting> settings;
        float peak; // of the noise that is played
        float seconds;
    };

    constexpr float loud = 0.9f, soft = 0.05f;
    const Setting wet{"OutputElement", "DryWetMix", 100.f}, quiet{"OutputElement", "OutputGain", -26.f},
        mostlyDry{"OutputElement", "DryWetMix", 5.f}, longPreDelay{"Reverb", "PreDelay", 500.f},
        synced{"Reverb", "HostSyncPreDelayEnabled", true}, eighth{"Reverb", "HostSyncPreDelay", 13u},
        earlyOff{"Reverb", "ReverbEarlyOneBypass", true}, firstOff{"Reverb", "ReverbTailOneBypass", true},
        secondOff{"Reverb", "ReverbTailTwoBypass", true}, firstOn{"Reverb", "ReverbTailOneBypass", false},
        firstSoft{"Reverb", "ReverbTailOneReverbLevel", -30.f},
        firstRaised{"Reverb", "ReverbTailOneReverbLevel", -3.f},
        secondFaint{"Reverb", "ReverbTailTwoReverbLevel", -50.f},
        secondSoft{"Reverb", "ReverbTailTwoReverbLevel", -20.f},
        earlyLong{"Reverb", "ReverbEarlyOneEarlyTime", 200.f},
        earlySilent{"Reverb", "ReverbEarlyOneEarlyLevel", -70.f},
        earlySoft{"Reverb", "ReverbEarlyOneEarlyLevel", -15.f},
        earlyRaised{"Reverb", "ReverbEarlyOneEarlyLevel", -3.f},
        bypass{"OutputElement", "GlobalBypass", true}, noBypass{"OutputElement", "GlobalBypass", false};

    // Only the last phase is judged, against its own end and the end of the phase before it. Each
    // case therefore needs at least two phases, and each phase at least 50 ms. In the two cases
    // that end with a bypass in silence, the input has already stopped, so what is judged is the
    // reverb still dying away.
    const struct {
        const char* name;
        std::vector<Phase> phases;
    } cases[] = {
        {"The first note, with a long pre-delay", {{{wet, longPreDelay}, 0, 0.1f}, {{}, loud, 4}}},
        {"The first note, with a synchronised one", {{{wet, synced, eighth}, 0, 0.1f}, {{}, loud, 4}}},
        {"A section, after all were off",
         {{{wet, earlyOff, firstOff, secondOff}, loud, 4}, {{firstOn}, loud, 4}}},
        {"The only section, raised",
         {{{wet, earlyOff, secondOff, firstSoft}, loud, 4}, {{firstRaised}, loud, 4}}},
        {"The only section, raised in a soft part",
         {{{wet, earlyOff, secondOff, firstSoft}, loud, 4},
          {{}, soft, 3},
          {{firstRaised}, soft, 1},
          {{}, loud, 4}}},
        {"The only section, raised after a soft part and still soft",
         {{{wet, earlyOff, firstOff, secondFaint}, loud, 4}, {{}, soft, 3}, {{secondSoft}, loud, 4}}},
        {"Long reflections, raised from silence",
         {{{wet, earlyLong, firstOff, secondOff, earlySilent}, loud, 4}, {{earlyRaised}, loud, 4}}},
        {"A section beside soft reflections",
         {{{wet, earlySoft, firstOff, secondOff}, loud, 4}, {{firstOn}, loud, 4}}},
        {"The end of a bypass", {{{wet, longPreDelay}, loud, 3}, {{bypass}, loud, 1}, {{noBypass}, loud, 4}}},
        {"A rest", {{{wet, longPreDelay}, loud, 3}, {{}, 0, 12}, {{}, loud, 4}}},
        {"A bypass of little reverb", {{{mostlyDry}, loud, 2}, {{}, 0, 0.1f}, {{bypass}, 0, 0.5f}}},
        {"A bypass of a low output", {{{wet, quiet}, loud, 2}, {{}, 0, 0.1f}, {{bypass}, 0, 0.5f}}},
    };

    constexpr std::uint32_t sampleRate = 48000, window = sampleRate / 20;
    // Gives the synchronised pre-delay a tempo to follow.
    host.tempo = 120;
    for (const auto& [name, phases] : cases) {
        // Changes are made between blocks, so the block size sets how much is processed at once
        // after a change.
        for (const std::uint32_t blockSize : {64, 1024, 4096}) {
            // Must be lowered again for each run, since the run before left it raised. The seed is
            // then set before changes begin to travel as commands.
            host.processingActive = false;
            Transform transform(&host, DSP::ChannelConfig::Stereo, sampleRate);
            Set(transform, "Reverb", "UseFixedSeed", true);
            host.processingActive = true; // changes travel as commands

            std::vector<double> before, levels; // of each 50 ms
            for (const auto& phase : phases) {
                for (const auto& setting : phase.settings)
                    Set(transform, setting.element, setting.param, setting.value);
                auto signal = MakeNoise(std::uint32_t(phase.seconds * sampleRate), phase.peak);
                Process(transform, signal, blockSize);
                // Keeps the levels of the phase just played and empties the list for this one.
                // After the loop, before holds the last phase but one and levels the last.
                before = std::exchange(levels, {});
                // Measures the left channel in windows of 2400 samples, so 4 s give 80 levels and
                // 0.1 s gives two. An incomplete window at the end is dropped.
                for (std::size_t start = 0; start + window <= signal[0].size(); start += window) {
                    const auto first = signal[0].begin() + std::ptrdiff_t(start);
                    levels.push_back(
                        std::sqrt(std::inner_product(first, first + window, first, 0.0) / window));
                }
            }
            const auto loudest = std::ranges::max_element(levels);
            // The factor allows 3 dB above the louder of the two settled levels: if they are 0.1
            // and 0.2, a window may reach just under 0.283.
            EXPECT_LT(*loudest, std::numbers::sqrt2 * std::max(before.back(), levels.back()))
                << name << ", blocks of " << blockSize << ", " << 50 * (loudest - levels.begin()) << " ms";
        }
    }
}

// The section's size may keep changing meanwhile, each time restarting the glide of its level.
TEST_F(TransformTest, IsAsLoudAsBeforeWhenTheOnlySectionReturns) {
    constexpr std::uint32_t second = 48000, blockSize = 480;
    for (const bool moves : {false, true}) {
        host.processingActive = false;
        Transform transform(&host, DSP::ChannelConfig::Stereo, second);
        Set(transform, "OutputElement", "DryWetMix", 100.f);
        Set(transform, "Reverb", "UseFixedSeed", true);
        Set(transform, "Reverb", "ReverbEarlyOneBypass", true);
        Set(transform, "Reverb", "ReverbTailTwoBypass", true);
        host.processingActive = true; // changes travel as commands

        std::vector<double> levels; // in dB
        // The first pass gives the reference level, the second silences the section, and the third
        // must come back to the reference.
        for (const bool off : {false, true, false}) {
            Set(transform, "Reverb", "ReverbTailOneBypass", off);
            auto signal = MakeNoise(2 * second, 0.9f);
            for (std::uint32_t start = 0; start < 2 * second; start += blockSize) {
                // While the section is off and moves is set, the size alternates between 12 and 10
                // with each block of 10 ms. It is 10 whenever the section is on, so the two levels
                // compared are of the same size.
                Set(transform, "Reverb", "ReverbTailOneReverbSize",
                    off && moves && start % (2 * blockSize) == 0 ? 12.f : 10.f);
                float* const channels[] = {&signal[0][start], &signal[1][start]};
                transform.Process(blockSize, channels);
            }
            // Only the last half second of the two counts, which leaves the section time to settle
            // or die away.
            const auto last = signal[0].end() - second / 2;
            // Starting the sum at 1e-9 keeps the logarithm finite: complete silence gives about
            // -134 dB, well under the limit of -60.
            levels.push_back(
                10 * std::log10(std::inner_product(last, signal[0].end(), last, 1e-9) / (second / 2)));
        }
        EXPECT_LT(levels[1], -60);
        EXPECT_NEAR(levels[2], levels[0], 1) << moves;
    }
}

// The reverb's sections are off, so there is only the dry signal to hear, and nothing hides it.
TEST_F(TransformTest, MeasuresTheDrySignalBehindTheReverb) {
    using DSP::Meter::LoudnessResult;
    Transform transform(&host, DSP::ChannelConfig::Stereo, 48000);
    for (const char* section : {"ReverbEarlyOneBypass", "ReverbTailOneBypass", "ReverbTailTwoBypass"})
        Set(transform, "Reverb", section, true);
    Set(transform, "OutputElement", "ProcessDryPowerSpectrum", true);
    const auto meter = transform.GetDSPSet().GetElement("MaskingMeter");
    // The listeners are attached before the first block so that they gather results from the
    // start.
    Listener<LoudnessResult> loudness(*meter, "Source Loudness");
    Listener<LoudnessResult> masking(*meter, "Masking Amount");
    host.processingActive = true;
    host.samplePosition = 0;
    auto signal = MakeNoise(512, 0.5f);
    for (int i = 0; i < 100; ++i) {
        // Processing overwrites its input, so each round plays a fresh copy.
        auto block = signal;
        Process(transform, block);
        *host.samplePosition += 512;
        // Called after each block, so that results are collected as the signal runs instead of
        // piling up until the end.
        meter->ProcessReturnedCommands();
    }
    // Stops the test here if too few results arrived, since back() must not be called on an empty
    // list.
    ASSERT_GT(loudness.results.size(), 80u);
    EXPECT_GT(loudness.results.back().values[50], 40);
    EXPECT_LT(masking.results.back().values[50], 1);
}

TEST_F(TransformTest, AllocatesNothingWhateverIsSwitchedOn) {
    Transform transform(&host, DSP::ChannelConfig::Stereo, 48000);
    host.loading = false;
    host.processingActive = true;
    host.samplePosition = 0;
    Set(transform, "Shaper", "Bypass", false);
    Set(transform, "PreEqualizer", "LearnState", 1u);
    Set(transform, "PostEqualizer", "LearnState", 1u);
    Set(transform, "OutputElement", "ProcessDryPowerSpectrum", true);
    for (const bool bypassed : {false, true, false}) {
        Set(transform, "OutputElement", "GlobalBypass", bypassed);
        auto signal = MakeNoise(30000);
        // Built before the guard, because creating a vector allocates. The same goes for the
        // signal and for setting the bypass.
        std::vector<float*> channels{signal[0].data(), signal[1].data()};
        // Lives for one round only, so the next round may allocate its signal again.
        const TestSupport::RealtimeGuard guard(true);
        // The sizes jump between very small and large blocks, 16929 frames in all, which fits into
        // the 30000 prepared.
        for (const std::uint32_t frames : {32, 8192, 512, 1, 8192}) {
            transform.Process(frames, channels.data());
            for (float*& channel : channels)
                channel += frames;
        }
        EXPECT_STREQ(guard.Violation(), nullptr);
    }
}

TEST_F(TransformTest, TakesEveryChannelLayout) {
    for (const unsigned layout : {0, 1, 4, 36, 37, 47}) {
        const DSP::ChannelConfig config{layout};
        Transform transform(&host, config, 48000);
        Set(transform, "PreEqualizer", "LearnState", 1u);
        Set(transform, "PostEqualizer", "LearnState", 1u);
        Set(transform, "OutputElement", "ProcessDryPowerSpectrum", true);
        const auto noise = MakeNoise(9000);
        // A layout may count no channels, but Process reads the length of the first, so there is
        // at least one. All channels carry the same noise.
        Signal signal(std::max(DSP::GetChannelCount(config), 1u), noise[0]);
        Process(transform, signal, 8192);
        // The limit is far above the input's peak of 0.5 and catches a signal that runs away. NaN
        // fails too, because no comparison with it is true.
        for (const auto& channel : signal)
            EXPECT_THAT(channel, testing::Each(testing::Truly([](float x) { return std::abs(x) < 10; })));
    }
}

} // namespace
} // namespace OrvelReverb
