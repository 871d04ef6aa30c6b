/*
 * Checks the path of a meter result from the audio thread to its subscribers. Results are made
 * through the delegate's Produce, picked up when the element processes, and delivered when the
 * main thread runs the returned commands. The fixture's Produce performs these three steps in that
 * order, and several tests take them apart to see what happens in between. Other tests cover time
 * stamps, the size of the result pool, lifetimes and two real threads working at once.
 */
#include "DSP/Meter/MeterResultDelegate.h"

#include "DSP/Meter/CollisionResult.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/PowerSpectrumResult.h"
#include "DSP/Meter/SingleValueResult.h"
#include "Listener.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <atomic>
#include <optional>
#include <thread>

namespace {

using namespace DSP::Meter;

class MeterResultDelegateTest : public testing::Test {
protected:
    MeterResultDelegateTest() { host.processingActive = true; }

    // Makes one result for each value, then lets the audio and the main thread run once.
    void Produce(std::initializer_list<float> values) {
        {
            TestSupport::RealtimeGuard guard(true);
            for (const float value : values)
                delegate->Produce([&](SingleValueResult& result) { result.value = value; }, 7);
            // Runs after the results are made, so a new subscription that still waits for the
            // audio thread misses them. That is why many tests call Produce({}) once after the
            // first listener arrives.
            element.Process(0, nullptr);
            EXPECT_STREQ(guard.Violation(), nullptr);
        }
        element.ProcessReturnedCommands();
    }

    static std::vector<float> ValuesOf(const Listener<SingleValueResult>& listener) {
        std::vector<float> values;
        for (const auto& result : listener.results)
            values.push_back(result.value);
        return values;
    }

    TestSupport::RecordingElementHost host;
    TestSupport::GainElement element{&host};
    // Optional, so that a test can destroy the delegate ahead of the element and the listeners.
    std::optional<MeterResultDelegate<SingleValueResult>> delegate{std::in_place, element, "Values"};
};

TEST_F(MeterResultDelegateTest, DeliversWhileThereAreSubscribers) {
    Produce({1, 2});
    std::optional<Listener<SingleValueResult>> first(std::in_place, *delegate);
    Produce({});
    EXPECT_TRUE(first->results.empty());
    // Joins a flow that already runs, so it gets 3 and 4 without an empty round first.
    std::optional<Listener<SingleValueResult>> second(std::in_place, *delegate);
    Produce({3, 4});
    Produce({5});
    EXPECT_EQ(ValuesOf(*first), (std::vector<float>{3, 4, 5}));
    EXPECT_EQ(ValuesOf(*second), (std::vector<float>{3, 4, 5}));

    first.reset();
    Produce({6});
    EXPECT_EQ(ValuesOf(*second), (std::vector<float>{3, 4, 5, 6}));

    // What nobody has fetched is not for the next subscriber.
    element.Process(0, nullptr);
    // Made while second still listens but not picked up before it leaves, so the 7 must be
    // discarded, as must the 8 that is made for nobody.
    delegate->Produce([](SingleValueResult& result) { result.value = 7; });
    second.reset();
    Produce({8});
    first.emplace(*delegate);
    Produce({});
    Produce({9});
    EXPECT_EQ(ValuesOf(*first), std::vector<float>{9});

    // Subscribing in the same breath as the last one leaves keeps the flow going.
    first.reset();
    first.emplace(*delegate);
    Produce({10});
    // Only the last value is checked, so the test leaves open whether 10 arrives across the change
    // of listeners.
    Produce({11});
    EXPECT_EQ(first->results.back().value, 11);
}

TEST_F(MeterResultDelegateTest, MayBeSubscribedBeforeTheAudioStarts) {
    host.processingActive = false;
    Listener<SingleValueResult> listener(*delegate);
    // The main thread runs before any audio does, and the subscription has to survive that.
    element.ProcessReturnedCommands();
    host.processingActive = true;
    Produce({});
    Produce({1});
    EXPECT_EQ(ValuesOf(listener), std::vector<float>{1});
}

TEST_F(MeterResultDelegateTest, StampsTheTimeOfTheBlock) {
    element.SetTimeStampOffset(1000);
    host.SetBlockOffset(100);
    Listener<SingleValueResult> listener(*delegate);
    Produce({});
    host.samplePosition = 50000;
    // The time adds up as 50000 + 1000 + 100 + 7 = 51107: host position, the element's offset,
    // block offset and the result's own offset. Without a host position the sum starts from 0 and
    // gives 1107.
    Produce({1});
    host.samplePosition.reset();
    Produce({2});
    // A time set by the callback is kept and gets no offsets added.
    delegate->Produce([](SingleValueResult& result) { result.time = -5; });
    Produce({});
    ASSERT_EQ(listener.results.size(), 3u);
    EXPECT_EQ(listener.results[0].time, 51107);
    EXPECT_EQ(listener.results[1].time, 1107);
    EXPECT_EQ(listener.results[2].time, -5);
    EXPECT_EQ(listener.results[0].source, &element);
}

TEST_F(MeterResultDelegateTest, DropsWhatThePoolCannotHold) {
    Listener<SingleValueResult> listener(*delegate);
    Produce({});
    for (int round = 0; round < 2; ++round) {
        // No Process runs in this loop, so the pool of 4096 runs dry: values 0 to 4095 get through
        // and the other 904 are dropped.
        for (int i = 0; i < 5000; ++i)
            delegate->Produce([&](SingleValueResult& result) { result.value = float(i); });
        Produce({});
        // The second pass gives the results time to return to the pool. Only if they do can the
        // next round deliver 4096 again, for 8192 in all.
        Produce({});
    }
    EXPECT_EQ(listener.results.size(), 2 * 4096u);
    EXPECT_EQ(listener.results.back().value, 4095);
}

TEST_F(MeterResultDelegateTest, TakesTagsCommandsAndPausesFromItsOwner) {
    struct Stream : MeterResultDelegate<SingleValueResult> {
        using MeterResultDelegate::MeterResultDelegate;

        void OnResultPoolAllocated(std::span<SingleValueResult> fresh) override { poolSize = fresh.size(); }

        std::size_t poolSize = 0;
    } stream(element, "Values");

    std::vector<DSP::DSPCommand*> commands;
    // Commands land in this vector and not with the host, so the test decides when each side of
    // the exchange runs.
    stream.SetPostCommandFunction([&](DSP::DSPCommand* command) { commands.push_back(command); });
    stream.SetDefaultTag(3);
    Listener<SingleValueResult> listener(stream);
    EXPECT_EQ(stream.poolSize, 4096u);
    const auto& holder = stream.GetHolder();
    EXPECT_EQ(std::any_cast<TestSupport::GainElement*>(holder.GetElement()), &element);
    EXPECT_EQ(holder.GetElementHost(), &host);
    EXPECT_EQ(holder.GetNumChannels(), element.GetChannelCount());
    ASSERT_EQ(commands.size(), 1u);
    // The test kept the command from the host, so it has to own and free it.
    const std::unique_ptr<DSP::DSPCommand> shuttle(commands[0]);
    // Stands in for the audio thread's first pass, which starts the flow; without it the values
    // below would be made before anybody is known to listen.
    shuttle->Execute();
    for (const float value : {1.f, 2.f, 3.f}) {
        // The 2 is made while the stream is disabled and is lost, not held back until it is
        // enabled again.
        stream.SetEnabled(value != 2);
        stream.Produce([&](SingleValueResult& result) {
            result.value = value;
            // A tag set by the callback wins over the default tag of 3.
            if (value == 3)
                result.tag = 7;
        });
    }
    // This second pass picks up what was made, and the call on the UI thread hands it to the
    // listener.
    shuttle->Execute();
    shuttle->ExecuteOnUIThread();
    EXPECT_EQ(ValuesOf(listener), (std::vector<float>{1, 3}));
    EXPECT_EQ(listener.results[0].tag, 3u);
    EXPECT_EQ(listener.results[1].tag, 7u);
}

TEST_F(MeterResultDelegateTest, MayEndBeforeItsSubscribers) {
    Listener<SingleValueResult> listener(*delegate);
    Produce({1});
    // The listener is still subscribed here, and its own end must not reach for the dead delegate.
    // A sentry without a provider has to be harmless too.
    delegate.reset();
    MeterSubscriberSentry none(nullptr);
}

TEST_F(MeterResultDelegateTest, DeliversNothingWhileTheElementIsInactive) {
    Listener<SingleValueResult> listener(*delegate);
    Produce({});
    element.SetParam(DSP::ElementThreadID::UI, TestSupport::GainElement::Active, false);
    // Not delivered later either: once the element is active again, only the 2 arrives.
    Produce({1});
    element.SetParam(DSP::ElementThreadID::UI, TestSupport::GainElement::Active, true);
    Produce({2});
    EXPECT_EQ(ValuesOf(listener), std::vector<float>{2});
}

TEST_F(MeterResultDelegateTest, SizesItsPoolByTheResults) {
    EXPECT_EQ(delegate->GetMaxResultCount(), 4096u);
    EXPECT_EQ(MeterResultDelegate<CollisionResult>(element, "").GetMaxResultCount(), 4096u);
    EXPECT_EQ(MeterResultDelegate<PowerSpectrumResult>(element, "").GetMaxResultCount(), 15u);
    // The function passed in sets up a result, and its size decides the count. Two channels of
    // 1024 frames leave room for 250, while no channels at all give the same 4096 as small
    // results.
    for (const auto& [channels, count] : {std::pair(2u, 250u), {0, 4096}}) {
        const MeterResultDelegate<DataStreamResult> audio(
            element, "", [&, n = channels](DataStreamResult& result) { result.SetData({}, {{0, n}}, 1024); });
        EXPECT_EQ(audio.GetMaxResultCount(), count);
    }
}

TEST_F(MeterResultDelegateTest, KeepsBothThreadsApart) {
    std::atomic<bool> stop = false;
    std::thread audio([&] {
        for (std::uint32_t next = 1; !stop; ++next) {
            // Both fields come from the same counter, so a result read while it is being written
            // would show a value that doesn't match its frame number.
            delegate->Produce([&](SingleValueResult& result) {
                result.value = float(next % 1000);
                result.sampleFrames = next;
            });
            element.Process(0, nullptr);
        }
    });
    for (int i = 0; i < 300; ++i) {
        // Each round subscribes and leaves again while the audio thread keeps producing, so starts
        // and stops fall at changing moments.
        Listener<SingleValueResult> listener(*delegate);
        while (listener.results.empty()) {
            element.ProcessReturnedCommands();
            std::this_thread::yield();
        }
        // The counter starts at 1, so the first result passes. After that the numbers must rise
        // strictly, which rules out repeats and swaps, though gaps are allowed.
        std::uint32_t last = 0;
        for (const auto& result : listener.results) {
            EXPECT_EQ(float(result.sampleFrames % 1000), result.value);
            EXPECT_GT(result.sampleFrames, last);
            last = result.sampleFrames;
        }
    }
    stop = true;
    audio.join();
}

TEST(MeterResults, HaveADictionaryForm) {
    SingleValueResult value;
    value.value = 1.5f;
    // A time or channel that was not set is left out of the dictionary.
    EXPECT_EQ(value.ToDictionary(), (Util::TypedDictionary{{"Value", 1.5f}, {"Sample Frames", 0u}}));
    // Only the low 32 bits of the time are kept, so 2^32 + 5 comes out as 5.
    value.time = (std::int64_t(1) << 32) + 5;
    value.channel = 3;
    EXPECT_EQ(value.ToDictionary(),
              (Util::TypedDictionary{{"Value", 1.5f}, {"Sample Frames", 0u}, {"Time", 5u}, {"Channel", 3u}}));

    CollisionResult collision;
    EXPECT_EQ(collision.ToDictionary(), (Util::TypedDictionary{{"Value", Util::TypedDictionary()}}));
    collision.time = 7;
    EXPECT_EQ(collision.ToDictionary(),
              (Util::TypedDictionary{{"Value", Util::TypedDictionary()}, {"Time", 7u}}));
}

} // namespace
