/*
 * Checks how an ExecutorMap carries operations between channels, and how chains, loops and futures
 * behave on top of it. An operation goes to an executor picked by source channel, target channel
 * and strategy, waits in the map, and runs when RunChannel() is called for its target or, for the
 * worker channel, when a thread serves its waiter. The fixture plays both of its channels on the
 * test's own thread, so the order of the RunChannel() calls decides when a queued step runs.
 */
#include "OperationChain/ExecutorMap.h"

#include "OperationChain/Chain.h"
#include "OperationChain/ContinueOn.h"
#include "OperationChain/Loop.h"
#include "OperationChain/ThreadWorkWaiter.h"
#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>

#include <string>
#include <thread>

namespace OperationChain {
namespace {

using testing::ElementsAre;

class ExecutorMapTest : public testing::Test {
protected:
    static constexpr int ui = 0;
    static constexpr int audio = 1;

    std::shared_ptr<Executor> Here(int channel) const {
        return map->GetSharedExecutor(channel, channel, TraversalStrategy::Immediate);
    }

    void Post(int from, int to, std::string name, TraversalStrategy strategy = TraversalStrategy::Deferred) {
        // The operation outlives this call, so it takes the name by copy.
        TypeErasedFixedSizeContainer operation([this, name] { log.push_back(name); });
        map->GetExecutor(from, to, strategy)->Post(operation);
    }

    std::shared_ptr<ExecutorMap> map = std::make_shared<ExecutorMap>(
        std::vector<ChannelDescriptor>{{ui, ChannelKind::Polled}, {audio, ChannelKind::Polled}}, 1024);
    std::vector<std::string> log;
};

TEST_F(ExecutorMapTest, KeepsWorkUntilItsChannelRuns) {
    Post(audio, audio, "own");
    Post(ui, audio, "first");
    Post(ui, audio, "second");
    Post(audio, ui, "other way");
    EXPECT_TRUE(log.empty());
    map->RunChannel(audio);
    // Work from another channel comes first, in the order it was posted, and the channel's own
    // deferred work last, although "own" was posted before the rest. "other way" is missing
    // because channel ui is never run.
    EXPECT_THAT(log, ElementsAre("first", "second", "own"));
    EXPECT_EQ(map->GetExecutor(ui, 7, TraversalStrategy::Immediate), nullptr);
}

TEST_F(ExecutorMapTest, RunsDeferredWorkOfAChannelOneTurnAtATime) {
    int turns = 0;
    std::function<void()> again = [&] {
        ++turns;
        TypeErasedFixedSizeContainer next([&again] { again(); });
        map->GetExecutor(ui, ui, TraversalStrategy::Deferred)->Post(next);
    };
    again();
    // The direct call made turn 1 and queued the next. This run makes turn 2, whose new post has
    // to wait for the following run; if it were taken up at once, the run would never end.
    map->RunChannel(ui);
    EXPECT_EQ(turns, 2);
    map->RunChannel(ui);
    EXPECT_EQ(turns, 3);
}

TEST_F(ExecutorMapTest, DropsWhatAFullQueueCannotTake) {
    int runs = 0;
    for (int i = 0; i < 2045; ++i) {
        TypeErasedFixedSizeContainer operation([&runs] { ++runs; });
        map->GetExecutor(ui, audio, TraversalStrategy::Immediate)->Post(operation);
        // A post that succeeds empties the operation, and one that is refused leaves it full.
        // Posts 0 to 2043 fit, so just the last one, i = 2044, still holds its callable.
        EXPECT_EQ(static_cast<bool>(operation), i == 2044);
    }
    map->RunChannel(audio);
    EXPECT_EQ(runs, 2044);
}

TEST_F(ExecutorMapTest, DestroysQueuedWorkWithoutRunningIt) {
    const auto held = std::make_shared<int>();
    TypeErasedFixedSizeContainer operation([this, held] { log.push_back("ran"); });
    map->GetExecutor(ui, audio, TraversalStrategy::Immediate)->Post(operation);
    // One reference is held here and one by the queued callable; the local operation was emptied
    // by the post.
    EXPECT_EQ(held.use_count(), 2);
    map.reset();
    EXPECT_EQ(held.use_count(), 1);
    EXPECT_TRUE(log.empty());
}

TEST_F(ExecutorMapTest, RefusesACallableThatDoesNotFit) {
    const std::array<char, 600> large{};
    EXPECT_THROW(TypeErasedFixedSizeContainer([large] { (void)large; }), std::bad_alloc);
}

TEST_F(ExecutorMapTest, ChainSwapsOnOneThreadAndFreesOnTheOther) {
    auto current = std::make_shared<std::string>("old");
    const std::weak_ptr<std::string> old = current;
    // The new string is made while the chain is built, so that the step on audio merely swaps
    // pointers. After the swap, next holds the old string and is moved out as the step's result,
    // which leaves its release to the step on ui.
    Execute(Here(ui), Chain()
                          .Then(ContinueOn(map, audio),
                                [&current, next = std::make_shared<std::string>("new")]() mutable {
                                    std::swap(current, next);
                                    return std::move(next);
                                })
                          .ThenDeallocate(ContinueOn(map, ui)));
    EXPECT_EQ(*current, "old");
    const char* violation = nullptr;
    {
        const TestSupport::RealtimeGuard guard;
        map->RunChannel(audio);
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr) << violation;
    EXPECT_EQ(*current, "new");
    EXPECT_FALSE(old.expired());
    map->RunChannel(ui);
    EXPECT_TRUE(old.expired());
}

TEST_F(ExecutorMapTest, ChainWithoutItsMapRunsAtOnce) {
    // Here() goes through map, so it has to be called before the exchange leaves map null.
    const auto here = Here(ui);
    const std::weak_ptr<ExecutorMap> gone = std::exchange(map, nullptr);
    Execute(here, Chain()
                      .Then(ContinueOn(gone, audio), [this] { log.push_back("a"); })
                      .Then(ContinueOnDeferred(gone, ui), [this] { log.push_back("b"); }));
    EXPECT_THAT(log, ElementsAre("a", "b"));
}

TEST_F(ExecutorMapTest, StepsOnTheSameChannelRunAtOnceOrNextTurn) {
    Execute(Here(ui), Chain()
                          .Then(ContinueOn(map, ui), [this] { log.push_back("now"); })
                          .Then(ContinueOnDeferred(map, ui), [this] { log.push_back("later"); }));
    EXPECT_THAT(log, ElementsAre("now"));
    map->RunChannel(ui);
    EXPECT_THAT(log, ElementsAre("now", "later"));
}

TEST_F(ExecutorMapTest, GoesBackToAnEarlierStep) {
    int rounds = 0;
    // The 1 is the index of the step to go back to, so step 0 logs "once" a single time. The
    // predicate gives 1 < 2 after the first round, which repeats, and 2 < 2 after the second,
    // which finishes.
    const auto future = ExecuteLoop<1>(ExecutionContext(*map, ui),
                                       Chain()
                                           .Then(ContinueOn(map, ui), [this] { log.push_back("once"); })
                                           .Then(ContinueOn(map, audio), [this] { log.push_back("there"); })
                                           .Then(ContinueOn(map, ui), [this] { log.push_back("back"); }),
                                       [&rounds] { return ++rounds < 2; });
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(future.GetProgress(), Progress::Underway);
        // Audio has to run first: its step is what queues the next one on ui.
        map->RunChannel(audio);
        map->RunChannel(ui);
    }
    EXPECT_THAT(log, ElementsAre("once", "there", "back", "there", "back"));
    EXPECT_EQ(future.GetProgress(), Progress::Finished);
}

TEST_F(ExecutorMapTest, TellsWhatHasBecomeOfAChain) {
    const auto start = [this] {
        ExecutionContext context(*map, ui);
        auto* const note = new (context.GetMemory().allocate(sizeof(int))) int(7);
        return Execute(std::move(context), Chain().Then(ContinueOn(map, audio), [this, note] {
            log.push_back(std::to_string(*note)); // lives as long as the chain
        }));
    };
    const auto finished = start();
    EXPECT_EQ(finished.GetProgress(), Progress::Underway);
    map->RunChannel(audio);
    EXPECT_EQ(finished.GetProgress(), Progress::Finished);
    EXPECT_THAT(log, ElementsAre("7"));
    const auto dropped = start();
    // The step is still queued for audio, so it goes with the map and the chain can't finish.
    map.reset();
    EXPECT_EQ(dropped.GetProgress(), Progress::Dropped);
}

TEST(WorkerChannelTest, ServesEveryPosterAndDropsNothing) {
    constexpr int worker = 2;
    const auto map =
        std::make_shared<ExecutorMap>(std::vector<ChannelDescriptor>{{0, ChannelKind::Polled},
                                                                     {1, ChannelKind::Polled},
                                                                     {worker, ChannelKind::WorkerThread},
                                                                     {3, ChannelKind::PolledNoWorkerAccess}},
                                      100);
    EXPECT_EQ(map->GetExecutorForForeignThread(0), nullptr);
    const auto waiter = map->GetWorkerWaiter(worker);
    constexpr int perPoster = 5000;
    int runs = 0; // only touched by the worker
    std::atomic<bool> stop = false;
    std::thread thread([&] {
        while (!stop)
            waiter->WaitForWork();
        // Runs what was posted between the last wait and the stop.
        waiter->ProcessWork();
    });
    std::vector<std::thread> posters;
    for (int i = 0; i < 3; ++i)
        posters.emplace_back([&] {
            for (int j = 0; j < perPoster; ++j) {
                TypeErasedFixedSizeContainer operation([&runs] { ++runs; });
                map->GetExecutorForForeignThread(worker)->Post(operation);
            }
        });
    for (auto& poster : posters)
        poster.join();
    // All posts are in by now. The flag is set before the wake-up, so that a waiter roused by it
    // finds the loop over.
    stop = true;
    waiter->Wake();
    thread.join();
    EXPECT_EQ(runs, 3 * perPoster);
}

} // namespace
} // namespace OperationChain
