/*
 * Checks the order in which a signal calls its slots and what happens when slots, trackers or the
 * signal itself go away during an emission. Most tests connect lambdas that append to a string or
 * a counter, emit, and compare the result with the expected sequence. A connection ends when it is
 * disconnected or its tracker dies. Two tests emit or connect under a guard that must report no
 * violation, and the last one destroys trackers on a second thread.
 */
#include "VyxBase/Util/Signal.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <string>
#include <thread>
#include <vector>

namespace {

TEST(Signal, QueuesNestedEmissionsAsWholePasses) {
    Signal<const int&> signal;
    Tracker tracker;
    std::string calls;
    signal.Connect(tracker, [&](const int& value) {
        calls += "a" + std::to_string(value);
        if (value == 1) {
            // Both calls only queue their values, so "b" still gets 1 before "a" gets 2. The 4
            // sent during pass 2 lines up behind the 3. The arguments are temporaries that end
            // before their pass begins, so the queue has to keep the values itself.
            signal(2);
            signal(3);
        }
        if (value == 2)
            signal(4);
    });
    signal.Connect(tracker, [&](const int& value) { calls += "b" + std::to_string(value); });
    signal(1);
    EXPECT_EQ(calls, "a1b1a2b2a3b3a4b4");
}

TEST(Signal, ChecksEachSlotWhenItsTurnComes) {
    Signal<> signal;
    Tracker tracker;
    auto dying = std::make_unique<Tracker>();
    int late = 0;
    // Declared before the first slot, which captures it by reference and disconnects it before its
    // turn comes.
    Connection second;
    signal.Connect(tracker, [&] {
        second.Disconnect();
        dying.reset();
        signal.Connect(tracker, [&] { ++late; });
    });
    second = signal.Connect(tracker, [] { FAIL() << "disconnected"; });
    signal.Connect(*dying, [] { FAIL() << "tracker is gone"; });
    signal();
    // A slot connected during a pass is not part of that pass. The next one calls it and connects
    // one more, so the count is then 1.
    EXPECT_EQ(late, 0);
    signal();
    EXPECT_EQ(late, 1);
}

TEST(Signal, SurvivesItsOwnerAndAThrowingSlot) {
    auto signal = std::make_unique<Signal<int>>();
    Tracker tracker;
    int sum = 0;
    signal->Connect(tracker, [&](int value) {
        if (value == 0) {
            // The exception discards this queued 10 along with the rest of the pass. Had it stayed
            // queued, the later sum would be 17.
            signal->Emit(10);
            throw std::runtime_error("no");
        }
        if (value == 7)
            signal.reset();
    });
    signal->Connect(tracker, [&](int value) { sum += value; });
    EXPECT_THROW(signal->Emit(0), std::runtime_error);
    EXPECT_EQ(sum, 0);
    // The first slot destroys the signal in the middle of the pass, and the second slot must still
    // receive the 7.
    signal->Emit(7);
    EXPECT_EQ(sum, 7);
}

TEST(Signal, AnObjectThatDiesInItsOwnSlotIsNotCalledFromThere) {
    Signal<> outer;
    Signal<> inner;
    auto dying = std::make_unique<Tracker>();
    inner.Connect(*dying, [] { FAIL() << "the object is gone"; });
    outer.Connect(*dying, [&] {
        dying.reset();
        // The tracker died while its own slot was running. That running call must not keep it
        // alive for other signals.
        inner();
    });
    outer();
}

TEST(Signal, ASharedOwnerLivesUntilItsSlotReturns) {
    Signal<> signal;
    auto owner = std::make_shared<int>(1);
    const std::weak_ptr<int> watch = owner;
    signal.ConnectTracked(owner, [&] {
        owner.reset();
        // Unlike a plain tracker, a shared owner is held for the length of the call, so it
        // outlives the reset and goes when the slot returns.
        EXPECT_FALSE(watch.expired());
    });
    signal();
    EXPECT_TRUE(watch.expired());
}

struct Receiver : Trackable {
    void OnValue(const float& value) { last = value; }

    void OnAny() { ++calls; }

    void OnText(std::string value) { text = std::move(value); }

    float last = 0;
    int calls = 0;
    std::string text;
};

TEST(Signal, ConnectsMembersAndOtherSignals) {
    Signal<const float&> signal;
    Receiver receiver;
    signal.Connect(&Receiver::OnValue, &receiver);
    // A slot may take fewer arguments than the signal sends; the value is dropped.
    signal.Connect(&Receiver::OnAny, &receiver);
    // The bound text is what the slot receives, in place of the signal's value.
    signal.Connect(&Receiver::OnText, &receiver, "bound");
    {
        Signal<> plain;
        Signal<unsigned> numbered;
        signal.Connect(plain);
        signal.Connect(numbered, 5);
        unsigned number = 0;
        plain.Connect(&Receiver::OnAny, &receiver);
        numbered.Connect(receiver, [&](unsigned value) { number = value; });
        // OnAny runs twice, once directly and once through "plain", while "numbered" passes on the
        // bound 5.
        signal(1.5f);
        EXPECT_EQ(number, 5u);
    }
    EXPECT_EQ(receiver.last, 1.5f);
    EXPECT_EQ(receiver.calls, 2);
    EXPECT_EQ(receiver.text, "bound");
    signal(2.f); // the forwarding slots are gone with their signals
    EXPECT_EQ(receiver.calls, 3);
}

TEST(Signal, BlocksNest) {
    Signal<const float&> signal;
    Tracker tracker;
    int calls = 0;
    Connection connection = signal.Connect(tracker, [&](const float&) { ++calls; });
    {
        ScopedConnectionBlock outer(connection);
        {
            // The end of the inner block must not lift the outer one.
            ScopedConnectionBlock inner(connection);
        }
        signal(1);
        // The outer block has to remember the connection itself, because it still must unblock it
        // after this handle is emptied.
        connection = {};
    }
    EXPECT_EQ(calls, 0);
    signal(1);
    EXPECT_EQ(calls, 1);
}

TEST(Signal, AnEmissionAllocatesNothing) {
    Signal<const float&> signal;
    Tracker tracker;
    int calls = 0;
    std::vector<Connection> connections;
    for (int i = 0; i < 9; ++i)
        connections.push_back(signal.Connect(tracker, [&](const float&) { ++calls; }));
    // Slots 0, 2, 4, 6 and 8 go, which leaves 4, and two emissions make 8 calls. Passing over the
    // removed slots must not allocate either.
    for (int i = 0; i < 9; i += 2)
        connections[i].Disconnect();
    TestSupport::RealtimeGuard guard;
    signal(1);
    signal(2);
    EXPECT_EQ(guard.Violation(), nullptr);
    EXPECT_EQ(calls, 8);
}

TEST(Signal, ItsFirstSmallSlotAllocatesNothing) {
    Signal<const float&> signal;
    Receiver receiver;
    {
        TestSupport::RealtimeGuard guard;
        // A member pointer and its object are small enough to be stored without memory from the
        // heap.
        signal.Connect(&Receiver::OnValue, &receiver);
        EXPECT_EQ(guard.Violation(), nullptr);
    }
    const std::string large(100, 'x');
    signal.Connect(receiver, [&receiver, large](const float&) { receiver.text = large; });
    signal(1);
    signal(2);
    EXPECT_EQ(receiver.last, 2);
    EXPECT_EQ(receiver.text, large);
}

TEST(Signal, KeepsTheOrderOfTheSlotsThatRemain) {
    Signal<> signal;
    Tracker tracker;
    std::string calls;
    std::vector<Connection> connections;
    for (const char name : std::string("abcdefgh"))
        connections.push_back(signal.Connect(tracker, [&calls, name] { calls += name; }));
    // This removes a, c, d and h. The handles of the others must still refer to their own slots
    // afterwards, as the later removal of e shows.
    for (const int gone : {0, 2, 3, 7})
        connections[gone].Disconnect();
    signal();
    connections[4].Disconnect();
    signal();
    EXPECT_EQ(calls, "befgbfg");
}

TEST(Signal, RemovedSlotsMayUseTheSignalAsTheyGo) {
    Signal<> signal;
    Tracker tracker;
    int calls = 0;

    struct Last {
        std::function<void()> onEnd;

        ~Last() { onEnd(); }
    };

    for (int i = 0; i < 3; ++i) {
        auto last = std::make_shared<Last>([&] {
            signal.Connect(tracker, [&] { ++calls; });
            signal();
        });
        // The temporary tracker is gone at once, and the slot holds the last reference to "last".
        // Discarding the slot therefore runs onEnd, which connects to and emits the same signal
        // while it is being tidied.
        signal.Connect(Tracker(), [last] { FAIL() << "expired from the start"; });
    }
    signal();
    // The calls made during the tidying are not checked. What counts is that all three slots
    // connected from there exist afterwards.
    calls = 0;
    signal();
    EXPECT_EQ(calls, 3);
}

TEST(Signal, AnEmptySlotFailsWhenItIsReached) {
    Signal<> signal;
    Tracker tracker;
    // Connecting a null function is accepted; the error appears when an emission reaches it.
    Connection connection = signal.Connect(tracker, nullptr);
    EXPECT_THROW(signal(), std::runtime_error);
    connection.Disconnect();
    // A second disconnect has no effect.
    connection.Disconnect();
    signal();
}

TEST(Signal, ATrackerMayDieOnAnotherThread) {
    Signal<> signal;
    std::atomic<int> calls = 0;
    std::vector<std::unique_ptr<Tracker>> trackers;
    for (int i = 0; i < 100; ++i) {
        trackers.push_back(std::make_unique<Tracker>());
        signal.Connect(*trackers.back(), [&] { ++calls; });
    }
    // The trackers die while this thread emits, so the number of calls until join() varies. After
    // it, none may follow.
    std::thread other([&] { trackers.clear(); });
    for (int i = 0; i < 100; ++i)
        signal();
    other.join();
    calls = 0;
    signal();
    EXPECT_EQ(calls, 0);
}

} // namespace
