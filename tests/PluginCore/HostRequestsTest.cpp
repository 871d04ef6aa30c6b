/*
 * Sends operations to a test plugin through FakeHost and looks at what comes back in the record,
 * the transform or the plugin. Ask carries a record there and back on the UI side, while tests
 * that need the audio side use Call directly. Later tests go the other way: calls from plugin to
 * host, and UI code suspended meanwhile. The last two cover the editor's first size and the data
 * folder.
 */
#include "OperationChain/ExecutorMap.h"
#include "OperationChain/TypeErasedFixedSizeContainer.h"
#include "Platform/Base/MainLock.h"
#include "PluginCore/Editor/PluginUICodeToken.h"
#include "PluginCore/FakeHost.h"
#include "PluginCore/StaticInfo.h"
#include "PluginCore/TestProduct.h"
#include "VyxBase/Util/CriticalSection.h"
#include "support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <future>

using testing::ElementsAre;
using TestSupport::FakeHost;

namespace {

class HostRequestsTest : public testing::Test {
protected:
    TestSupport::TestTransform& GetTransform() {
        return static_cast<TestSupport::TestTransform&>(host.GetPlugin().GetTransform());
    }

    // The record is taken by value, so the answer is written into this copy and returned, and the
    // caller's own record stays as it was.
    template <typename Record>
    Record Ask(HostOperation operation, Record record, unsigned status = HostStatusOk) {
        EXPECT_EQ(host.Call(static_cast<unsigned>(operation), FakeHost::ui, &record), status);
        return record;
    }

    FakeHost host;
};

TEST_F(HostRequestsTest, ReachTheTransform) {
    EXPECT_EQ(Ask(HostOperation::Request25, 4u), 5u);
    Ask(HostOperation::Request26, 0.5f);
    Ask(HostOperation::Request27, 0);
    EXPECT_THAT(GetTransform().requests, ElementsAre(0.5, 27));

    HostRecords::TransformRequest request{{1, 2, 3}, 4, 5, 6, 7, 8};
    request = Ask(HostOperation::Request28, request);
    EXPECT_THAT((std::array{request.value18, request.flag, request.answer, request.value24}),
                ElementsAre(3, 0, 1, 4));
    EXPECT_EQ(Ask(HostOperation::Request33, HostRecords::StateRequest{0, 3, 3}).failed, 0);
    EXPECT_EQ(Ask(HostOperation::Request33, HostRecords::StateRequest{0, 3, 4}).failed, 1);
    Ask(HostOperation::StoreValue, 9u);
    EXPECT_EQ(host.GetPlugin().GetStoredHostValue(), 9u);
}

TEST_F(HostRequestsTest, OfferProgramsAndExtensions) {
    using Program = HostRecords::Program;
    char name[8] = "old";
    std::uint8_t data = 0;
    const auto ask = [&](Program::Request request, std::uint32_t index) {
        return Ask(HostOperation::Programs, Program{request, 0, 99, index, 99, name, &data});
    };
    EXPECT_EQ(ask(Program::GetCount, 0).count, 2u);
    EXPECT_EQ(ask(Program::GetValue, 1).answer, 11u);
    // TwoPrograms::GetValue does not check its index and would give 12, so the 0 shows that the
    // range is checked before it is asked.
    EXPECT_EQ(ask(Program::GetValue, 2).answer, 0u); // there is none
    EXPECT_EQ(ask(Program::Select, 1).answer, 1u);
    EXPECT_EQ(ask(Program::GetCurrent, 0).answer, 1u);
    ask(Program::GetCurrentName, 0);
    EXPECT_STREQ(name, "Room");
    ask(Program::GetProgram, 0);
    EXPECT_STREQ(name, "Hall");
    EXPECT_EQ(data, 5);

    // BindARAExtension serves document controller 7 alone; before that is set the call ends in
    // HostStatusNoExtension, afterwards it brings back the product's 8.
    ARABindPluginExtensionData binding{1, 6, 0, 0};
    EXPECT_EQ(Ask(HostOperation::BindExtension, binding, HostStatusNoExtension).extensionInstance, 1u);
    binding.documentController = 7;
    EXPECT_EQ(Ask(HostOperation::BindExtension, binding).extensionInstance, 8u);
    EXPECT_FALSE(host.GetPlugin().IsLoadingDSP());
}

TEST_F(HostRequestsTest, MayTakeOverWhatTheHostSets) {
    // A result of 1 means that the callback has dealt with the value, so the plugin's own stays at
    // 1; after a 0 the value is set as usual.
    host.GetPlugin().SetHostValueCallback([](Plugin::Side side, std::uint32_t index) {
        return side == Plugin::Side::UI && index == 0 ? 1 : 0;
    });
    host.SetValue(FakeHost::ui, 0, 0.5f);
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 1);
    host.SetValue(FakeHost::audio, 0, 0.5f);
    EXPECT_EQ(host.GetValue(FakeHost::ui, 0), 0.5f);
}

TEST_F(HostRequestsTest, TakeWaitingChangesOnce) {
    host.GetPlugin().GetPendingHostChanges().Add({3, 0.5f});
    std::uint32_t counter = 9, constant = 9, count = 9;
    HostRecords::PendingChanges::Entry entry{};
    // Without a buffer the call tells how many changes wait but takes none, so a host can make
    // room first. The 9s above show whether an output was written.
    const auto take = [&](HostRecords::PendingChanges::Entry* buffer) {
        Ask(HostOperation::TakePendingChanges,
            HostRecords::PendingChanges{&counter, &constant, &count, buffer, 1, 1});
        return count;
    };
    EXPECT_EQ(take(nullptr), 1u);
    EXPECT_EQ(take(&entry), 1u);
    EXPECT_EQ(entry.index, 3u);
    EXPECT_EQ(take(&entry), 0u);
    EXPECT_EQ(counter, 0u);
    EXPECT_EQ(constant, 200u);
}

// The chunk's part of each bus; a host may leave out channels or whole buses.
TEST_F(HostRequestsTest, HandOverExtraBuses) {
    std::array<float, 10000> samples{};
    float* main[] = {samples.data(), samples.data()};
    float* both[] = {samples.data(), samples.data() + 1};
    float* firstOnly[] = {samples.data(), nullptr};
    HostRecords::Process block{};
    block.frames = samples.size();
    block.channels = main;
    block.value1C = 1;
    block.block20[0] = 2;
    block.extraBusCount = 3;
    block.extraBuses[0] = both;
    block.extraBuses[1] = firstOnly;
    std::fill_n(block.extraBusChannels, 3, 2u);

    std::vector<std::uint32_t> seen;
    // Puts each bus into one number: channels times 100000, plus the offset of its last channel in
    // samples, or 99999 without channels. The 10000 frames come as 8192 and 1808, so in the second
    // chunk the first bus gives 200000 + 8192 + 1 = 208193. A null second channel leaves a count
    // of 1; a missing bus keeps its 2.
    GetTransform().onChunk = [&] {
        const auto& buses = host.GetPlugin().GetExtraBuses();
        seen.push_back(buses.GetFrames());
        for (const auto& bus : buses.Get())
            seen.push_back(
                bus.channelCount * 100000 +
                (bus.channels ? unsigned(bus.channels[bus.channelCount - 1] - samples.data()) : 99999));
    };
    host.Call(23, FakeHost::audio, &block);
    EXPECT_THAT(seen, ElementsAre(8192, 200001, 100000, 299999, 1808, 208193, 108192, 299999));
    // The buses point into the host's buffers, which are lent for this call alone.
    EXPECT_TRUE(host.GetPlugin().GetExtraBuses().Get().empty());
    EXPECT_THAT(GetTransform().requests, ElementsAre(3)); // of the block, not of its chunks
}

TEST_F(HostRequestsTest, CarryWorkFromSideToSide) {
    host.Call(5, FakeHost::ui);
    std::promise<void> audioDone, uiDone;
    // Side 0 is audio, side 1 the UI. The operation keeps a reference to done, so each post is
    // followed by a wait before the promise is replaced or destroyed.
    const auto post = [this](int from, int to, std::promise<void>& done) {
        OperationChain::TypeErasedFixedSizeContainer operation([&done] { done.set_value(); });
        host.GetPlugin()
            .GetExecutorMap()
            .GetExecutor(from, to, OperationChain::TraversalStrategy::Deferred)
            ->Post(operation);
    };
    {
        const std::lock_guard lock(Platform::MainLock::Get());
        host.GetPlugin().GetExecutorMap();
    }
    constexpr std::chrono::seconds patience(10);
    post(1, 0, audioDone); // no audio runs: the idle pass sees to it
    EXPECT_EQ(audioDone.get_future().wait_for(patience), std::future_status::ready);
    post(0, 1, uiDone);
    EXPECT_EQ(uiDone.get_future().wait_for(patience), std::future_status::ready);

    host.Process(64);
    // A promise can be fulfilled only once, so a new one is needed. Audio runs now, and the wait
    // of 0 seconds demands that the second block has done the work.
    audioDone = {};
    post(1, 0, audioDone);
    host.Process(64);
    EXPECT_EQ(audioDone.get_future().wait_for(std::chrono::seconds(0)), std::future_status::ready);

    int stops = 0;
    const Tracker tracker;
    host.GetPlugin().GetHostStoppedSignal().Connect(tracker, [&stops] { ++stops; });
    host.Call(6, FakeHost::ui);
    EXPECT_EQ(stops, 1);
}

TEST_F(HostRequestsTest, GoTheOtherWayToo) {
    auto& plugin = host.GetPlugin();
    EXPECT_EQ(plugin.NotifyStateChanged(), 0);
    EXPECT_EQ(plugin.SendRequest17(FakeHost::audio, 1), 0);
    EXPECT_EQ(host.GetCalls(3), 1);
    EXPECT_EQ(host.GetCalls(17), 1);
}

TEST_F(HostRequestsTest, SurviveAHostThatDeletesTheInstance) {
    // The instance dies inside its own call to the host, so RequestEditorResize must not touch a
    // member once that call has returned.
    host.resizeEditor = [this](HostRecords::EditorSize) { host.Delete(); };
    EXPECT_EQ(host.GetPlugin().RequestEditorResize({800, 600}), 0);
}

// The host may show something of its own inside such a call.
TEST_F(HostRequestsTest, SuspendTheUICodeThatMakesThem) {
    const auto lock = std::make_shared<Atomic::CriticalSection>("Test");
    PluginUICodeToken token(host.GetPlugin(), lock);
    std::string log;
    token.SetCallbacks([&log] { log += "in "; }, [&log] { log += "out "; });
    token.BeginHostCall();
    token.EndHostCall();
    EXPECT_EQ(log, "");
    {
        // The callbacks run only while a stretch is open, hence the empty log above. Two nested
        // host calls write "out " twice, but "in " once after both have ended.
        const UI::CanvasUICodeToken::Stretch stretch(token);
        token.BeginHostCall();
        token.BeginHostCall();
        token.EndHostCall();
        token.EndHostCall();
        EXPECT_EQ(log, "in out out in ");
        std::thread([&token] { token.BeginHostCall(); }).join(); // audio, which isn't UI code
    }
    EXPECT_EQ(log, "in out out in out ");
}

TEST(StaticInfoTest, ChoosesTheEditorsSizeByHost) {
    PluginDefinition product{.isEditorResizable = true,
                             .defaultEditorSize = {800, 600},
                             .alternativeEditorSize = PluginDefinition::Size{700, 500}};

    struct Case {
        std::uint32_t format, host;
        std::int32_t width;
    };

    // Neither number decides alone: host 18 gets 700 with format 7 but 800 with 0, and host 35
    // gets 700 with 2 but 800 with 9.
    const Case cases[] = {{0, 18, 800}, {7, 18, 700}, {0, 38, 700}, {0, 39, 700},
                          {2, 35, 700}, {9, 35, 800}, {2, 24, 800}};
    for (const auto& each : cases)
        EXPECT_EQ(GetInitialEditorSize(product, each.format, each.host).width, each.width)
            << each.format << " " << each.host;
    product.isEditorResizable = false;
    EXPECT_EQ(GetInitialEditorSize(product, 7, 39).width, 800);
}

TEST(PluginDataFolderTest, MayLieWhereNamesHavePercentSigns) {
    const auto data = TestSupport::GetTemporaryHome() / "50%1 off";
    // The folder is made while the host is constructed, so the variable is set for just that long.
    // A "%1" taken for a placeholder would lead to another path.
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    const FakeHost host;
    unsetenv("XDG_DATA_HOME");
    EXPECT_TRUE(std::filesystem::is_directory(data / "Maker/TEST"));
}

} // namespace
