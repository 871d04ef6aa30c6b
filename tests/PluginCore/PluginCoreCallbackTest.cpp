/*
 * Drives a plugin through PluginCoreCallback, mostly by way of FakeHost, with an opcode, a side as
 * index and a record that carries arguments and answers. A refused call shows in the returned
 * status, while a failed state request returns HostStatusOk and sets failed in its record. Audio
 * and UI sides hold their own values: before the first block a change reaches the other side at
 * once, afterwards UI changes wait for the next block. Many tests therefore call Process first to
 * bring about the waiting case.
 */
#include "PluginCore/PluginCoreCallback.h"

#include "DSP/Element/DSPCommand.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/FakeHost.h"
#include "PluginCore/HostLocks.h"
#include "PluginCore/State/StateChunk.h"
#include "PluginCore/TestProduct.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>

#include <cmath>
#include <future>
#include <limits>
#include <thread>

using testing::Each;
using testing::ElementsAre;
using testing::Optional;
using TestSupport::FakeHost;

namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

class PluginCoreCallbackTest : public testing::Test {
protected:
    TestSupport::TestTransform& GetTransform() {
        return static_cast<TestSupport::TestTransform&>(host.GetPlugin().GetTransform());
    }

    TestSupport::TestContext& GetContext() {
        return static_cast<TestSupport::TestContext&>(host.GetPlugin().GetContext());
    }

    FakeHost host;
};

// The order of the checks shows in which status wins.
TEST_F(PluginCoreCallbackTest, ChecksEachCallInOrder) {
    std::uint32_t record[128] = {};
    auto* instance = static_cast<PluginCore*>(&host.GetPlugin());

    struct Case {
        unsigned magic, opcode, index;
        bool hasInstance, hasRecord;
        unsigned status;
    };

    // Opcode 8 looks for the instance, then the record, then the index, whereas opcode 2 checks
    // its index before its record. Opcode 0 needs no instance, and opcode 25 does not mind the
    // index 7.
    const Case cases[] = {
        {1086, 99, 0, false, false, HostStatusWrongMagic},
        {1087, 43, 0, false, false, HostStatusUnknownOpcode},
        {1087, 0, 0, false, false, HostStatusNoRecord},
        {1087, 8, 5, false, false, HostStatusNoInstance},
        {1087, 8, 5, true, false, HostStatusNoRecord},
        {1087, 8, 5, true, true, HostStatusWrongIndex},
        {1087, 2, 5, true, false, HostStatusWrongIndex},
        {1087, 2, 0, true, false, HostStatusNoRecord},
        {1087, 22, 1, true, false, HostStatusWrongIndex},
        {1087, 29, 0, true, true, HostStatusWrongIndex},
        {1087, 25, 7, true, true, HostStatusOk},
        {1087, 3, 1, true, false, HostStatusOk},
        {1087, 36, 1, true, true, HostStatusNotServed},
        {1087, 41, 9, true, true, HostStatusNoExtension},
    };
    for (const auto& each : cases)
        EXPECT_EQ(PluginCoreCallback(each.magic, each.opcode, each.index,
                                     each.hasInstance ? instance : nullptr,
                                     each.hasRecord ? record : nullptr),
                  each.status)
            << "opcode " << each.opcode << " index " << each.index;
}

TEST_F(PluginCoreCallbackTest, DescribesThePluginWithoutAnInstance) {
    PluginStaticInfo info{};
    CoreStaticInfoParams params{};
    params.result = &info;
    EXPECT_EQ(PluginCoreCallback(PluginCoreMagic, 0, 0, nullptr, &params), HostStatusOk);
    EXPECT_STREQ(info.manufacturerName, "Maker");
    EXPECT_STREQ(info.versionText, "1.2.3");
    EXPECT_EQ(info.versionNumber, 10203u);
    EXPECT_EQ(info.componentType, 0x61756678u);
    EXPECT_THAT(info.flags490, ElementsAre(1, 0, 0, 0));
    EXPECT_EQ(info.number918, 0xFFFFFFFF);
    EXPECT_EQ(info.editorWidth, 790u); // of a host that isn't known

    params = {};
    // Leaves the options without a terminator. The call must end the text within the array even
    // though it then refuses the record for its missing result; otherwise strlen would run past
    // the end.
    std::fill(std::begin(params.options), std::end(params.options), 'x');
    EXPECT_EQ(PluginCoreCallback(PluginCoreMagic, 0, 0, nullptr, &params), HostStatusNoRecord);
    EXPECT_EQ(std::strlen(params.options), sizeof(params.options) - 1);
}

TEST_F(PluginCoreCallbackTest, ListsParametersAndMeters) {
    std::vector<HostParameterInfo> infos(3);
    // The product has three parameters, so room for two is refused.
    HostRecords::InfoList<HostParameterInfo> list{2, infos.data()};
    EXPECT_EQ(host.Call(9, FakeHost::ui, &list), HostStatusNotServed);
    list.count = 3;
    EXPECT_EQ(host.Call(9, FakeHost::ui, &list), HostStatusOk);
    EXPECT_STREQ(infos[0].name, "Level");
    EXPECT_STREQ(infos[0].label, "x");
    EXPECT_EQ(infos[0].maximum, 2);
    EXPECT_EQ(infos[0].unitCode, 25u);
    EXPECT_EQ(infos[1].kind, 1u);
    EXPECT_STREQ(infos[2].valueNames, "Plain\tRich\tVast");

    // German is the third entry of each row in the test product's translator. "Plain" and "Vast"
    // have no row and stay as they are, while the tabs between the names are kept.
    FakeHost german(48000, 1, "Lang:de");
    std::vector<HostParameterInfo> translated(3);
    list.infos = translated.data();
    EXPECT_EQ(german.Call(9, FakeHost::ui, &list), HostStatusOk);
    EXPECT_STREQ(translated[0].name, "Pegel");
    EXPECT_STREQ(translated[2].valueNames, "Plain\tReich\tVast");

    std::uint32_t count = 0;
    EXPECT_EQ(host.Call(12, FakeHost::ui, &count), HostStatusOk);
    ASSERT_EQ(count, 6u);
    std::vector<HostMeterInfo> meters(count);
    HostRecords::InfoList<HostMeterInfo> meterList{count, meters.data()};
    EXPECT_EQ(host.Call(13, FakeHost::ui, &meterList), HostStatusOk);
    EXPECT_STREQ(meters[1].name, "First Level");
    EXPECT_EQ(meters[1].isHostParameter[0], 1u);
    EXPECT_EQ(meters[0].isHostParameter[0], 0u);
}

TEST_F(PluginCoreCallbackTest, ConvertsTheHostsValues) {
    struct Case {
        std::uint32_t parameter;
        float value;
        float result;
    };

    // Parameter 0 is held within 0 to 2, parameter 1 switches at 0.5, and parameter 2 is rounded
    // to one of three choices, so 1.5 gives 2. NaN ends at the maximum. 1e30 has to be limited
    // before it becomes an integer, since a conversion out of range is undefined.
    const Case cases[] = {{0, 0.5f, 0.5f}, {0, 7, 2},    {0, nan, 2},   {0, -infinity, 0}, {1, 0.49f, 0},
                          {1, 0.5f, 1},    {2, 1.5f, 2}, {2, -0.4f, 0}, {2, 1e30f, 2},     {2, nan, 2}};
    for (const unsigned side : {FakeHost::audio, FakeHost::ui})
        for (const auto& each : cases) {
            EXPECT_EQ(host.SetValue(side, each.parameter, each.value), HostStatusOk);
            EXPECT_EQ(host.GetValue(side, each.parameter), each.result)
                << each.parameter << ": " << each.value;
        }
    EXPECT_EQ(host.SetValue(FakeHost::ui, 3, 0), HostStatusNotServed);
}

TEST_F(PluginCoreCallbackTest, LetsTheLastWriterOfAMeterWin) {
    // Meter 1 is "First Level", the same value as host parameter 0. The 1 written here equals what
    // the UI side already has, yet it must still be passed on, because the audio side has moved to
    // 0.5.
    HostRecords::Value level{1, 1};
    host.SetValue(FakeHost::audio, 0, 0.5f); // the UI side still has 1
    EXPECT_EQ(host.Call(15, FakeHost::ui, &level), HostStatusOk);
    EXPECT_EQ(host.GetValue(FakeHost::audio, 0), 1);

    host.Process(64); // from now on, changes on the UI side wait for the next block
    // This 0.5 is still waiting when the audio side writes 0.25, so the next block must drop the
    // older change instead of applying it over the newer one.
    host.SetValue(FakeHost::ui, 0, 0.5f);
    level.value = 0.25f;
    EXPECT_EQ(host.Call(15, FakeHost::audio, &level), HostStatusOk);
    host.Process(64);
    EXPECT_EQ(host.GetValue(FakeHost::audio, 0), 0.25f);
}

TEST_F(PluginCoreCallbackTest, ProcessesLongBlocksInChunksOfAdvancingTime) {
    host.SetValue(FakeHost::audio, 0, 0.5f);
    HookMusicalContext context{};
    context.samplePosition = 1000;
    context.samplePositionValid = 1;
    EXPECT_THAT(host.Process(20000, &context), Each(0.5f));
    // 20000 frames are split into 8192, 8192 and 3616, and each chunk starts where the last one
    // ended: 1000 + 8192 = 9192, then 17384. Outside a block there is no position.
    EXPECT_THAT(GetTransform().positions, ElementsAre(Optional(1000), Optional(9192), Optional(17384)));
    EXPECT_EQ(host.GetPlugin().GetSamplePosition(), std::nullopt);

    // Without frames the missing channels don't matter; with a single frame they do.
    HostRecords::Process nothing{};
    EXPECT_EQ(host.Call(23, FakeHost::audio, &nothing), HostStatusOk);
    nothing.frames = 1;
    EXPECT_EQ(host.Call(23, FakeHost::audio, &nothing), HostStatusNoRecord);
}

TEST_F(PluginCoreCallbackTest, AllocatesNothingWhileProcessing) {
    host.Call(5, FakeHost::ui);
    // One block beforehand, so that work done only the first time falls outside the guard.
    host.Process(512);
    std::vector<float> samples(512, 1);
    float* channels[] = {samples.data(), samples.data()};
    HostRecords::Process block{};
    block.frames = 512;
    block.channels = channels;
    HostRecords::Value value{0, 0.25f};
    const char* violation = nullptr;
    {
        const TestSupport::RealtimeGuard guard(true);
        host.Call(11, FakeHost::audio, &value);
        host.Call(23, FakeHost::audio, &block);
        // Read inside the guard but checked outside, because the test framework may allocate.
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr) << violation;
}

TEST_F(PluginCoreCallbackTest, SavesAndRestoresEverything) {
    host.Call(5, FakeHost::ui);
    host.SetValue(FakeHost::ui, 0, 0.75f);
    host.SetValue(FakeHost::audio, 2, 1); // automation that the UI side has not seen yet
    {
        const std::lock_guard main(Platform::MainLock::Get()); // the state is looked at while idle, too
        GetContext().text = "kept";
    }
    const auto chunk = host.Save();
    ASSERT_FALSE(chunk.empty());

    FakeHost other;
    other.Call(5, FakeHost::ui);
    EXPECT_TRUE(other.Restore(chunk));
    EXPECT_EQ(other.GetValue(FakeHost::audio, 0), 0.75f);
    EXPECT_EQ(other.GetValue(FakeHost::ui, 2), 1);
    EXPECT_EQ(static_cast<TestSupport::TestContext&>(other.GetPlugin().GetContext()).text, "kept");

    HostRecords::State compare{};
    compare.request = 4;
    compare.size = static_cast<std::uint32_t>(chunk.size());
    auto copy = chunk;
    compare.chunk = copy.data();
    // 0.75 matches itself; 0.8 is off by 0.05, far more than this allows.
    compare.tolerance = 0.001f;
    other.Call(32, FakeHost::ui, &compare);
    EXPECT_EQ(compare.equal, 1u);
    other.SetValue(FakeHost::ui, 0, 0.8f);
    other.Call(32, FakeHost::ui, &compare);
    EXPECT_EQ(compare.equal, 0u);
}

TEST_F(PluginCoreCallbackTest, SavesWhatTheHostMadeRoomForWhenAValueMovesMeanwhile) {
    HostRecords::State request{};
    // Asks for the size only. The state measured here is the one that request 2 must write, since
    // the new value and audio configuration could make a fresh state longer than the buffer.
    host.Call(32, FakeHost::ui, &request);
    std::vector<std::uint8_t> chunk(request.size);
    host.SetValue(FakeHost::ui, 0, 0.123456f);
    HostRecords::AudioConfiguration configuration{96000, 1};
    host.Call(17, FakeHost::ui, &configuration);
    request.request = 2;
    request.chunk = chunk.data();
    host.Call(32, FakeHost::ui, &request);
    EXPECT_EQ(request.failed, 0);
    EXPECT_TRUE(host.Restore(chunk));
}

TEST_F(PluginCoreCallbackTest, NeverSavesWhatARestoreHasReplaced) {
    host.SetValue(FakeHost::ui, 0, 0.75f);
    const auto other = host.Save();
    host.SetValue(FakeHost::ui, 0, 0.123456f);
    HostRecords::State request{};
    host.Call(32, FakeHost::ui, &request);
    std::vector<std::uint8_t> chunk(request.size);
    // The failure below rests on this: the restore discards the measured state, and what would be
    // saved now no longer has the size that the host was told.
    ASSERT_NE(chunk.size(), other.size());
    EXPECT_TRUE(host.Restore(other));
    request.request = 2;
    request.chunk = chunk.data();
    host.Call(32, FakeHost::ui, &request);
    EXPECT_EQ(request.failed, 1);
}

TEST_F(PluginCoreCallbackTest, RestoresAllOfAStateOrNothing) {
    host.SetValue(FakeHost::ui, 0, 0.75f);
    // The context refuses this text on restoring, though the value saved beside it is good.
    // Neither may be taken over then.
    GetContext().text = "unbearable";
    const auto chunk = host.Save();
    host.SetValue(FakeHost::ui, 0, 0.5f);
    GetContext().text = "kept";
    EXPECT_FALSE(host.Restore(chunk));
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 0.5f);
    EXPECT_EQ(GetContext().text, "kept");
}

TEST_F(PluginCoreCallbackTest, RefusesRecordsWithoutBuffers) {
    HostRecords::PendingChanges changes{};
    EXPECT_EQ(host.Call(2, FakeHost::ui, &changes), HostStatusNoRecord);
    for (const std::uint32_t request : {1, 2, 3, 4}) {
        HostRecords::State state{};
        state.request = request;
        state.size = 100000;
        EXPECT_EQ(host.Call(32, FakeHost::ui, &state), HostStatusOk);
        EXPECT_EQ(state.failed, 1) << request;
    }
}

TEST_F(PluginCoreCallbackTest, RefusesDamagedStatesAndKeepsItsOwn) {
    host.SetValue(FakeHost::ui, 0, 0.75f);
    const auto good = host.Save();
    auto cut = good;
    cut.resize(cut.size() / 2);
    auto huge = good;
    // The first four bytes are read as a length. Here they claim far more than follows; in
    // tooShort the length is off by one.
    std::fill_n(huge.begin(), 4, 0xFF);
    auto tooShort = good;
    tooShort[0] -= 1;
    // A parser that recurses for each bracket would run out of stack here.
    const auto nested = EncodeStateChunk("{\"DSP State\":" + std::string(100000, '[') + "\n");
    const auto negative = EncodeStateChunk("{\"Major Version\":{\"Type\":\"UInt\",\"Value\":-1}}\n");
    const auto ofAnotherVersion = EncodeStateChunk("{\"Major Version\":{\"Type\":\"UInt\",\"Value\":2}}\n");
    // A valid JSON object, refused for its four million spaces.
    const auto bloated = EncodeStateChunk("{" + std::string(4 << 20, ' ') + "}\n");
    host.SetValue(FakeHost::ui, 0, 0.5f);
    for (const auto& damaged : {std::vector<std::uint8_t>{1, 2, 3}, cut, huge, tooShort, nested, negative,
                                ofAnotherVersion, bloated, EncodeStateChunk("no JSON\n")}) {
        EXPECT_FALSE(host.Restore(damaged)) << damaged.size();
        HostRecords::State compare{};
        compare.request = 4;
        compare.size = static_cast<std::uint32_t>(damaged.size());
        auto copy = damaged;
        compare.chunk = copy.data();
        host.Call(32, FakeHost::ui, &compare);
        EXPECT_EQ(compare.failed, 1) << damaged.size();
    }
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 0.5f);
    // An empty state and unknown names are accepted but change nothing.
    for (const char* harmless : {"", "{}\n", "{\"Foreign\":{\"Type\":\"UInt\",\"Value\":1}}\n"})
        EXPECT_TRUE(host.Restore(EncodeStateChunk(harmless))) << harmless;
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 0.5f);
}

TEST_F(PluginCoreCallbackTest, KeepsItsValuesOverANewAudioConfiguration) {
    host.Call(5, FakeHost::ui);
    host.SetValue(FakeHost::ui, 0, 0.75f);
    GetContext().text = "kept";
    // Such a rate is ignored without an error status, and the old one stays.
    for (const float bad : {0.0f, -1.0f, nan, infinity}) {
        HostRecords::AudioConfiguration configuration{bad, 1};
        EXPECT_EQ(host.Call(17, FakeHost::ui, &configuration), HostStatusOk);
        EXPECT_EQ(host.GetPlugin().GetSampleRate(), 48000);
    }
    HostRecords::AudioConfiguration configuration{96000, 1};
    EXPECT_EQ(host.Call(17, FakeHost::audio, &configuration), HostStatusOk);
    EXPECT_EQ(GetTransform().GetGain(0).GetSampleRate(), 96000);
    EXPECT_EQ(GetTransform().requests, std::vector<double>({48000, 96000}));
    EXPECT_EQ(host.GetValue(FakeHost::audio, 0), 0.75f);
    EXPECT_EQ(GetContext().text, "kept");

    // The plugin is called directly here and not through the callback, so the test takes the locks
    // itself.
    const HostLocks locks(host.GetPlugin().GetThreadController(), HostLocks::Kind::All);
    host.GetPlugin().ReapplyAudioConfiguration(); // though nothing is new
    EXPECT_EQ(GetTransform().requests.size(), 4u);
}

TEST_F(PluginCoreCallbackTest, WaitsForNobodyWhenTheAudioConfigurationStays) {
    // With the main lock held here, the call can finish only if it finds the configuration
    // unchanged before it asks for that lock.
    std::unique_lock busy(Platform::MainLock::Get());
    auto call = std::async(std::launch::async, [this] {
        HostRecords::AudioConfiguration configuration{48000, 1};
        return host.Call(17, FakeHost::audio, &configuration);
    });
    EXPECT_EQ(call.wait_for(std::chrono::seconds(10)), std::future_status::ready);
    // Needed if the wait above fails: the future of std::async waits for its thread when
    // destroyed, and call is destroyed before busy, so the thread would wait for the lock forever.
    busy.unlock();
}

TEST_F(PluginCoreCallbackTest, TellsTheHostOfLatencyOnBothSides) {
    host.Call(5, FakeHost::ui);
    GetTransform().GetGain(0).latency = 32;
    host.GetPlugin().LatencyChanged(Plugin::Side::UI);
    // Each pair is side and latency, with 1 for the UI. No audio has run yet, so both sides are
    // told at once.
    EXPECT_THAT(host.latencies, ElementsAre(std::pair(1u, 32u), std::pair(0u, 32u)));
    host.Process(64);
    GetTransform().GetGain(1).latency = 10;
    host.GetPlugin().LatencyChanged(Plugin::Side::UI);
    EXPECT_EQ(host.latencies.size(), 3u); // the other side waits for a block
    host.Process(64);
    // The elements' latencies add up: 32 + 10.
    EXPECT_THAT(host.latencies.back(), std::pair(0u, 42u));
    std::uint32_t answer = 0;
    host.Call(18, FakeHost::audio, &answer);
    EXPECT_EQ(answer, 42u);

    GetTransform().excluded = GetTransform().GetGain(1).GetName();
    // The transform's own latency is added to the elements', less the excluded one: 100 + 32 =
    // 132.
    GetTransform().SetLatency(100);
    host.GetPlugin().LatencyChanged(Plugin::Side::UI);
    EXPECT_THAT(host.latencies.back(), std::pair(1u, 132u));
}

// The audio thread holds no lock of the UI side.
TEST_F(PluginCoreCallbackTest, LeavesTheUISideOfAResetToTheIdleWork) {
    host.Call(5, FakeHost::ui);
    Platform::RunLoop::Manual loop;
    GetTransform().GetGain(0).latency = 32;
    std::uint32_t answer = 0;
    host.Call(20, FakeHost::audio, &answer);
    EXPECT_EQ(answer, 32u);
    EXPECT_TRUE(host.latencies.empty());
    // Steps the loop by hand until the idle work has run, for at least five seconds before giving
    // up. The audio side got its latency as the answer, so only the UI side is told.
    for (int i = 0; i < 5000 && host.latencies.empty(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        loop.Step();
    }
    EXPECT_THAT(host.latencies, ElementsAre(std::pair(1u, 32u)));
}

TEST_F(PluginCoreCallbackTest, LeavesTheUISideToTheIdleWorkWhenAWaitingCommandChangesTheLatency) {
    struct Command final : DSP::DSPCommand {
        Command(Plugin& owner, TestSupport::GainElement& element) : plugin(owner), gain(element) {}

        // Runs inside the audio call that finds the command waiting, and raises the latency by one
        // in each round.
        bool Execute() override {
            ++gain.latency;
            plugin.LatencyChanged(Plugin::Side::Audio);
            return false;
        }

        Plugin& plugin;
        TestSupport::GainElement& gain;
    };

    host.Call(5, FakeHost::ui);
    Platform::RunLoop::Manual loop;
    auto& gain = GetTransform().GetGain(0);
    for (const unsigned opcode : {10, 11, 20}) {
        host.Process(64); // from now on, commands wait
        gain.PostCommand(new Command(host.GetPlugin(), gain));
        HostRecords::ProcessingActive inactive{};
        // With processing inactive, no further block would come to run the command, so the next
        // audio call has to do it. The loop is never stepped in this test, which keeps the idle
        // work from adding a pair for the UI side.
        host.Call(21, FakeHost::ui, &inactive);
        host.latencies.clear();
        HostRecords::Value record{0, 0.5f};
        host.Call(opcode, FakeHost::audio, &record);
        EXPECT_THAT(host.latencies, ElementsAre(std::pair(0u, gain.latency))) << opcode;
    }
}

TEST_F(PluginCoreCallbackTest, FollowsTheUsersLatencySettings) {
    struct Case {
        bool isCompensated;
        int frozen;
        std::uint32_t latency;
    };

    // Without compensation the latency is 0. Otherwise a frozen value of 0 or more replaces the
    // element's 5, and -1 leaves it in force. That case comes last, so the settings left behind
    // don't alter the latencies of later tests.
    for (const auto& each : {Case{true, 7, 7}, {false, 7, 0}, {true, 0, 0}, {true, -1, 5}}) {
        auto& settings = host.GetPlugin().GetProductSettings();
        settings.SetBool("DelayCompensationEnable", each.isCompensated);
        settings.SetInt("FrozenSystemDelay", each.frozen);
        FakeHost other;
        static_cast<TestSupport::TestTransform&>(other.GetPlugin().GetTransform()).GetGain(0).latency = 5;
        std::uint32_t answer = 99;
        other.Call(20, FakeHost::ui, &answer); // checks the elements again, but only tells the caller
        EXPECT_EQ(answer, each.latency);
        EXPECT_TRUE(other.latencies.empty());
    }
}

TEST_F(PluginCoreCallbackTest, ReportsChangesOfHostParametersOnly) {
    auto& set = GetTransform().GetDSPSet();
    // In the product's Parameters.txt, "Level" of First is host parameter 0, while "Level" of
    // Second is not listed, so its change stays inside the plugin.
    set.GetElement("First")->SetParamByName(Plugin::Side::UI, "Level", 0.5f);
    set.GetElement("Second")->SetParamByName(Plugin::Side::UI, "Level", 0.5f);
    ASSERT_EQ(host.notifications.size(), 1u);
    EXPECT_EQ(host.notifications[0].kind, 1u);
    EXPECT_EQ(host.notifications[0].index, 0u);
    EXPECT_EQ(host.notifications[0].value, 0.5f);
    host.SetValue(FakeHost::ui, 0, 0.25f); // the host knows what it has written itself
    EXPECT_EQ(host.notifications.size(), 1u);
}

TEST_F(PluginCoreCallbackTest, InitialisesTheContextOnce) {
    host.Call(5, FakeHost::ui);
    host.Call(5, FakeHost::ui);
    EXPECT_EQ(GetContext().initialisations, 1);
}

TEST_F(PluginCoreCallbackTest, KeepsTheEditorsSizeWithinItsLimits) {
    HostRecords::Editor request{};
    request.request = 10;
    request.width = 500;
    request.height = 2000;
    host.Call(29, FakeHost::ui, &request);
    // Width and height are limited separately: 500 rises to the minimum of 788, 2000 falls to the
    // maximum of 738.
    EXPECT_EQ(request.width, 788);
    EXPECT_EQ(request.height, 738);
    request.request = 12;
    EXPECT_EQ(host.Call(29, FakeHost::ui, &request), HostStatusNotServed);
}

} // namespace
