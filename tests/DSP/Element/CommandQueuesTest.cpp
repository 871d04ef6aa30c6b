/*
 * Follows commands that are posted to an element, executed on the audio side and sent back to the
 * UI side, where they are destroyed or, if they circulate, take a step and go out again. The tests
 * play both sides by hand: Process stands for an audio block and ProcessReturnedCommands for the
 * UI's turn. Each command logs its steps and its destruction, so the order of the entries shows
 * where it went.
 */
#include "DSP/Element/DSPCommand.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <functional>
#include <mutex>
#include <semaphore>
#include <string>
#include <thread>

using TestSupport::GainElement;

namespace {

// Writes down what happens to it.
class Command : public DSP::DSPCommand {
public:
    Command(std::string commandName, std::vector<std::string>& entries, bool circulates = false)
        : name(std::move(commandName)), log(entries), circulating(circulates) {}

    ~Command() override { log.push_back("~" + name); }

    // The result decides what happens on the way back: true leads to ExecuteOnUIThread and another
    // round, false to destruction without a UI step.
    bool Execute() override {
        log.push_back(name);
        return circulating;
    }

    bool ExecuteOnUIThread() override {
        log.push_back(name + " on UI");
        return circulating;
    }

private:
    const std::string name;
    std::vector<std::string>& log;
    const bool circulating;
};

struct Commands : testing::Test {
    using Log = std::vector<std::string>;

    // Declared before the element, because commands that are destroyed along with the element
    // still write to it.
    std::vector<std::string> log;
    TestSupport::RecordingElementHost host;
    std::unique_ptr<GainElement> element = std::make_unique<GainElement>(&host);

    // The caller gives the command away by posting it; the element destroys it later, so a kept
    // pointer is valid just as long as the command is under way.
    Command* Make(std::string name, bool circulates = false) {
        return new Command(std::move(name), log, circulates);
    }

    // A block without samples is enough to have waiting commands executed.
    void ProcessEmptyBlock() { element->Process(0, nullptr); }

    Log TakeLog() { return std::exchange(log, {}); }
};

TEST_F(Commands, RunAtOnceWhileNoAudioIsProcessed) {
    host.processingActive = true;
    element->PostCommand(Make("a"));
    host.processingActive = false;
    element->PostCommand(Make("b"));
    // Posting b first runs a, which was still waiting, so the order of posting is kept. The
    // destruction of a waits for the returned commands to be processed.
    EXPECT_EQ(TakeLog(), (Log{"a", "b", "~b"}));
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), Log{"~a"});
    EXPECT_TRUE(host.pendingCommands.empty());
}

TEST_F(Commands, WaitForTheNextBlockWhileAudioIsProcessed) {
    host.processingActive = true;
    element->PostCommand(Make("a"));
    element->PostCommand(Make("b"));
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), Log{});
    EXPECT_EQ(host.pendingCommands.size(), 2u);
    ProcessEmptyBlock();
    EXPECT_EQ(TakeLog(), (Log{"a", "b"}));
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), (Log{"~a", "~b"}));
    EXPECT_TRUE(host.pendingCommands.empty());
}

TEST_F(Commands, NeverWaitForTheProcessingLock) {
    // The first semaphore makes sure that the lock is taken before the command is posted, the
    // second keeps it taken until the checks are done.
    std::binary_semaphore locked(0), done(0);
    std::thread longBlock([&] {
        const std::lock_guard lock(*host.GetProcessingLock());
        locked.release();
        done.acquire();
    });
    locked.acquire();
    // No audio is marked as active, so the command would run at once if the lock were free.
    // Waiting for it here would hang the test, since the other thread is released further down.
    element->PostCommand(Make("a"));
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), Log{});
    done.release();
    longBlock.join();
}

TEST_F(Commands, CirculateUntilTheyAreCancelled) {
    auto* const shuttle = Make("s", true);
    element->PostCommand(shuttle);
    EXPECT_EQ(TakeLog(), (Log{"s", "s on UI"}));
    host.processingActive = true;
    ProcessEmptyBlock();
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), (Log{"s", "s on UI"}));
    // The element still holds the circulating command, so the pointer is valid. Cancelling ends
    // the circulation at the next return: the command is destroyed instead of taking its UI step.
    shuttle->Cancel();
    ProcessEmptyBlock(); // one that is on its way still executes
    element->ProcessReturnedCommands();
    EXPECT_EQ(TakeLog(), (Log{"s", "~s"}));
}

TEST_F(Commands, SurviveAFullWayBack) {
    constexpr int count = 3000; // the way back holds 1023
    host.processingActive = true;
    for (int i = 0; i < count; ++i)
        element->PostCommand(Make(std::to_string(i)));
    ProcessEmptyBlock();
    EXPECT_EQ(TakeLog().size(), std::size_t(count));
    // Each return makes room for those held back, which the next block then sends: 1023, 1023 and
    // 954 make 3000. Three rounds are enough, and the fourth finds nothing left.
    for (int i = 0; i < 4; ++i) {
        element->ProcessReturnedCommands();
        ProcessEmptyBlock();
    }
    ASSERT_EQ(log.size(), std::size_t(count));
    for (int i = 0; i < count; ++i)
        ASSERT_EQ(log[i], "~" + std::to_string(i));
    EXPECT_TRUE(host.pendingCommands.empty());
}

// A bounce runs its blocks without a pause, so that commands are back before the UI side has seen the others.
TEST_F(Commands, TakeOneTurnAtATimeHoweverFastTheOtherSideIs) {
    // Holds its steps by reference, so the test can exchange them while the commands are under
    // way. Both shuttles still circulate when the test ends, after step and uiStep are gone; that
    // works because the element destroys them without executing them.
    struct Shuttle : DSP::DSPCommand {
        Shuttle(std::function<void()>& execute, std::function<void()>& executeOnUI)
            : step(execute), uiStep(executeOnUI) {}

        bool Execute() override { return step(), true; }

        bool ExecuteOnUIThread() override { return uiStep(), true; }

        std::function<void()>&step, &uiStep;
    };

    int turns = 0;
    const auto letOtherSideRun = [&turns](auto run) {
        return [&turns, run] {
            // Stops the two sides from calling each other without end, so that a mistake shows as
            // a wrong count rather than a hang.
            if (++turns < 100)
                run();
        };
    };
    std::function<void()> step = letOtherSideRun([this] { element->ProcessReturnedCommands(); });
    std::function<void()> uiStep = [] {};
    host.processingActive = true;
    element->PostCommand(new Shuttle(step, uiStep));
    element->PostCommand(new Shuttle(step, uiStep));
    ProcessEmptyBlock();
    // The first step already sends its command back through the UI side while the block is
    // running. The block must leave it for the next one, so two commands make two turns.
    EXPECT_EQ(turns, 2);

    // Makes the audio step neutral and moves both commands through one more round, so that they
    // wait on the way back when the count starts again.
    step = [] {};
    element->ProcessReturnedCommands();
    ProcessEmptyBlock();
    turns = 0;
    uiStep = letOtherSideRun([this] { ProcessEmptyBlock(); });
    element->ProcessReturnedCommands();
    EXPECT_EQ(turns, 2);
}

TEST_F(Commands, EndWithTheirElementWithoutBeingExecuted) {
    host.processingActive = true;
    // More than the 1023 that fit on the way back, so 77 are held over, and the element has to
    // destroy those as well.
    for (int i = 0; i < 1100; ++i)
        element->PostCommand(Make("returned"));
    ProcessEmptyBlock();
    element->PostCommand(Make("sent"));
    // Drops the entries of the execution. The 1101 that follow are then destructions alone, 1100
    // returned commands and the one that was sent but not executed.
    TakeLog();
    element.reset();
    ASSERT_EQ(log.size(), 1101u);
    EXPECT_EQ(log[0], "~sent");
    EXPECT_EQ(log[1100], "~returned");
    EXPECT_TRUE(host.pendingCommands.empty());
}

} // namespace
