/*
 * Runs the whole reverb on noise, impulses and low tones and judges the sound by its level, peak,
 * onset and steepest step, or by comparing it with a second reverb. Each reverb is made with a
 * fixed modulation seed unless a test asks otherwise, and the noise generator restarts with the
 * same seed at each call, so two runs with equal settings and equal lengths can be compared sample
 * by sample. Processing happens in place: inputs needed later are copied first, and a reused
 * buffer feeds the output back in. Tempo and the way changes travel are set at the shared host.
 */
#include "Product/DSP/Reverb/Reverb.h"

#include "DSP/Valdor/Lanes.h"
#include "PluginCore/Audio/FloatingPointMode.h"
#include "Product/DSP/Reverb/TailTypes.h"
#include "Product/DSP/Signal.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <numeric>
#include <random>

namespace OrvelReverb {
namespace {

using DSP::ElementThreadID;
using TestSupport::GetSteepest;
using Settings = std::vector<std::pair<const char*, DSP::ParamValueVariant>>;
using Signal = std::vector<std::vector<float>>; // by channel

// Fills one channel after the other from a generator with a constant seed. Each call with the same
// arguments gives the same noise, and the first channels don't depend on how many follow, which
// the test of other layouts relies on.
Signal MakeNoise(unsigned channels, unsigned frames, float peak = 0.5f) {
    std::mt19937 generator(1);
    std::uniform_real_distribution<float> distribution(-peak, peak);
    Signal result(channels, std::vector<float>(frames));
    for (auto& channel : result)
        for (float& sample : channel)
            sample = distribution(generator);
    return result;
}

// The two channels differ in time, size and sign, so that swapped or merged channels show in the
// response. Needs at least 8 frames.
Signal MakeImpulse(unsigned frames) {
    Signal result(2, std::vector<float>(frames));
    result[0][0] = 0.5f;
    result[1][7] = -0.25f;
    return result;
}

// The end is cut to the length of the signal. A NaN is passed over, since it loses the comparison
// in std::max; tests that look for one use GetLevel, whose sum it spoils.
float GetPeak(const std::vector<float>& samples, std::size_t from = 0, std::size_t to = SIZE_MAX) {
    float peak = 0;
    for (std::size_t i = from; i < std::min(to, samples.size()); ++i)
        peak = std::max(peak, std::abs(samples[i]));
    return peak;
}

// The root of the mean square, summed in double. The range isn't checked: it has to lie within the
// samples and mustn't be empty.
double GetLevel(const std::vector<float>& samples, std::size_t from, std::size_t to) {
    const auto first = samples.begin() + std::ptrdiff_t(from), last = samples.begin() + std::ptrdiff_t(to);
    return std::sqrt(std::inner_product(first, last, first, 0.0) / double(to - from));
}

// The index of the first sample that is louder than 1e-6, or the length of the signal if there is
// none. A test therefore needs a signal longer than the latest onset it expects.
std::size_t GetOnset(const std::vector<float>& samples) {
    return std::size_t(std::ranges::find_if(samples, [](float s) { return std::abs(s) > 1e-6f; }) -
                       samples.begin());
}

void Process(Reverb& reverb, Signal& signal, unsigned blockSize = 512) {
    const auto frames = unsigned(signal[0].size());
    std::vector<float*> channels(signal.size());
    for (unsigned done = 0; done < frames; done += blockSize) {
        for (std::size_t c = 0; c < signal.size(); ++c)
            channels[c] = signal[c].data() + done;
        // The last block may be shorter: 44100 frames make 86 blocks of 512 and one of 68.
        reverb.Process(std::min(blockSize, frames - done), channels.data());
    }
}

class ReverbTest : public testing::Test {
protected:
    std::unique_ptr<Reverb> Make(const Settings& settings = {}, float sampleRate = 44100,
                                 DSP::ChannelConfig config = DSP::ChannelConfig::Stereo) {
        auto reverb = std::make_unique<Reverb>(&host, config, "Reverb", sampleRate);
        // Comes before the settings of the test, so that these can still switch the fixed seed
        // off.
        reverb->SetParamByName(ElementThreadID::UI, "UseFixedSeed", true);
        Set(*reverb, settings);
        return reverb;
    }

    static void Set(Reverb& reverb, const Settings& settings) {
        for (const auto& [id, value] : settings)
            reverb.SetParamByName(ElementThreadID::UI, id, value);
    }

    // No test reads it; it is a member so that it lasts as long as the test does.
    const FloatingPointMode flushing;
    TestSupport::RecordingElementHost host;
};

TEST_F(ReverbTest, RespondsLikeThePlainModel) {
    // If the sound is meant to change, ReverbModel.py has to change with it and write these again.
    constexpr unsigned groupSize = 256;
    // Ordered by case, channel and group. The order of the cases below has to match it.
    const std::vector<std::vector<std::vector<float>>> expected{
#include "ImpulseResponses.inc"
    };
    const Settings smallest{
        {"ChorusType", 1u},
        {"ChorusDepth", 100.f},
        {"ChorusRate", 4.f},
        {"PreDelay", 0.f},
        {"ReverbTailOneReverbType", 1u},
        {"ReverbTailOneReverbSize", 4.f},
        {"ReverbTailOneDampingFactor", 7u},
        {"ReverbTailOneHiLoBalance", 0.8f},
        {"ReverbTailTwoReverbType", 1u},
        {"ReverbTailTwoReverbSize", 4.f},
        {"ReverbTailTwoDampingFactor", 9u},
        {"ReverbTailTwoHiLoBalance", 0.2f},
    };

    struct {
        float sampleRate;
        Settings settings;
    } const cases[] = {{48000, {}}, {44100, {}}, {16000, smallest}};

    // A global value, kept so that it can be put back for the tests that follow.
    const int widestLanes = DSP::Valdor::widestLanes;
    for (const int lanes : {4, 8, 16}) {
        // Never more lanes than the machine started with. Where that is 8, the round for 16
        // repeats the one for 8.
        DSP::Valdor::widestLanes = std::min(lanes, widestLanes);
        for (std::size_t c = 0; c < std::size(cases); ++c) {
            const auto reverb = Make(cases[c].settings, cases[c].sampleRate);
            auto signal = MakeImpulse(unsigned(expected[c][0].size()) * groupSize);
            // Blocks of 37 and of 1000 have to give the same response, so the result can't hang on
            // how the host cuts the audio.
            Process(*reverb, signal, lanes == 4 ? 37 : 1000);
            for (std::size_t channel = 0; channel < 2; ++channel)
                for (std::size_t group = 0; group < expected[c][channel].size(); ++group) {
                    double sum = 0;
                    // The weight grows from 1 to 256 within a group, so the sum also notices a
                    // shift in time: a sample of 0.5 adds 5 at the tenth place but 5.5 at the
                    // eleventh.
                    for (unsigned i = 0; i < groupSize; ++i)
                        sum += double(signal[channel][group * groupSize + i]) * (i + 1);
                    ASSERT_NEAR(sum, expected[c][channel][group], 0.03)
                        << "case " << c << ", channel " << channel << ", group " << group << ", lanes "
                        << lanes;
                }
        }
    }
    DSP::Valdor::widestLanes = widestLanes;
}

TEST_F(ReverbTest, DecaysInTheTimeAskedFor) {
    for (const float seconds : {1.f, 3.f, 8.f}) {
        // Only the first tail is left on, so the decay measured is that of a single section.
        const auto reverb = Make({{"ReverbEarlyOneBypass", true},
                                  {"ReverbTailTwoBypass", true},
                                  {"ReverbTailOneHiLoBalance", 0.5f},
                                  {"ReverbTailOneDampingFrequency", 20000.f},
                                  {"ReverbTailOneReverbTime", seconds}});
        auto signal = MakeImpulse(unsigned(44100 * seconds));
        Process(*reverb, signal);
        // Exact would be 24 dB in two fifths of the time, but the tail rings for a quarter longer than asked.
        const auto frames = signal[0].size(), window = frames / 10;
        // The windows start at 1/5 and 3/5 of the reverb time. A fall of 60 dB in the full time
        // would be 24 dB between them; ringing a quarter longer makes it 24 / 1.25 = 19.2, close
        // to the value expected below.
        const double early = GetLevel(signal[0], frames / 5, frames / 5 + window);
        const double late = GetLevel(signal[0], frames * 3 / 5, frames * 3 / 5 + window);
        EXPECT_NEAR(20 * std::log10(early / late), 19.4, 1) << seconds;
    }
}

TEST_F(ReverbTest, EachTypeIsAsLoudAsItsInput) {
    // Too soft for the reverb to match the levels, and with as few highs as music has.
    auto music = MakeNoise(2, 3 * 44100);
    // A simple lowpass in place: each sample moves 5 % of the way from the filtered one before it
    // to the new one. The loop starts at 1, as the first sample has none before it.
    for (auto& channel : music)
        for (std::size_t i = 1; i < channel.size(); ++i)
            channel[i] = channel[i - 1] + 0.05f * (channel[i] - channel[i - 1]);
    // Only the third second counts, when the reverb has built up.
    const auto measure = [](const Signal& signal) {
        return 20 * std::log10(GetLevel(signal[0], 2 * 44100, 3 * 44100));
    };
    // Plays the music through one tail alone. The other is found as 1 minus the number of this
    // one, which works because the two tails are numbered 0 and 1.
    const auto play = [&](ReverbTail tail, unsigned type, float time, float size) {
        const auto reverb = Make({{"ReverbEarlyOneBypass", true}});
        // The value keeps its own type through auto, so that a bool, an unsigned or a float
        // reaches the parameter as such.
        const auto set = [&](ReverbTail which, ReverbTailParam param, auto value) {
            reverb->SetParam(ElementThreadID::UI, GetParamIndex(which, param), value);
        };
        set(ReverbTail(1 - unsigned(tail)), ReverbTailParam::Bypass, true);
        set(tail, ReverbTailParam::ReverbLevel, 0.f);
        set(tail, ReverbTailParam::ReverbType, type);
        set(tail, ReverbTailParam::ReverbTime, time);
        set(tail, ReverbTailParam::ReverbSize, size);
        // A copy, because the music is needed unchanged for the next combination.
        auto signal = music;
        Process(*reverb, signal);
        return signal;
    };
    for (const auto tail : {ReverbTail::ReverbTailOne, ReverbTail::ReverbTailTwo})
        for (unsigned type = 0; type < GetTailTypes(tail).size(); ++type)
            for (const auto& [time, size] : {std::pair(0.5f, 4.f), {1.f, 40.f}, {2.5f, 10.f}})
                EXPECT_NEAR(measure(play(tail, type, time, size)) - measure(music), 0, 1)
                    << GetTailTypes(tail)[type].name << ", " << time << " s, " << size << " m";
}

// Turns controls at random.
class Player {
public:
    explicit Player(unsigned seed) : generator(seed) {}

    // A number from 0 to count - 1; count mustn't be 0.
    unsigned Choose(unsigned count) { return unsigned(generator() % count); }

    // Picks one control with equal chances for all of them and gives it a random value. The reverb
    // times stay at 1.2 s or less, so that the sound from before has died away when Difference
    // compares. The names are literals and stay valid in the settings that a test collects.
    std::pair<const char*, DSP::ParamValueVariant> Turn() {
        static constexpr struct {
            const char* id;
            float minimum, maximum;
        } knobs[] = {
            {"PreDelay", 0, 200},
            {"ReverbEarlyOneEarlyLevel", -9, 0},
            {"ReverbEarlyOneEarlyAttack", 0, 100},
            {"ReverbEarlyOneEarlyTime", 0, 250},
            {"ReverbEarlyOneEarlySlope", 30, 20000},
            {"ReverbEarlyOneReverbSize", 4, 40},
            {"ReverbEarlyOneDiffusionAmount", 0, 100},
            {"ReverbTailOneReverbLevel", -9, 0},
            {"ReverbTailOneEnvelopeTime", 0, 250},
            {"ReverbTailOneReverbTime", 0.3f, 1.2f},
            {"ReverbTailOneReverbSize", 4, 40},
            {"ReverbTailOneDiffusionAmount", 0, 100},
            {"ReverbTailOneDampingFrequency", 30, 20000},
            {"ReverbTailOneHiLoBalance", 0, 1},
            {"ReverbTailOneLowCrossover", 20, 4000},
            {"ReverbTailTwoReverbLevel", -9, 0},
            {"ReverbTailTwoEnvelopeTime", 0, 250},
            {"ReverbTailTwoReverbTime", 0.3f, 1.2f},
            {"ReverbTailTwoReverbSize", 4, 40},
            {"ReverbTailTwoDiffusionAmount", 0, 100},
            {"ReverbTailTwoDampingFrequency", 30, 20000},
            {"ReverbTailTwoHiLoBalance", 0, 1},
            {"ReverbTailTwoLowCrossover", 20, 4000},
        };

        static constexpr std::pair<const char*, unsigned> choices[] = {
            {"ReverbTailOneReverbType", std::size(mediumTailTypes)},
            {"ReverbTailTwoReverbType", std::size(largeTailTypes)},
            {"ReverbTailOneDampingFactor", 11},
            {"ReverbTailTwoDampingFactor", 11}};
        static constexpr const char* switches[] = {"ReverbEarlyOneBypass", "ReverbTailOneBypass",
                                                   "ReverbTailTwoBypass"};
        // One number runs through the three tables in turn. With 23 knobs, 5 choices and 3
        // switches it goes from 0 to 30: 25 is the third choice, 28 the first switch.
        const auto chosen = Choose(std::size(knobs) + std::size(choices) + std::size(switches));
        if (chosen < std::size(knobs)) {
            const auto& knob = knobs[chosen];
            return {knob.id, std::uniform_real_distribution(knob.minimum, knob.maximum)(generator)};
        }
        if (chosen < std::size(knobs) + std::size(choices)) {
            const auto& [id, count] = choices[chosen - std::size(knobs)];
            return {id, Choose(count)};
        }
        // A section is bypassed in one of three cases only, so that there is mostly something to
        // hear.
        return {switches[chosen - std::size(knobs) - std::size(choices)], Choose(3) == 0};
    }

private:
    std::mt19937 generator;
};

// How much two reverbs differ in level, and otherwise in sound, once what they have played before is over.
// Both must have run for equally long, since the modulation goes on.
struct Difference {
    // Plays 4 s of silence to let the old sound die away, then 8 s of the same noise through both,
    // and compares the last second of the first channel. Both reverbs are moved on by the same 12
    // s, so they stay in step and can be compared again after another change.
    Difference(Reverb& first, Reverb& second, unsigned rate) {
        Signal responses[2];
        for (const auto& [reverb, response] : {std::pair(&first, &responses[0]), {&second, &responses[1]}}) {
            for (const bool silent : {true, false}) {
                *response = silent ? Signal(2, std::vector<float>(4 * rate)) : MakeNoise(2, 8 * rate);
                Process(*reverb, *response);
            }
        }
        const std::size_t from = 7 * rate, to = 8 * rate;
        level = GetLevel(responses[0][0], from, to) / GetLevel(responses[1][0], from, to);
        // The first response is scaled to the level of the second and taken away from it. Two
        // sounds that differ only in loudness leave nothing, so level and sound are judged apart.
        for (std::size_t i = from; i < to; ++i)
            responses[1][0][i] -= responses[0][0][i] / float(level);
        sound = GetLevel(responses[1][0], from, to) / GetLevel(responses[0][0], from, to);
    }

    double level; // a factor
    double sound; // a part of the whole
};

// A setting that jumps back, is forgotten or has no effect once audio runs would leave another sound.
TEST_F(ReverbTest, SoundsLikeAFreshOneAfterAnyChanges) {
    constexpr unsigned rate = 16000;
    for (unsigned round = 0; round < 12; ++round) {
        // The number of the round is the seed, so a failing round can be repeated with the same
        // changes.
        Player player(round);
        Settings settings{{"ReverbTailTwoReverbTime", 1.f}};
        const auto played = Make(settings, rate);
        unsigned frames = 0;
        for (int change = 0; change < 40; ++change) {
            // The list keeps all changes in order. The fresh reverb gets them in one go, with
            // later values replacing earlier ones, and so ends with the same settings.
            settings.push_back(player.Turn());
            Set(*played, {settings.back()});
            // Some changes follow each other after just 64 frames, while a glide or a change of
            // type may still be going on; others have 1600 frames to settle.
            auto signal = MakeNoise(2, player.Choose(2) ? 64 : rate / 10);
            Process(*played, signal);
            frames += unsigned(signal[0].size());
        }
        const auto fresh = Make(settings, rate);
        // Silence of the same length brings the modulation of the fresh reverb to the same place
        // without leaving any sound in it.
        Signal silence(2, std::vector<float>(frames));
        Process(*fresh, silence);
        const Difference difference(*played, *fresh, rate);
        EXPECT_NEAR(difference.level, 1, 0.001) << round;
        EXPECT_LT(difference.sound, 1e-5) << round;
    }
}

TEST_F(ReverbTest, ItsTailsFollowTheTempo) {
    constexpr unsigned rate = 16000;
    for (const std::string tail : {"ReverbTailOne", "ReverbTailTwo"}) {
        // The early section and the other tail are off, so that the sound depends on the tail
        // under test.
        const Settings alone{{"ReverbEarlyOneBypass", true},
                             {tail == "ReverbTailOne" ? "ReverbTailTwoBypass" : "ReverbTailOneBypass", true}};
        const auto set = [&](Reverb& reverb, const char* param, DSP::ParamValueVariant value) {
            reverb.SetParamByName(ElementThreadID::UI, String(tail + param), value);
        };
        // One reverb takes its time from the tempo and the other has the equal time set in
        // seconds. They have to sound alike after each change.
        const auto synced = Make(alone, rate), timed = Make(alone, rate);
        set(*synced, "HostSyncReverbTimeEnabled", true);
        set(*synced, "HostSyncReverbTime", 13u); // a quarter note
        set(*timed, "ReverbTime", 1.f);
        // At 150 beats a minute a quarter note is 0.4 s, at 60 it is 1 s. The tempo changes while
        // the reverb runs, so a time worked out only once at the start would fail. Both play
        // equally long to stay in step.
        for (const double tempo : {150., 60.}) {
            host.tempo = tempo;
            for (Reverb* const reverb : {&*synced, &*timed}) {
                auto signal = MakeNoise(2, rate);
                Process(*reverb, signal);
            }
        }
        const auto expectSame = [&](const char* change) {
            const Difference difference(*synced, *timed, rate);
            EXPECT_LT(difference.sound, 1e-3) << tail << change;
            EXPECT_NEAR(difference.level, 1, 1e-3) << tail << change;
        };
        expectSame(", another tempo");
        set(*synced, "HostSyncReverbTime", 10u); // an eighth note
        set(*timed, "ReverbTime", 0.5f);
        // An eighth note at 60 beats a minute is 0.5 s.
        expectSame(", another note");
        // The note would last some 3e-8 s here, so the time has to stop at its lower limit.
        host.tempo = 1e9;
        set(*timed, "ReverbTime", 0.02f); // the shortest
        expectSame(", a wild tempo");
        set(*synced, "ReverbTime", 1.5f);
        set(*timed, "ReverbTime", 1.5f);
        set(*synced, "HostSyncReverbTimeEnabled", false);
        // The time in seconds was set while the tempo still ruled. It has to be remembered and
        // take effect once the synchronization is off.
        expectSame(", no tempo");
    }
}

// A low note has no steep steps of its own.
TEST_F(ReverbTest, GlidesToNewSettings) {
    const struct {
        std::vector<const char*> params; // each with its section alone
        std::vector<DSP::ParamValueVariant> values;
        // The largest step allowed between neighbouring samples. The input itself has steps of at
        // most 0.5 * 2 * pi * 50 / 44100, about 0.0036.
        float steepest;
    } cases[] = {
        {{"ReverbEarlyOneEarlyLevel", "ReverbTailOneReverbLevel", "ReverbTailTwoReverbLevel"},
         {-3.f, -30.f, -3.f},
         0.1f},
        {{"ReverbEarlyOneReverbSize", "ReverbTailOneReverbSize", "ReverbTailTwoReverbSize"},
         {4.f, 40.f, 4.f, 10.f, 4.f},
         0.03f},
        {{"ReverbTailOneReverbType", "ReverbTailTwoReverbType"}, {0u, 1u, 0u}, 0.04f},
        {{"ReverbEarlyOneEarlyTime", "ReverbTailOneEnvelopeTime", "ReverbTailTwoEnvelopeTime"},
         {0.f, 200.f, 0.f},
         0.05f},
        {{"ReverbTailOneReverbTime", "ReverbTailTwoReverbTime"}, {0.2f, 8.f, 0.2f}, 0.06f},
        {{"PreDelay"}, {0.f, 300.f, 0.f}, 0.03f},
    };

    for (const auto& [params, values, limit] : cases) {
        for (const std::string param : params) {
            const auto reverb = Make();
            // Switches off the sections that the parameter doesn't belong to, so that they can't
            // hide a jump. The pre-delay belongs to none and is tested with all of them on.
            for (const std::string section : {"ReverbEarlyOne", "ReverbTailOne", "ReverbTailTwo"})
                Set(*reverb,
                    {{(section + "Bypass").c_str(), !param.starts_with(section) && param != "PreDelay"}});
            std::array<float, 2> last{}; // of each channel
            for (const auto& value : values) {
                Set(*reverb, {{param.c_str(), value}});
                // Two seconds hold exactly 100 periods of 50 Hz, so the input goes on smoothly
                // from one value to the next and any jump comes from the change.
                auto signal = Signal(2, std::vector<float>(2 * 44100));
                for (auto& channel : signal)
                    for (std::size_t i = 0; i < channel.size(); ++i)
                        channel[i] = 0.5f * std::sin(2 * std::numbers::pi_v<float> * 50 * float(i) / 44100);
                Process(*reverb, signal);
                for (std::size_t c = 0; c < 2; ++c) {
                    // The last sample of the former run goes in front, so that a jump right at the
                    // change is measured too. For the first run it is zero, as the sine also
                    // starts there.
                    signal[c].insert(signal[c].begin(), last[c]);
                    last[c] = signal[c].back();
                    EXPECT_LT(GetSteepest(signal[c]), limit) << param;
                }
            }
        }
    }
}

TEST_F(ReverbTest, BeginsAfterThePreDelay) {
    const auto getOnset = [this](const Settings& settings) {
        const auto reverb = Make(settings);
        // Longer than the latest onset expected, 44100 samples after the least one.
        auto signal = MakeImpulse(50000);
        Process(*reverb, signal);
        return GetOnset(signal[0]);
    };
    // Even with no pre-delay the sound needs at least 32 samples. This onset is the base for the
    // others, so that only the added delay is compared.
    const auto least = getOnset({{"PreDelay", 0.f}});
    EXPECT_GE(least, 32u);
    EXPECT_LT(least, 64u);
    // 500 ms at 44100 Hz are 22050 samples.
    EXPECT_EQ(getOnset({{"PreDelay", 500.f}}), least + 22050);
    host.tempo = 120;
    // Choice 16 lasts one beat here: 60 / 120 = 0.5 s, and a whole second at a tempo of 60 below.
    EXPECT_EQ(getOnset({{"HostSyncPreDelayEnabled", true}, {"HostSyncPreDelay", 16u}}), least + 22050);
    host.tempo = 60;
    EXPECT_EQ(getOnset({{"HostSyncPreDelayEnabled", true}, {"HostSyncPreDelay", 16u}}), least + 44100);
}

TEST_F(ReverbTest, NeverGrowsAndEndsInSilence) {
    // Settings with the given reverb time, in which both tails get the same balance and damping
    // frequency.
    const auto makeLong = [](float seconds) {
        Settings settings;
        for (const char* const id : {"ReverbTailOneReverbTime", "ReverbTailTwoReverbTime"})
            settings.emplace_back(id, seconds);
        for (const char* const id : {"ReverbTailOneHiLoBalance", "ReverbTailTwoHiLoBalance"})
            settings.emplace_back(id, 0.5f);
        for (const char* const id : {"ReverbTailOneDampingFrequency", "ReverbTailTwoDampingFrequency"})
            settings.emplace_back(id, 20000.f);
        return settings;
    };
    for (const float size : {4.f, 40.f}) {
        auto settings = makeLong(24);
        settings.emplace_back("ReverbTailOneReverbSize", size);
        settings.emplace_back("ReverbTailTwoReverbSize", size);
        const auto reverb = Make(settings);
        auto signal = MakeNoise(2, 44100);
        Process(*reverb, signal);
        // Only the second half of the noise, when the reverb has built up, is the level that the
        // first silent second has to stay below.
        double last = GetLevel(signal[0], 22050, 44100);
        for (unsigned second = 0; second < 5; ++second) {
            // A buffer of zeros each time; otherwise the reverb would hear its own output again
            // and could well grow.
            signal = Signal(2, std::vector<float>(44100));
            Process(*reverb, signal);
            const double level = GetLevel(signal[0], 0, 44100);
            EXPECT_LT(level, last) << size << " m, second " << second;
            last = level;
        }
        // With a time of 24 s there must still be sound after five seconds, so a tail that is
        // simply cut off fails as well.
        EXPECT_GT(last, 1e-3) << size;
    }
    const auto reverb = Make(makeLong(1));
    // The noise stops after 10000 frames. The tail still sounds after one second, but from the
    // fourth on each sample has to be exactly zero and not just very small.
    auto signal = MakeNoise(2, 5 * 44100);
    for (auto& channel : signal)
        std::fill(channel.begin() + 10000, channel.end(), 0.f);
    Process(*reverb, signal);
    EXPECT_GT(GetPeak(signal[0], 44100), 0);
    EXPECT_EQ(GetPeak(signal[0], 4 * 44100), 0);
}

TEST_F(ReverbTest, BearsExtremeRatesAndSettings) {
    // Puts the delay, the sizes and the early and envelope times at one end of their ranges or at
    // the other. The chorus is as deep and fast in both.
    const auto makeExtreme = [](bool high) {
        Settings settings{{"PreDelay", high ? 1000.f : 0.f},
                          {"ChorusDepth", 100.f},
                          {"ChorusRate", 4.f},
                          {"ReverbEarlyOneReverbSize", high ? 40.f : 4.f},
                          {"ReverbEarlyOneEarlyTime", high ? 250.f : 0.f}};
        for (const char* const id : {"ReverbTailOneReverbSize", "ReverbTailTwoReverbSize"})
            settings.emplace_back(id, high ? 40.f : 4.f);
        for (const char* const id : {"ReverbTailOneEnvelopeTime", "ReverbTailTwoEnvelopeTime"})
            settings.emplace_back(id, high ? 250.f : 0.f);
        return settings;
    };
    for (const float sampleRate : {8000.f, 192000.f, 384000.f})
        for (const bool high : {false, true}) {
            const auto reverb = Make(makeExtreme(high), sampleRate);
            const auto frames = unsigned(sampleRate / 4);
            auto signal = MakeNoise(2, frames);
            Process(*reverb, signal);
            // Jumps to the opposite end in the middle of the sound, so that each rate is tried in
            // both directions.
            Set(*reverb, makeExtreme(!high));
            for (unsigned i = 0; i < 3; ++i) {
                signal = MakeNoise(2, frames);
                Process(*reverb, signal);
            }
            // Checks the last quarter of a second: there is sound, and it hasn't run away from an
            // input that peaks at 0.5.
            EXPECT_GT(GetPeak(signal[0]), 0.1f) << sampleRate << ", " << high;
            EXPECT_LT(GetPeak(signal[0]), 10) << sampleRate << ", " << high;
        }
}

TEST_F(ReverbTest, RecoversFromBadSamples) {
    constexpr float infinity = std::numeric_limits<float>::infinity();
    // 3e38 is still finite, but close to the largest float of about 3.4e38, so doubling it already
    // gives infinity.
    for (const float bad : {std::numeric_limits<float>::quiet_NaN(), infinity, -infinity, 3e38f}) {
        const auto reverb = Make();
        auto signal = MakeNoise(2, 44100);
        signal[0][1000] = signal[1][2000] = bad;
        Process(*reverb, signal);
        // One NaN or infinity anywhere in the output makes this level infinite or NaN, so the
        // whole second is checked at once.
        EXPECT_TRUE(std::isfinite(GetLevel(signal[0], 0, 44100))) << bad;
        // The reverb must also go on sounding afterwards; falling silent for good would be no
        // recovery.
        EXPECT_GT(GetLevel(signal[1], 30000, 44100), 0.1) << bad;
    }
}

TEST_F(ReverbTest, KeepsTheLevelOfTheDrySignal) {
    // -12 dB is a quarter of the amplitude. The output is still expected near the level of the
    // input, so the reverb has to make up for what the level controls take away.
    const auto reverb = Make({{"ReverbEarlyOneEarlyLevel", -12.f},
                              {"ReverbTailOneReverbLevel", -12.f},
                              {"ReverbTailTwoReverbLevel", -12.f}});
    auto signal = MakeNoise(2, 4 * 44100);
    // Measured before the call, which overwrites the noise.
    const double dry = GetLevel(signal[0], 0, 44100);
    Process(*reverb, signal);
    EXPECT_NEAR(GetLevel(signal[0], 3 * 44100, 4 * 44100) / dry, 1, 0.4);

    // A loud first sample doesn't count as the level.
    const auto fresh = Make();
    signal = Signal(2, std::vector<float>(44100));
    for (auto& channel : signal)
        for (std::size_t i = 0; i < channel.size(); ++i)
            channel[i] = 0.5f * std::cos(0.02f * float(i));
    Process(*fresh, signal);
    EXPECT_LT(GetPeak(signal[0]), 2);
}

TEST_F(ReverbTest, GetsNoLouderWhileAllLevelsAreAutomated) {
    constexpr unsigned step = 441, count = 300;
    // Twice a second all levels fall by this depth, and are back at once.
    const auto play = [this](float depth) {
        const auto reverb = Make();
        auto signal = MakeNoise(2, count * step);
        for (unsigned i = 0; i < count; ++i) {
            // Within 50 steps of 10 ms the level falls evenly from -3 to about -39 dB for a depth
            // of 37, then jumps back. With a depth of 0 it stays at -3.
            const float level = -3 - depth * float(i % 50) / 50;
            Set(*reverb, {{"ReverbEarlyOneEarlyLevel", level},
                          {"ReverbTailOneReverbLevel", level},
                          {"ReverbTailTwoReverbLevel", level}});
            float* const channels[] = {signal[0].data() + i * step, signal[1].data() + i * step};
            // Called directly and not through the helper, so that each block begins with a new
            // level.
            reverb->Process(step, channels);
        }
        return signal[0];
    };
    const auto steady = play(0), automated = play(37);
    double loudest = 0;
    // The first second is left out, while the reverb still builds up. After that each step of 10
    // ms is compared with the same step of the steady run, so a short burst isn't averaged away.
    for (unsigned at = count / 3 * step; at < count * step; at += step)
        loudest = std::max(loudest, GetLevel(automated, at, at + step) / GetLevel(steady, at, at + step));
    EXPECT_LT(loudest, 1.2);
}

TEST_F(ReverbTest, StartsFromSilenceAfterABypass) {
    const auto reverb = Make();
    auto signal = MakeNoise(2, 22050);
    Process(*reverb, signal);
    Set(*reverb, {{"GlobalBypass", true}});
    signal = MakeNoise(2, 22050);
    const auto dry = signal;
    Process(*reverb, signal);
    // The dry signal is aligned to the latency of the wet one.
    EXPECT_TRUE(std::equal(signal[0].begin() + 2000 + 32, signal[0].end(), dry[0].begin() + 2000));
    // Pushes the last 32 delayed samples of the dry noise out, so that only a forgotten tail could
    // sound below.
    signal = Signal(2, std::vector<float>(64));
    Process(*reverb, signal);
    Set(*reverb, {{"GlobalBypass", false}});
    signal = Signal(2, std::vector<float>(22050));
    Process(*reverb, signal);
    // Exactly zero: nothing played before or during the bypass may come back.
    EXPECT_EQ(GetPeak(signal[0]), 0);
}

// After a bypass, input that starts in the middle of a note mustn't click. Otherwise notes keep their
// beginning.
TEST_F(ReverbTest, FadesItsInputInOnlyAfterABypass) {
    // With the tails off and a pre-delay of 4410 samples, the first reflection arrives after the
    // 2000 samples that are skipped below.
    const Settings dullRoom{
        {"ReverbTailOneBypass", true}, {"ReverbTailTwoBypass", true}, {"PreDelay", 100.f}};
    const auto makeNote = [] {
        Signal note(2, std::vector<float>(22050));
        for (auto& channel : note)
            for (std::size_t i = 0; i < channel.size(); ++i)
                channel[i] = 0.5f * std::cos(0.02f * float(i));
        return note;
    };
    const auto respond = [&](Reverb& reverb) {
        auto note = makeNote();
        Process(reverb, note);
        // The bypass itself has faded by then.
        float steepest = 0;
        for (std::size_t i = 2000; i < note[0].size(); ++i)
            steepest = std::max(steepest, std::abs(note[0][i] - note[0][i - 1]));
        return steepest;
    };
    // A fresh reverb keeps the hard beginning, and this is the measure for the other two cases.
    const float atOnce = respond(*Make(dullRoom));
    const auto reverb = Make(dullRoom);
    const auto bypass = [&](bool bypassed) { Set(*reverb, {{"GlobalBypass", bypassed}}); };
    bypass(true);
    // The note plays on during the bypass, so the reverb really passes through that state before
    // it is switched back.
    respond(*reverb);
    bypass(false);
    EXPECT_LT(respond(*reverb), 0.5f * atOnce);

    bypass(true);
    respond(*reverb);
    // A reset ends the old sound, so what follows is a new beginning and not the middle of a note.
    // The fade must be dropped, and the response is the same as that of a fresh reverb.
    reverb->ResetProcessingState(); // by the host
    bypass(false);
    EXPECT_FLOAT_EQ(respond(*reverb), atOnce);
}

TEST_F(ReverbTest, AllocatesNothingWhileItRuns) {
    const auto reverb = Make();
    auto signal = MakeNoise(2, 8192);
    host.processingActive = true; // changes travel as commands
    for (const Settings& change :
         {Settings{{"ReverbTailOneReverbSize", 30.f}, {"ReverbTailTwoReverbType", 1u}, {"PreDelay", 100.f}},
          Settings{{"ReverbTailTwoReverbLevel", 0.f}},
          Settings{{"ReverbEarlyOneEarlyTime", 90.f}, {"UseFixedSeed", false}, {"GlobalBypass", true}}}) {
        Set(*reverb, change);
        // Begins after the settings are made, so that it watches only the processing, which then
        // has to carry out the waiting changes without allocating.
        const TestSupport::RealtimeGuard guard(true);
        float* const channels[] = {signal[0].data(), signal[1].data()};
        // Very short blocks come first, right after the change, then long ones. 8192 is the length
        // of the buffers and can't be exceeded.
        for (const std::uint32_t frames : {1u, 31u, 1024u, 8192u, 8192u})
            reverb->Process(frames, channels);
        EXPECT_EQ(guard.Violation(), nullptr);
    }
}

TEST_F(ReverbTest, RunsInOtherLayouts) {
    const auto stereo = Make();
    auto expected = MakeNoise(1, 20000);
    auto signal = expected;
    // The stereo reverb gets the mono signal on both sides, so that the two can be compared.
    expected.push_back(expected[0]);
    Process(*stereo, expected);

    // The level depends on the number of channels.
    const auto mono = Make({}, 44100, DSP::ChannelConfig::Mono);
    Process(*mono, signal);
    // The timing must agree exactly, the level only roughly.
    EXPECT_EQ(GetOnset(signal[0]), GetOnset(expected[0]));
    EXPECT_NEAR(GetLevel(signal[0], 0, 20000) / GetLevel(expected[0], 0, 20000), 1, 0.3);

    const auto quad = DSP::ChannelConfig(4);
    ASSERT_GT(DSP::GetChannelCount(quad), 2u);
    const auto surround = Make({}, 44100, quad);
    signal = MakeNoise(DSP::GetChannelCount(quad), 20000);
    // Copied before the call overwrites the channels.
    expected.assign(signal.begin(), signal.begin() + 2);
    Process(*surround, signal);
    // A new one, since the stereo reverb above has played already and its tail and modulation
    // would differ.
    const auto reference = Make();
    Process(*reference, expected);
    EXPECT_EQ(signal[0], expected[0]);
    EXPECT_EQ(signal[1], expected[1]);
    // Only the first two channels carry reverb. The noise put into the third has to be gone after
    // 2000 samples.
    EXPECT_EQ(GetPeak(signal[2], 2000), 0);
}

TEST_F(ReverbTest, SavesTheSeedOfItsModulation) {
    const auto respond = [](Reverb& reverb) {
        auto signal = MakeImpulse(22050);
        Process(reverb, signal);
        return signal;
    };
    const Settings ownSeed{{"UseFixedSeed", false}};
    // Three reverbs with seeds of their own; the third one is to take over that of the first.
    const auto first = Make(ownSeed), second = Make(ownSeed), restored = Make(ownSeed);
    std::array<std::uint8_t, 8> state{}, otherState{}, defaultState{};
    ASSERT_EQ(first->GetExtraStateSize(), state.size());
    first->WriteExtraState(state);
    second->WriteExtraState(otherState);
    first->WriteDefaultExtraState(defaultState);
    // The state starts with the bytes 1, 0, 0, 0. The default state has the same start and only
    // zeros after it.
    EXPECT_THAT(std::vector(state.begin(), state.begin() + 4), testing::ElementsAre(1, 0, 0, 0));
    EXPECT_NE(state, otherState);
    EXPECT_THAT(defaultState, testing::ElementsAre(1, 0, 0, 0, 0, 0, 0, 0));

    restored->ApplyExtraState(state);
    // Neither the default state nor one that is a byte too short may replace the seed restored
    // just before. If either did, the response below would no longer equal that of the first
    // reverb.
    restored->ApplyExtraState(defaultState);
    restored->ApplyExtraState(std::span(otherState).first(7));
    const auto response = respond(*first);
    EXPECT_EQ(respond(*restored), response);
    EXPECT_NE(respond(*second), response);
    // With the fixed seed, two separate reverbs give the same response.
    EXPECT_EQ(respond(*Make()), respond(*Make()));

    // While the seed is fixed, a restored one is kept for later.
    const auto fixed = Make(), undisturbed = Make();
    respond(*fixed);
    respond(*undisturbed);
    // Restored in the middle of a run. The sound goes on as if nothing had happened, yet the state
    // written afterwards is the one restored.
    fixed->ApplyExtraState(state);
    EXPECT_EQ(respond(*fixed), respond(*undisturbed));
    // The comma writes the state first and then compares the buffer, which still held the state of
    // another reverb.
    EXPECT_EQ((fixed->WriteExtraState(otherState), otherState), state);
}

// Plays four seconds, writes and restores the state in one of two runs, and plays on. The second
// part must be equal to the last bit, so restoring mustn't restart the modulation or clear the
// tail.
TEST_F(ReverbTest, GoesOnWithAFixedSeedWhenAStateIsRestored) {
    const auto respond = [this](bool restores) {
        const auto reverb = Make({{"UseFixedSeed", true}});
        auto signal = MakeNoise(2, 4 * 44100);
        Process(*reverb, signal);
        if (restores) {
            std::array<std::uint8_t, 8> state{};
            reverb->WriteExtraState(state);
            reverb->ApplyExtraState(state);
        }
        // The output of the first pass is the input of the second, in both runs alike.
        Process(*reverb, signal);
        return signal;
    };
    EXPECT_EQ(respond(true), respond(false));
}

// Checks that the indices computed from the enums are those under which the reverb has registered
// the names. Code that sets parameters by index, as the loudness test above does, would otherwise
// turn the wrong control without any error.
TEST_F(ReverbTest, NumbersItsParameters) {
    const auto reverb = Make();
    const std::pair<const char*, unsigned> indices[] = {
        {"GlobalBypass", GetParamIndex(ReverbGlobalParam::GlobalBypass)},
        {"UseFixedSeed", GetParamIndex(ReverbGlobalParam::UseFixedSeed)},
        {"ReverbEarlyOneEarlyLevel", GetParamIndex(ReverbEarlyParam::EarlyLevel)},
        {"ReverbEarlyOneBypass", GetParamIndex(ReverbEarlyParam::Bypass)},
        {"ReverbTailOneReverbType", GetParamIndex(ReverbTail::ReverbTailOne, ReverbTailParam::ReverbType)},
        {"ReverbTailTwoReverbSize", GetParamIndex(ReverbTail::ReverbTailTwo, ReverbTailParam::ReverbSize)},
        {"ReverbTailTwoBypass", GetParamIndex(ReverbTail::ReverbTailTwo, ReverbTailParam::Bypass)},
    };
    for (const auto& [id, index] : indices)
        EXPECT_EQ(reverb->GetParamIndexForID(id), index) << id;
}

} // namespace
} // namespace OrvelReverb
