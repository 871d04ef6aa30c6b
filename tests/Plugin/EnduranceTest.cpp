#include "Plugin/Instance.h"
#include "Plugin/Sound.h"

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

constexpr std::uint32_t randomBlocks = 0;
constexpr float loudest = 1000; // with all gains up
constexpr float infinity = std::numeric_limits<float>::infinity();

// Sound that has passed with the settings that are in force.
float Listen(Instance& instance) { return Sound(9600).FillWithNoise().Play(instance, 480).GetPeak(); }

class Randomizer {
public:
    explicit Randomizer(Instance& target) : instance(target), parameters(target.GetParameters()) {}

    void MoveOne(Instance::Side side) {
        const auto index = std::uint32_t(random() % parameters.size());
        const auto& range = parameters[index];
        const float share = std::uniform_real_distribution<float>(0, 1)(random);
        instance.SetValue(side, index, range.minimum + share * (range.maximum - range.minimum));
    }

    void MoveAll(Instance::Side side) {
        for (std::size_t i = 0; i < 4 * parameters.size(); ++i)
            MoveOne(side);
    }

    std::vector<float> GetAll() const {
        std::vector<float> values;
        for (std::uint32_t i = 0; i < parameters.size(); ++i)
            values.push_back(instance.GetValue(Instance::UI, i));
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
              while (!ended) {
                  sound.FillWithNoise().Play(target, randomBlocks);
                  isSound = isSound && sound.GetPeak() < loudest;
                  ++rounds;
              }
          }) {}

    ~PlayingThread() {
        // Long enough to have met what went on meanwhile.
        for (const int start = rounds; rounds < start + 3;)
            std::this_thread::yield();
        ended = true;
        thread.join();
        EXPECT_TRUE(isSound);
    }

private:
    std::atomic<bool> ended = false;
    std::atomic<int> rounds = 0;
    bool isSound = true;
    std::thread thread;
};

TEST(EnduranceTest, SoundsTheSameInBlocksOfAnyLength) {
    for (const float rate : {8000.f, 11025.f, 44100.f, 50000.5f, 96000.f, 384000.f})
        for (const std::uint32_t config : {0u, 1u}) {
            Instance instance({rate, config});
            std::vector<float> expected;
            for (const std::uint32_t blockSize : {512u, 1u, 17u, 64u, 2027u, 16384u, randomBlocks}) {
                SCOPED_TRACE(testing::Message()
                             << rate << " Hz, " << config + 1 << " channels, blocks of " << blockSize);
                instance.SetActive(true);
                Sound sound(5000);
                const float peak = sound.FillWithNoise().Play(instance, blockSize).GetPeak();
                EXPECT_GT(peak, 0.1f);
                EXPECT_LT(peak, 5);
                if (expected.empty())
                    expected = sound.GetChannel(0);
                float difference = 0;
                for (std::size_t i = 0; i < expected.size(); ++i)
                    difference = std::max(difference, std::fabs(sound.GetChannel(0)[i] - expected[i]));
                EXPECT_LT(difference, 1e-4f);
            }
        }
}

TEST(EnduranceTest, BearsEveryValueOfEveryParameter) {
    Instance instance;
    const auto parameters = instance.GetParameters();
    ASSERT_FALSE(parameters.empty());
    for (const auto side : {Instance::Audio, Instance::UI})
        for (std::uint32_t i = 0; i < parameters.size(); ++i) {
            const auto& info = parameters[i];
            for (const float value :
                 {info.minimum, info.maximum, -infinity, infinity, NAN, info.defaultValue}) {
                instance.SetValue(side, i, value);
                const float peak = Sound(600).FillWithNoise().Play(instance, 100).GetPeak();
                EXPECT_LT(peak, loudest) << info.name << " " << value;
            }
            EXPECT_EQ(instance.GetValue(side, i), info.defaultValue) << info.name;
        }
    EXPECT_GT(Listen(instance), 0.1f);
}

TEST(EnduranceTest, BearsAnyInput) {
    std::minstd_rand random{3};
    const auto sometimes = [&random](float value) {
        return [&random, value] { return random() % 100 ? 0.1f : value; };
    };
    const std::pair<const char*, std::function<float()>> inputs[] = {
        {"silence", [] { return 0.f; }},
        {"denormals", [] { return 1e-41f; }},
        {"full scale", [&random] { return random() % 2 ? 1.f : -1.f; }},
        {"far too loud", sometimes(1e30f)},
        {"the greatest", sometimes(std::numeric_limits<float>::max())},
        {"infinity", sometimes(infinity)},
        {"no numbers", sometimes(NAN)},
        {"nothing but no numbers", [] { return NAN; }},
    };
    for (const bool isMoved : {false, true})
        for (const auto& [name, input] : inputs) {
            SCOPED_TRACE(testing::Message() << name << (isMoved ? ", moved" : ""));
            Instance instance;
            if (isMoved)
                Randomizer(instance).MoveAll(Instance::UI);
            Sound(24000).Fill(input).Play(instance, 512);
            Sound(48000).Fill([] { return 0.f; }).Play(instance, 512);
            const float peak = Listen(instance);
            EXPECT_GT(peak, 1e-4f);
            EXPECT_LT(peak, isMoved ? loudest : 5);
        }
}

TEST(EnduranceTest, BearsAnyMusicalTime) {
    Instance instance;
    std::minstd_rand random{5};
    const double tempos[] = {120, 0, -1, 1e-9, 1e12, std::numeric_limits<double>::infinity(), NAN, 61.7};
    const double positions[] = {
        0, -48000, 1e18, -1e18, NAN, 12345.678, std::numeric_limits<double>::infinity()};
    const auto parameters = instance.GetParameters();
    for (std::uint32_t i = 0; i < parameters.size(); ++i)
        if (std::strstr(parameters[i].name, "Sync"))
            instance.SetValue(Instance::UI, i, 1);
    for (int i = 0; i < 300; ++i) {
        HookMusicalContext context{};
        context.tempo = tempos[random() % std::size(tempos)];
        context.samplePosition = positions[random() % std::size(positions)];
        context.samplePositionValid = random() % 4 != 0;
        context.transportCode = random() % 7;
        context.signatureNumerator = random() % 9;
        context.signatureDenominator = random() % 9;
        const float peak =
            Sound(512).FillWithNoise().Play(instance, randomBlocks, i % 5 ? &context : nullptr).GetPeak();
        ASSERT_LT(peak, loudest) << context.tempo << " BPM at " << context.samplePosition;
    }
    EXPECT_GT(Listen(instance), 0.1f);
}

TEST(EnduranceTest, PlaysOnWhateverHappensMeanwhile) {
    Instance instance;
    Randomizer randomizer(instance);
    const auto initial = instance.Save();
    constexpr Layout layouts[] = {{96000, 1}, {8000, 0}, {44100, 1}, {48000, 47}, {192000, 0}, {48000, 1}};
    const std::pair<const char*, std::function<void(int)>> events[] = {
        {"automation", [&](int) { randomizer.MoveAll(Instance::UI); }},
        {"automation on the side of the audio", [&](int) { randomizer.MoveAll(Instance::Audio); }},
        {"audio configuration", [&](int i) { instance.SetLayout(layouts[i % std::size(layouts)]); }},
        {"activation", [&](int i) { instance.SetActive(i % 2); }},
        {"saving and restoring",
         [&](int i) { EXPECT_TRUE(instance.Restore(i % 2 ? initial : instance.Save())); }},
        {"another instance", [&](int) { EXPECT_TRUE(Instance().Restore(initial)); }},
    };
    for (const auto& [name, event] : events) {
        SCOPED_TRACE(name);
        const PlayingThread playing(instance);
        for (int i = 0; i < 10; ++i)
            event(i);
    }
    instance.SetLayout({});
    EXPECT_TRUE(instance.Restore(initial));
    EXPECT_GT(Listen(instance), 0.1f);
}

TEST(EnduranceTest, BringsEveryValueBack) {
    std::optional<Instance> instance(std::in_place);
    Randomizer randomizer(*instance);
    randomizer.MoveAll(Instance::UI);
    Listen(*instance);
    const auto values = randomizer.GetAll();
    const auto saved = instance->Save();
    ASSERT_FALSE(saved.empty());
    for (const bool plays : {false, true}) {
        randomizer.MoveAll(Instance::UI);
        EXPECT_NE(randomizer.GetAll(), values);
        std::optional<PlayingThread> playing;
        if (plays)
            playing.emplace(*instance);
        EXPECT_TRUE(instance->Restore(saved));
        EXPECT_EQ(randomizer.GetAll(), values);
        EXPECT_EQ(instance->Save(), saved);
    }
    for (const bool firstOneLives : {true, false}) {
        if (!firstOneLives)
            instance.reset();
        Instance other;
        EXPECT_TRUE(other.Restore(saved));
        EXPECT_EQ(Randomizer(other).GetAll(), values);
        // Instances that see each other differ in their identity.
        if (!firstOneLives) {
            EXPECT_EQ(other.Save(), saved);
        }
    }
}

TEST(EnduranceTest, BearsRandomBytesAsState) {
    Instance instance;
    const auto good = instance.Save();
    std::minstd_rand random{11};
    for (int i = 0; i < 300; ++i) {
        State state = good;
        if (i % 3 == 0)
            state.resize(random() % 100);
        for (int changes = i % 3 == 0 ? 100 : 1 + i % 5; changes > 0 && !state.empty(); --changes)
            state[random() % state.size()] = std::uint8_t(random());
        instance.Restore(state);
    }
    EXPECT_TRUE(instance.Restore(good));
    EXPECT_EQ(instance.Save(), good);
    EXPECT_GT(Listen(instance), 0.1f);
}

} // namespace
