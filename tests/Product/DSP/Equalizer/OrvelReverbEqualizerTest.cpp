/*
 * Plays noise and sine tones through two equalizers, one built as Pre and one as Post, and checks
 * what they learn, how they filter and when they give up. A test sets parameters from the UI side,
 * runs audio through in place with the matching dry signal handed over before each block, and
 * reads the result back from the audio side. Learning takes about five seconds of sound, so the
 * input lengths decide in which state a test finds it. Both equalizers share one host, whose
 * processingActive flag makes changes wait for the audio thread; without it they show at once.
 */
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"

#include "DSP/Meter/MaskingAnalysisCore.h"
#include "DSP/Meter/SpectrumAnalysis.h"
#include "Product/DSP/Signal.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <numeric>

namespace OrvelReverb {
namespace {

using DSP::ElementThreadID;
using TestSupport::MakeNoise;
using TestSupport::Signal;
using Type = OrvelReverbEqualizer::Type;

constexpr float rate = 48000;

class OrvelReverbEqualizerTest : public testing::Test {
protected:
    struct Stage {
        Stage(DSP::ElementHost* host, Type type)
            : element(host, DSP::ChannelConfig::Stereo, "Equalizer", {type}, rate) {}

        void Set(const char* param, DSP::ParamValueVariant value) {
            // Learning changes parameters from the audio side, so the UI side catches up before it
            // writes. A test can then set LearnState to 1 again after a finished run.
            element.SyncParamsFromDSP();
            element.SetParamByName(ElementThreadID::UI, param, value);
        }

        template <typename T>
        T Get(const std::string& param) {
            // The type has to be the one the parameter holds, or std::get throws: unsigned for
            // LearnState, float for gains and progress.
            return std::get<T>(element.GetParamByName(ElementThreadID::Audio, String(param)));
        }

        LearnState GetLearnState() { return LearnState{Get<unsigned>("LearnState")}; }

        // A parameter of the bands that do the filtering, counted from 1.
        template <typename T>
        T GetInner(const char* param, int band) {
            // User bands 0 to 2 are the inner bands 1 to 3, and learned band n is inner band n +
            // 4. The gain of learned band 1 is thus read as "Band 5 Gain".
            const String id(fmt::format("Band {} {}", band, param));
            return std::get<T>(element.GetChild(0)->GetParamByName(ElementThreadID::Audio, id));
        }

        // Processes the signal in place.
        void Process(Signal& signal, const Signal& dry) {
            const auto frames = static_cast<std::uint32_t>(signal[0].size());
            for (std::uint32_t done = 0; done < frames; done += 1000) {
                // The last block takes what is left: 222200 frames make 222 blocks of 1000 and one
                // of 200.
                const auto blockSize = std::min(1000u, frames - done);
                float* const channels[] = {signal[0].data() + done, signal[1].data() + done};
                const float* const dryChannels[] = {dry[0].data() + done, dry[1].data() + done};
                // The view covers just this block, so it has to be renewed before each call of
                // Process.
                element.SetDryInput(DSP::MultichannelBufferView<const float>(2, blockSize, dryChannels));
                const TestSupport::RealtimeGuard guard(true);
                element.Process(blockSize, channels);
                // A failed assertion leaves only this helper; the calling test goes on.
                ASSERT_STREQ(guard.Violation(), nullptr);
            }
        }

        OrvelReverbEqualizer element;
    };

    // Declared before the stages, so that it exists when they are built and outlives them.
    TestSupport::RecordingElementHost host;
    Stage pre{&host, Type::Pre};
    Stage post{&host, Type::Post};
};

// Correlates the samples with a cosine and a sine of the given frequency, so that the phase
// doesn't matter. A sine of amplitude a over n samples yields about a * n / 2, which the factor 2
// / n turns back into a.
float GetAmplitude(const std::vector<float>& samples, double frequency) {
    double real = 0, imaginary = 0;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const double angle = 2 * std::numbers::pi * frequency * double(i) / rate;
        real += samples[i] * std::cos(angle);
        imaginary += samples[i] * std::sin(angle);
    }
    return float(2 * std::hypot(real, imaginary) / double(samples.size()));
}

TEST_F(OrvelReverbEqualizerTest, CutsTheResonancesThatItHasHeard) {
    constexpr float resonances[] = {120, 700, 2000, 7000};
    // Learning ends after about 240000 frames; the extra 1000 make sure that the end is passed.
    auto input = MakeNoise(5 * 48000 + 1000, 0.01f);
    for (const float frequency : resonances)
        TestSupport::AddSine(input, frequency, 0.1f);
    auto silence = Signal(2, std::vector<float>(5000));

    host.processingActive = true; // changes are carried out on the audio thread
    pre.Set("LearnedBandsAmount", 50.f);
    pre.Set("LearnState", 1u);
    // Silence doesn't count towards the learning time, so the state stays at waiting and the
    // progress below starts from zero.
    pre.Process(silence, silence);
    EXPECT_EQ(pre.GetLearnState(), LearnState::WaitingForAudio);
    // Starting to learn also sets the amount back from 50 to 100, so the new bands act at full
    // strength.
    EXPECT_EQ(pre.Get<float>("LearnedBandsAmount"), 100);

    auto half =
        Signal{{input[0].begin(), input[0].begin() + 120000}, {input[1].begin(), input[1].begin() + 120000}};
    // 120000 of the 240000 frames, hence a progress of one half.
    pre.Process(half, half);
    EXPECT_EQ(pre.GetLearnState(), LearnState::Learning);
    EXPECT_NEAR(pre.Get<float>("LearningProgress"), 0.5, 0.01);
    auto rest =
        Signal{{input[0].begin() + 120000, input[0].end()}, {input[1].begin() + 120000, input[1].end()}};
    pre.Process(rest, rest);
    EXPECT_EQ(pre.GetLearnState(), LearnState::DidLearn);
    EXPECT_TRUE(pre.Get<bool>("LearnedBandsEnabled"));

    auto output = input;
    pre.Process(output, input);
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(pre.Get<bool>(fmt::format("Learned Band {} Enable", i)));
        EXPECT_NEAR(pre.Get<float>(fmt::format("Learned Band {} Frequency", i)), resonances[i], 4);
        // The gain is compared inside the filter and then in the sound: a tone of 0.1 lowered by 2
        // dB comes out at about 0.079.
        EXPECT_EQ(pre.GetInner<float>("Gain", i + 4), -2);
        EXPECT_NEAR(20 * std::log10(GetAmplitude(output[0], resonances[i]) / 0.1f), -2, 0.2) << i;
    }
}

// By how many phon the wet signal hides the dry one, at the worst, summed over all bands.
float MeasureMasking(const Signal& dry, const Signal& wet) {
    DSP::Meter::SpectrumAnalysis source(rate), masker(rate);
    DSP::Meter::MaskingAnalysisCore core(rate, source.GetFftSize(), source.GetHopSize());
    // Starts at zero, so a band in which the masking is never positive adds nothing to the sum.
    std::vector<float> highest(core.GetBandCount());
    // Whole hops only; a remainder shorter than a hop is left out. Just the first channel is
    // measured.
    for (std::size_t i = 0; i + source.GetHopSize() <= dry[0].size(); i += source.GetHopSize()) {
        source.Process(dry[0].data() + i);
        masker.Process(wet[0].data() + i);
        core.Analyze(source.GetPower(), masker.GetPower());
        for (std::size_t band = 0; band < highest.size(); ++band)
            highest[band] = std::max(highest[band], core.GetMasking()[band]);
    }
    return std::accumulate(highest.begin(), highest.end(), 0.f);
}

TEST_F(OrvelReverbEqualizerTest, LowersTheMaskingThatItHasMeasured) {
    const auto dry = MakeNoise(5 * 48000, 0.1f);
    auto wet = MakeNoise(5 * 48000, 0.002f);
    TestSupport::AddSine(wet, 1000, 0.2f);

    host.processingActive = true;
    // The first run hears tones at 1000 and 5000 Hz and needs a second band. The second run hears
    // only 1000 Hz, and has to switch that band off again instead of leaving it from before.
    auto former = wet;
    TestSupport::AddSine(former, 5000, 0.2f);
    post.Set("LearnState", 1u);
    post.Process(former, dry);
    EXPECT_TRUE(post.Get<bool>("Learned Band 1 Enable"));
    post.Set("LearnState", 1u);
    auto output = wet;
    post.Process(output, dry);
    ASSERT_EQ(post.GetLearnState(), LearnState::DidLearn);
    EXPECT_FALSE(post.Get<bool>("Learned Band 1 Enable"));
    // The pass that learned was partly played without the new bands, so the wet signal is played
    // afresh before it is measured.
    output = wet;
    post.Process(output, dry);
    EXPECT_LT(MeasureMasking(dry, output), 0.85f * MeasureMasking(dry, wet));
}

TEST_F(OrvelReverbEqualizerTest, ScalesAndSwitchesLearnedBands) {
    post.Set("Learned Band 1 Gain", -6.f);
    post.Set("Learned Band 1 Enable", true);
    EXPECT_FALSE(post.GetInner<bool>("Enable", 5));
    post.Set("LearnedBandsEnabled", true);
    EXPECT_TRUE(post.GetInner<bool>("Enable", 5));
    // The inner gain is the learned gain times amount / 100: -6 dB at 50 gives -3, at 200 gives
    // -12. The learned parameter itself keeps its -6, so changing the amount loses nothing.
    for (const auto& [amount, gain] : {std::pair(50.f, -3.f), {0.f, 0.f}, {200.f, -12.f}}) {
        post.Set("LearnedBandsAmount", amount);
        EXPECT_EQ(post.GetInner<float>("Gain", 5), gain);
        EXPECT_EQ(post.Get<float>("Learned Band 1 Gain"), -6);
    }
    post.Set("LearnState", 3u);
    post.Set("LearnedBandsEnabled", false);
    EXPECT_FALSE(post.GetInner<bool>("Enable", 5));
    EXPECT_EQ(post.GetLearnState(), LearnState::NotLearned);

    // The equaliser before the reverb learns four bands, but has the parameters of ten.
    pre.Set("LearnedBandsEnabled", true);
    // Learned band 5 is inner band 9. Its frequency is passed on, but it stays off in this
    // equalizer although both switches are on.
    pre.Set("Learned Band 5 Enable", true);
    pre.Set("Learned Band 5 Frequency", 3000.f);
    EXPECT_FALSE(pre.GetInner<bool>("Enable", 9));
    EXPECT_EQ(pre.GetInner<float>("Frequency", 9), 3000);
}

// 10000 of about 240000 frames is a progress of 0.042. If a second round went on from the first,
// it would reach 0.083 and fail the limit of 0.05.
TEST_F(OrvelReverbEqualizerTest, StopsLearningWhenItIsBypassed) {
    auto noise = MakeNoise(10000);
    for (auto* stage : {&pre, &post})
        for (const char* bypass : {"Bypass", "GlobalBypass"}) {
            stage->Set("LearnState", 1u);
            stage->Process(noise, noise);
            EXPECT_EQ(stage->GetLearnState(), LearnState::Learning);
            EXPECT_LT(stage->Get<float>("LearningProgress"), 0.05f); // starts over each time
            stage->Set(bypass, true);
            EXPECT_EQ(stage->GetLearnState(), LearnState::NotLearned);
            stage->Set(bypass, false);
        }
}

TEST_F(OrvelReverbEqualizerTest, TakesNothingOverWhenItIsBypassedWhileItDecides) {
    // At this length all sound is measured, so the progress is 1, but the bands aren't decided
    // yet. The decision is spread over later blocks, which leaves a gap for the bypass to fall
    // into.
    constexpr std::uint32_t frames = 222200; // a few steps beyond the last hop
    const auto dry = MakeNoise(frames, 0.1f);
    auto wet = MakeNoise(frames, 0.002f);
    for (const double frequency : {300, 1000, 3000})
        TestSupport::AddSine(wet, frequency, 0.2f);
    host.processingActive = true;
    const auto play = [&] {
        auto output = wet;
        post.Process(output, dry);
    };
    post.Set("LearnState", 1u);
    play();
    ASSERT_EQ(post.GetLearnState(), LearnState::Learning);
    ASSERT_EQ(post.Get<float>("LearningProgress"), 1);

    // No block runs between the two changes, yet the short bypass must still discard the pending
    // decision.
    post.Set("Bypass", true);
    post.Set("Bypass", false);
    play();
    EXPECT_EQ(post.GetLearnState(), LearnState::NotLearned);
    EXPECT_FALSE(post.Get<bool>("Learned Band 0 Enable"));

    // A discarded decision mustn't stand in the way of the next one: the first pass measures again
    // and the second finishes.
    post.Set("LearnState", 1u);
    play();
    EXPECT_EQ(post.GetLearnState(), LearnState::Learning);
    play();
    EXPECT_EQ(post.GetLearnState(), LearnState::DidLearn);
}

TEST_F(OrvelReverbEqualizerTest, OffersThreeBandsToTheUser) {
    const auto input = MakeNoise(2000);
    auto output = input;
    pre.Process(output, input);
    EXPECT_EQ(output, input); // the bands are flat at first

    struct Case {
        int band;
        unsigned choice, shape;
        float frequency;
    };

    // The user picks from a short list for each band, and the choice is translated to a shape
    // number of the filter. Choice 1 is shape 8 in band 0 but shape 7 in band 1.
    for (const auto& each :
         {Case{0, 0, 1, 100}, {0, 1, 8, 100}, {1, 0, 2, 11000}, {1, 1, 7, 11000}, {2, 0, 18, 2000}}) {
        pre.Set(fmt::format("User Band {} Shape", each.band).c_str(), each.choice);
        EXPECT_TRUE(pre.GetInner<bool>("Enable", each.band + 1));
        EXPECT_EQ(pre.GetInner<unsigned>("Shape", each.band + 1), each.shape);
        EXPECT_EQ(pre.GetInner<float>("Frequency", each.band + 1), each.frequency);
    }
}

TEST_F(OrvelReverbEqualizerTest, FadesInAndOutWithoutAClick) {
    pre.Set("User Band 0 Gain", 12.f);
    const auto input = TestSupport::MakeSine(48000, 50);
    auto output = input;
    // The first pass lets the boost of 12 dB settle; only the second one serves as the measure of
    // a steady sound.
    pre.Process(output, input);
    output = input;
    pre.Process(output, input);
    const float steepest = TestSupport::GetSteepest(output[0]);
    for (const bool bypassed : {true, false, true, false}) {
        pre.Set("Bypass", bypassed);
        // Taken before the buffer is overwritten, and put in front of the next pass so that a jump
        // between the two passes is measured as well.
        const float last = output[0].back();
        output = input;
        pre.Process(output, input);
        output[0].insert(output[0].begin(), last); // the switch may click at once
        EXPECT_LT(TestSupport::GetSteepest(output[0]), 1.2f * steepest) << bypassed;
    }
}

} // namespace
} // namespace OrvelReverb
