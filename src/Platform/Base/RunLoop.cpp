#include "Platform/Base/RunLoop.h"

#include "Platform/Base/BlockedSignals.h"
#include "Platform/Base/MainLock.h"

#include <pthread.h>

#include <algorithm>
#include <cstdio>
#include <exception>
#include <optional>

namespace Platform {

namespace {

constexpr auto retryTime = std::chrono::milliseconds(1);

thread_local unsigned runningItems = 0;

void Call(const std::function<void()>& callback) {
    if (!callback)
        return;
    try {
        callback();
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "Exception in a run loop's item: %s\n", exception.what());
    } catch (...) {
        std::fprintf(stderr, "Unknown exception in a run loop's item\n");
    }
}

} // namespace

RunLoop& RunLoop::Get() {
    static auto& loop = *new RunLoop;

    // A host that ends without deleting its plug-ins destroys what their timers use.
    static const struct AtExit {
        ~AtExit() { loop.StopWithin(std::chrono::seconds(1)); }
    } atExit;

    return loop;
}

RunLoop::~RunLoop() {
    RequestStop();
    if (service.joinable())
        service.join();
}

void RunLoop::Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard) {
    Add(std::make_shared<Item>(Item{.callback = std::move(event), .guard = std::move(guard)}));
}

void RunLoop::Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard,
                   std::weak_ptr<const void> owner) {
    Post(
        [event = std::move(event), owner = std::move(owner)] {
            if (!owner.expired())
                event();
        },
        std::move(guard));
}

void RunLoop::Add(std::shared_ptr<Item> item) {
    const std::lock_guard queue(mutex);
    if (!serving && !stopped) {
        const BlockedSignals blocked;
        service = std::thread(&RunLoop::Serve, this);
        serving = true;
    }
    item->due = Clock::now();
    items.push_back(std::move(item));
    changed.notify_one();
}

void RunLoop::Cancel(const std::shared_ptr<Item>& item) {
    std::function<void()> callback; // goes last, since its captures may use the loop
    std::unique_lock queue(mutex);
    item->cancelled = true;
    std::erase(items, item);
    if (item->runner == std::this_thread::get_id())
        return; // the running tick clears up
    ended.wait(queue, [&] { return item->runner == std::thread::id(); });
    callback = std::move(item->callback);
    queue.unlock();
}

void RunLoop::RequestStop() {
    const std::lock_guard queue(mutex);
    stopped = true;
    changed.notify_one();
}

// The loop's thread may wait for the one that ends the process, which must not wait for it for ever.
void RunLoop::StopWithin(Clock::duration time) {
    RequestStop();
    std::unique_lock queue(mutex);
    if (service.get_id() == std::this_thread::get_id() ||
        !ended.wait_for(queue, time, [this] { return !serving; }))
        return;
    queue.unlock();
    if (service.joinable())
        service.join();
}

void RunLoop::Step() {
    RequestStop();
    // With it, nothing runs on the loop's own thread any more.
    const std::lock_guard main(MainLock::Get());
    const auto now = Clock::now();
    while (RunNext(now)) {
    }
}

bool RunLoop::IsRunningItem() { return runningItems > 0; }

void RunLoop::Serve() {
    pthread_setname_np(pthread_self(), "Run loop");
    while (WaitForDue()) {
        const std::lock_guard main(MainLock::Get());
        if (!IsStopped())
            RunNext(Clock::now());
    }
    const std::lock_guard queue(mutex);
    serving = false;
    ended.notify_all();
}

bool RunLoop::IsStopped() {
    const std::lock_guard queue(mutex);
    return stopped;
}

bool RunLoop::WaitForDue() {
    std::unique_lock queue(mutex);
    while (!stopped) {
        auto next = Clock::time_point::max();
        for (const auto& item : items)
            next = std::min(next, GetStart(*item));
        if (next <= Clock::now())
            return true;
        if (next == Clock::time_point::max())
            changed.wait(queue);
        else
            changed.wait_until(queue, next);
    }
    return false;
}

// Never for one that runs already, further up the stack.
RunLoop::Clock::time_point RunLoop::GetStart(const Item& item) const {
    if (item.runner != std::thread::id())
        return Clock::time_point::max();
    const auto busy = std::find_if(busyGuards.begin(), busyGuards.end(),
                                   [&](const BusyGuard& entry) { return entry.guard == item.guard; });
    return busy == busyGuards.end() ? item.due : std::max(item.due, busy->until);
}

std::shared_ptr<RunLoop::Item> RunLoop::TakeDue(Clock::time_point now) {
    const std::lock_guard queue(mutex);
    std::erase_if(busyGuards, [now](const BusyGuard& entry) { return entry.until <= now; });
    std::shared_ptr<Item> found;
    for (const auto& item : items) {
        if (GetStart(*item) <= now && (!found || item->due < found->due))
            found = item;
    }
    if (found)
        found->runner = std::this_thread::get_id();
    return found;
}

bool RunLoop::RunNext(Clock::time_point now) {
    const auto item = TakeDue(now);
    if (!item)
        return false;
    if (!item->guard) {
        Run(*item);
    } else if (item->guard->TryEnter()) {
        Run(*item);
        item->guard->Leave();
    } else {
        Postpone(*item);
    }
    const std::lock_guard queue(mutex);
    item->runner = {};
    ended.notify_all();
    return true;
}

void RunLoop::Run(Item& item) {
    ++runningItems;
    Call(item.callback);
    std::function<void()> finished; // what it held goes under the locks that it ran under
    {
        const std::lock_guard queue(mutex);
        if (item.interval > Clock::duration::zero() && !item.cancelled) {
            SkipToNextTick(item);
        } else {
            std::erase_if(items, [&](const auto& other) { return other.get() == &item; });
            finished = std::move(item.callback);
        }
    }
    finished = {};
    --runningItems;
}

void RunLoop::Postpone(Item& item) {
    const std::lock_guard queue(mutex);
    if (item.skipsWhenBusy && item.interval > Clock::duration::zero())
        SkipToNextTick(item);
    else
        busyGuards.push_back({item.guard, Clock::now() + retryTime});
}

void RunLoop::SkipToNextTick(Item& item) {
    item.due += ((Clock::now() - item.due) / item.interval + 1) * item.interval;
}

} // namespace Platform
