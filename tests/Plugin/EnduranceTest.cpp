/*
 * Puts whole plugin instances under strain and checks that they go on sounding right. The tests
 * drive an Instance with noise, extreme values, broken input, odd musical times and damaged
 * states, and compare the output with generous bounds instead of stored sound. Many end with
 * ListenToTail, since an instance that fell silent would meet an upper bound as well. Randomizer
 * moves and reads the parameters, and PlayingThread keeps sound running while a test changes the
 * same instance. The random generators have fixed seeds, so a failure can be repeated except where
 * it hangs on thread timing.
 */
#include "Plugin/Instance.h"
#include "Plugin/Sound.h"
#include "PluginCore/State/StateChunk.h"
#include "Product/DSP/Signal.h"

#include <atomic>
#include <functional>
#include <limits>
#include <optional>
#include <thread>

using TestSupport::Instance;
using TestSupport::Layout;
using TestSupport::Sound;
using TestSupport::State;

namespace {

// Given in place of a block length. Code that compares lengths must test for it first, since 0
// would pass as a very short block.
constexpr std::uint32_t randomBlocks = 0;
constexpr float loudest = 1000; // with all gains up
constexpr float infinity = std::numeric_limits<float>::infinity();

// The peak of what rings on after noise at 48 kHz, when the dry sound has long passed.
float ListenToTail(Instance& instance) {
    // At 48 kHz this is 0.2 s of noise, 0.1 s without input and then 0.05 s that are measured. An
    // instance at another rate must be set back first, or the times no longer fit.
    Sound(9600).FillWithNoise().Play(instance, 480);
    Sound(4800).Play(instance, 480);
    return Sound(2400).Play(instance, 480).GetPeak();
}

// Sets each parameter whose name contains the text, with case counting, so one call can change
// several. A text that matches nothing changes nothing and reports nothing. The value is in the
// parameter's own unit, not a share of its range.
void SetAll(Instance& instance, const char* partOfName, float value) {
    const auto parameters = instance.GetParameters();
    for (std::uint32_t i = 0; i < parameters.size(); ++i)
        if (std::strstr(parameters[i].name, partOfName))
            instance.SetValue(Instance::UI, i, value);
}

// A copy has another identity and name.
std::string GetTextWithoutIdentityAndName(const State& state) {
    std::string text = DecodeStateChunk(state).value();
    for (const char* key : {"\"PluginUUID\"", "\"PluginName\""}) {
        // Cuts from the key up to the next closing brace, which itself stays. Both keys must be
        // present: for a missing one erase gets npos as its start and throws.
        const auto start = text.find(key);
        text.erase(start, text.find('}', start) - start);
    }
    return text;
}

// Holds a reference, so the instance must outlive it. Each new object starts its generator at the
// same seed and thus repeats the same moves, while a second MoveAll on one object goes on to other
// values. GetAll keeps the order of the parameters, so that two results can be compared directly.
class Randomizer {
public:
    explicit Randomizer(Instance& target) : instance(target), parameters(target.GetParameters()) {}

    // Moves all to that share of their ranges, or each to a random one.
    void MoveAll(Instance::Side side, std::optional<float> share = {}) {
        for (std::uint32_t i = 0; i < parameters.size(); ++i) {
            // The argument of value_or is evaluated even when a share is given, so the generator
            // moves on in either case. A share of 0.25 in a range from -20 to 20 gives -10.
            const float place = share.value_or(std::uniform_real_distribution<float>(0, 1)(random));
            instance.SetValue(side, i, std::lerp(parameters[i].minimum, parameters[i].maximum, place));
        }
    }

    std::vector<float> GetAll(Instance::Side side = Instance::UI) const {
        std::vector<float> values;
        for (std::uint32_t i = 0; i < parameters.size(); ++i)
            values.push_back(instance.GetValue(side, i));
        return values;
    }

private:
    Instance& instance;
    const std::vector<HostParameterInfo> parameters;
    std::minstd_rand random{7};
};

// Processes noise on a thread of its own until it ends.
class PlayingThread {
public:
    explicit PlayingThread(Instance& target)
        : thread([this, &target] {
              Sound sound(2048);
              // The flag is read between rounds, so a round that has begun is always finished and
              // counted.
              while (!ended) {
                  sound.FillWithNoise().Play(target, randomBlocks);
                  // Once false it stays false, so one loud round is remembered to the end.
                  isSound = isSound && sound.GetPeak() < loudest;
                  ++rounds;
              }
          }) {}

    // Waits first, so that the last event is still heard. The result is read only after the join,
    // which is what allows isSound to be a plain bool.
    ~PlayingThread() {
        WaitForSound();
        ended = true;
        thread.join();
        EXPECT_TRUE(isSound);
    }

    // Waits until blocks have met what has just happened.
    void WaitForSound() const {
        // One round is not enough, as it may have begun before the event. With start at 7, the
        // round that makes 8 may be half over, but the one that makes 9 began afterwards.
        for (const int start = rounds; rounds < start + 2;)
            std::this_thread::yield();
    }

private:
    std::atomic<bool> ended = false;
    std::atomic<int> rounds = 0;
    bool isSound = true;
    // Must remain the last member: the thread starts as soon as it is constructed and uses the
    // members above, which have to be initialized by then.
    std::thread thread;
};

// One instance goes through all layouts, and sounds in each as a new one does.
TEST(EnduranceTest, SoundsTheSameInBlocksOfAnyLength) {
    Instance instance;
    for (const float rate : {8000.f, 11025.f, 44100.f, 50000.5f, 96000.f, 384000.f})
        for (const std::uint32_t config : {0u, 1u}) {
            SCOPED_TRACE(testing::Message() << rate << " Hz, " << config + 1 << " channels");
            // Begins when the tails have set in.
            const auto play = [rate](Instance& player, std::uint32_t blockSize) {
                Sound(std::uint32_t(rate / 10)).FillWithNoise().Play(player, 512);
                // Tiny blocks get 1500 samples to save time. The others get 17000, so that even
                // 16384 fits in once, with a rest of 616.
                const bool isShort = blockSize != randomBlocks && blockSize < 100;
                return Sound(isShort ? 1500 : 17000).FillWithNoise(0.1f).Play(player, blockSize);
            };
            Instance fresh({rate, config});
            EXPECT_TRUE(fresh.Restore(instance.Save())); // with the seed of the modulation
            fresh.SetActive(true);
            // Serves as the reference for all block lengths below, which works only if both
            // players get the same noise.
            const Sound expected = play(fresh, 512);
            EXPECT_LT(expected.GetPeak(), 5);
            // Makes sure that there is a tail at all, since two instances without one would also
            // agree.
            Sound(std::uint32_t(rate / 20)).Play(fresh, 512);
            EXPECT_GT(Sound(2000).Play(fresh, 512).GetPeak(), 0.001f);

            instance.SetLayout({rate, config});
            for (const std::uint32_t blockSize : {1u, 17u, 64u, 2027u, 16384u, randomBlocks}) {
                EXPECT_LT(play(instance, blockSize).GetDifference(expected), 1e-4f) << blockSize;
                instance.SetActive(true); // forgets the sound
            }
        }
}

TEST(EnduranceTest, BearsEveryValueOfEveryParameter) {
    Instance instance;
    const auto parameters = instance.GetParameters();
    ASSERT_FALSE(parameters.empty());
    SetAll(instance, "Bypass", 0);
    for (const auto side : {Instance::Audio, Instance::UI})
        for (std::uint32_t i = 0; i < parameters.size(); ++i) {
            const auto& info = parameters[i];
            // The list is built before the loop runs, so its last entry is the value from before
            // the changes. Each parameter is thereby put back before the next one is tried.
            for (const float value :
                 {info.minimum, info.maximum, -infinity, infinity, NAN, instance.GetValue(side, i)}) {
                SCOPED_TRACE(testing::Message() << info.name << " " << value);
                instance.SetValue(side, i, value);
                EXPECT_LT(Sound(600).FillWithNoise().Play(instance, 100).GetPeak(), loudest);
                // For infinities and NAN only the sound is checked. What value the instance then
                // holds is left open, and NAN would not even equal itself.
                if (std::isfinite(value)) {
                    EXPECT_EQ(instance.GetValue(side, i), value);
                }
            }
        }
    EXPECT_GT(ListenToTail(instance), 0.01f);

    // All at once: at their least, at their greatest and anywhere.
    Randomizer randomizer(instance);
    for (int i = 0; i < 12; ++i) {
        // Round 0 puts all at their minimum, round 1 at their maximum, and rounds 2 to 11 at
        // random places. Bypass is moved along with them and so has to be switched off again.
        randomizer.MoveAll(Instance::Audio, i < 2 ? std::optional<float>(i) : std::nullopt);
        SetAll(instance, "Bypass", 0);
        EXPECT_LT(Sound(9600).FillWithNoise().Play(instance, randomBlocks).GetPeak(), loudest) << i;
    }
}

TEST(EnduranceTest, BearsAnyInput) {
    std::minstd_rand random{3};
    // Gives the odd value about once in a hundred samples and 0.1 otherwise. The generator is held
    // by reference and shared by the inputs, so a change in their order changes what they draw.
    const auto sometimes = [&random](float value) {
        return [&random, value] { return random() % 100 ? 0.1f : value; };
    };
    const std::pair<const char*, std::function<float()>> inputs[] = {
        {"denormals", [] { return 1e-41f; }},
        {"full scale", [&random] { return random() % 2 ? 1.f : -1.f; }},
        {"far too loud", sometimes(1e30f)},
        {"the greatest", sometimes(std::numeric_limits<float>::max())},
        {"infinity", sometimes(infinity)},
        {"no numbers", sometimes(NAN)},
        {"nothing but no numbers", [] { return NAN; }},
    };
    for (const bool isMoved : {false, true}) {
        // Takes a new instance each time, so no input can affect the next measurement. The moved
        // settings are the same in each call, because a new Randomizer repeats its sequence; only
        // so can the results be compared with the usual one.
        const auto listenAfter = [isMoved](const std::function<float()>& input) {
            Instance instance;
            if (isMoved) {
                Randomizer(instance).MoveAll(Instance::UI);
                SetAll(instance, "Dry/Wet", 100);
                // So that there is a tail, and that it comes and goes in time.
                SetAll(instance, "Decay", 1);
                for (const char* name : {"Bypass", "Sync", "Pre-Delay", "Level", "Output Gain"})
                    SetAll(instance, name, 0);
            }
            Sound(24000).Fill(input).Play(instance, 512);
            Sound(48000).Play(instance, 512);
            return ListenToTail(instance);
        };
        const float usual = listenAfter([] { return 0.f; });
        // Also keeps the division below from dividing by zero.
        EXPECT_GT(usual, 1e-4f);
        for (const auto& [name, input] : inputs) {
            SCOPED_TRACE(testing::Message() << name << (isMoved ? ", moved" : ""));
            // The level matcher remembers loud sound.
            EXPECT_NEAR(20 * std::log10(listenAfter(input) / usual), 0, 24);
        }
    }
}

TEST(EnduranceTest, BearsAnyMusicalTime) {
    Instance instance;
    std::minstd_rand random{5};
    const double tempos[] = {120, 0, -1, 1e-9, 1e12, std::numeric_limits<double>::infinity(), NAN, 61.7};
    const double positions[] = {
        0, -48000, 1e18, -1e18, NAN, 12345.678, std::numeric_limits<double>::infinity()};
    SetAll(instance, "Sync", 1);
    for (int i = 0; i < 300; ++i) {
        HookMusicalContext context{};
        context.tempo = tempos[random() % std::size(tempos)];
        context.samplePosition = positions[random() % std::size(positions)];
        context.samplePositionValid = random() % 4 != 0;
        // Codes run from 0 to 6 and both parts of the signature from 0 to 8, so zero turns up as a
        // denominator too.
        context.transportCode = random() % 7;
        context.signatureNumerator = random() % 9;
        context.signatureDenominator = random() % 9;
        // Every fifth round, beginning with the first, passes no context at all.
        const float peak =
            Sound(512).FillWithNoise().Play(instance, randomBlocks, i % 5 ? &context : nullptr).GetPeak();
        ASSERT_LT(peak, loudest) << context.tempo << " BPM at " << context.samplePosition;
    }
    SetAll(instance, "Sync", 0);
    EXPECT_GT(ListenToTail(instance), 0.01f);
}

TEST(EnduranceTest, PlaysOnWhateverHappensMeanwhile) {
    Instance instance;
    Randomizer randomizer(instance);
    const auto initial = instance.Save();
    // The configuration 47 is far from the 0 and 1 used elsewhere here. With ten rounds over six
    // entries, it is also the last one set.
    constexpr Layout layouts[] = {{96000, 1}, {8000, 0}, {44100, 1}, {48000, 47}, {192000, 0}, {48000, 1}};
    const auto automate = [&](Instance::Side side, int i) {
        randomizer.MoveAll(side, i < 2 ? std::optional<float>(i) : std::nullopt);
        SetAll(instance, "Bypass", 0);
    };
    const std::pair<const char*, std::function<void(int)>> events[] = {
        {"automation", [&](int i) { automate(Instance::UI, i); }},
        {"automation on the side of the audio", [&](int i) { automate(Instance::Audio, i); }},
        {"audio configuration", [&](int i) { instance.SetLayout(layouts[i % std::size(layouts)]); }},
        {"activation", [&](int i) { instance.SetActive(i % 2); }},
        {"saving and restoring",
         [&](int i) { EXPECT_TRUE(instance.Restore(i % 2 ? initial : instance.Save())); }},
        {"another instance", [&](int) { EXPECT_TRUE(Instance().Restore(initial)); }},
    };
    for (const auto& [name, event] : events) {
        SCOPED_TRACE(name);
        // Made anew for each event and declared after the trace, so it is destroyed first and a
        // failure in its destructor still carries the event's name.
        const PlayingThread playing(instance);
        for (int i = 0; i < 10; ++i) {
            event(i);
            playing.WaitForSound();
        }
    }
    // Back to the default layout, as the events leave another one behind and ListenToTail counts
    // on 48 kHz.
    instance.SetLayout({});
    EXPECT_TRUE(instance.Restore(initial));
    EXPECT_GT(ListenToTail(instance), 0.01f);
}

// As hosts do with their own presets and snapshots.
TEST(EnduranceTest, RestoresAStateWithoutAClickWhileMusicPlays) {
    Instance instance({.channelConfig = 0});
    std::vector<float> heard;
    const auto play = [&](std::size_t frames) {
        // Adds whole blocks of 64, so the lengths asked for should be multiples of it, as 48000
        // and 9600 are. The phase follows from all that was heard so far, which keeps the sine
        // unbroken between calls; a jump in the input would look like a click.
        for (const auto end = heard.size() + frames; heard.size() < end;) {
            float block[64];
            for (std::size_t i = 0; i < std::size(block); ++i)
                block[i] = 0.5f * std::sin(0.01f * float(heard.size() + i));
            // Processed in place, with a single channel to match configuration 0.
            float* const channels[] = {block};
            instance.Process(std::size(block), channels);
            heard.insert(heard.end(), std::begin(block), std::end(block));
        }
        return TestSupport::GetSteepest(heard);
    };
    State states[2];
    for (const bool isWet : {false, true}) {
        SetAll(instance, "Dry/Wet", isWet ? 100 : 50);
        states[isWet] = instance.Save();
    }
    const float usual = play(48000);
    for (int i = 0; i < 6; ++i) {
        // Begins with the state at 50, as the instance was left at 100, so each restoring really
        // changes the sound.
        EXPECT_TRUE(instance.Restore(states[i % 2]));
        // The steepest place is sought in everything heard so far, so after one click the later
        // rounds fail too.
        EXPECT_LT(play(9600), 2 * usual) << i;
    }
}

TEST(EnduranceTest, BringsEveryValueBack) {
    // Optional, so that it can be destroyed before the test ends.
    std::optional<Instance> instance(std::in_place);
    Randomizer randomizer(*instance);
    randomizer.MoveAll(Instance::UI);
    ListenToTail(*instance);
    const auto values = randomizer.GetAll();
    const auto saved = instance->Save();
    ASSERT_FALSE(saved.empty());
    for (const bool plays : {false, true}) {
        const auto foreign = Instance().Save(); // differs also in what no parameter shows
        EXPECT_TRUE(instance->Restore(foreign));
        randomizer.MoveAll(Instance::UI);
        ListenToTail(*instance);
        // Without a difference here, the equality after restoring would prove nothing.
        EXPECT_NE(randomizer.GetAll(), values);
        std::optional<PlayingThread> playing;
        if (plays)
            playing.emplace(*instance).WaitForSound();
        EXPECT_TRUE(instance->Restore(saved));
        // The UI side must show the restored values at once. The audio side is asked only after
        // more sound has been processed.
        EXPECT_EQ(randomizer.GetAll(), values);
        EXPECT_EQ(instance->Save(), saved);
        // Ends the thread before this one plays, so that two threads never process the same
        // instance at once.
        playing.reset();
        ListenToTail(*instance);
        EXPECT_EQ(randomizer.GetAll(Instance::Audio), values);
        EXPECT_EQ(instance->Save(), saved);
    }
    for (const bool firstOneLives : {true, false}) {
        if (!firstOneLives)
            instance.reset();
        Instance other;
        EXPECT_TRUE(other.Restore(saved));
        EXPECT_EQ(Randomizer(other).GetAll(), values);
        const auto again = other.Save();
        EXPECT_EQ(GetTextWithoutIdentityAndName(again), GetTextWithoutIdentityAndName(saved));
        // While the first instance lives, the copy must differ in its identity. Once it is gone,
        // the copy takes over the saved one and the bytes are equal.
        EXPECT_EQ(again == saved, !firstOneLives);
    }
}

TEST(EnduranceTest, BearsRandomBytesAsState) {
    Instance instance;
    const auto parameters = instance.GetParameters();
    const auto good = instance.Save();
    std::minstd_rand random{11};
    // Works on a copy, both of bytes and of text. The test for emptiness also guards the
    // remainder, as a random state may have length 0.
    const auto scramble = [&](auto bytes, int count) {
        for (; count > 0 && !bytes.empty(); --count)
            bytes[random() % bytes.size()] = std::uint8_t(random());
        return bytes;
    };
    // Packed again, since the checksum keeps other damage from the reader of the text.
    const std::string text = DecodeStateChunk(good).value();
    const auto replaceSome = [&](int count, const std::string& key, const std::vector<const char*>& choices) {
        std::string changed = text;
        for (; count > 0; --count) {
            // Searches from a random place to the end, so a try may find nothing and the count is
            // an upper limit. Values that are objects are passed over; others are replaced up to
            // the comma or line end, so that 0.5 may become 1e999.
            const auto found = changed.find(key, random() % changed.size());
            const auto start = found + key.size();
            if (found != changed.npos && changed[start] != '{')
                changed.replace(start, changed.find_first_of(",\n", start) - start,
                                choices[random() % choices.size()]);
        }
        return EncodeStateChunk(changed);
    };
    const std::pair<const char*, std::function<State()>> damages[] = {
        {"nothing but random bytes", [&] { return scramble(State(random() % 100), 300); }},
        {"some bytes", [&] { return scramble(good, 3); }},
        {"a letter", [&] { return EncodeStateChunk(scramble(text, 1)); }},
        {"types",
         [&] { return replaceSome(2, "\"Type\" : ", {"\"Bool\"", "\"UInt\"", "\"Float\"", "\"Base64\""}); }},
        {"odd values",
         [&] { return replaceSome(1, "\"Value\" : ", {"-1", "1e999", "-3e38", "null", "\"\"", "[]"}); }},
        {"many values", [&] { return replaceSome(40, "\"Value\" : ", {"0", "1", "3", "4294967295"}); }},
    };
    int accepted = 0;
    for (const auto& [name, damage] : damages)
        for (int i = 0; i < 12; ++i) {
            SCOPED_TRACE(testing::Message() << name << " " << i);
            if (!instance.Restore(damage())) {
                // A refused state must leave no trace, not even a part of it.
                EXPECT_EQ(instance.Save(), good);
                continue;
            }
            ++accepted;
            for (std::uint32_t p = 0; p < parameters.size(); ++p) {
                const float value = instance.GetValue(Instance::UI, p);
                // Written so that NAN fails, as it compares false with both ends.
                EXPECT_TRUE(value >= parameters[p].minimum && value <= parameters[p].maximum)
                    << parameters[p].name << " " << value;
            }
            EXPECT_LT(Sound(2400).FillWithNoise().Play(instance, 480).GetPeak(), loudest);
            EXPECT_TRUE(instance.Restore(good));
            // Stops the test on a difference, because the next rounds rely on starting from the
            // good state.
            ASSERT_EQ(DecodeStateChunk(instance.Save()), text);
        }
    // Of 72 attempts more than 10 must get through, or the checks on accepted states would hardly
    // run.
    EXPECT_GT(accepted, 10);
    EXPECT_GT(ListenToTail(instance), 0.01f);
}

} // namespace
