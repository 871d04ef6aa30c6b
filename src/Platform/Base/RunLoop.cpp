/*
 * Keeps a list of callbacks with due times and runs them under the main lock: on a thread started
 * with the first item, on one that steps the loop, or inside a wait. WaitForDue sleeps in ppoll
 * until the nearest due time, a readable descriptor or a wake-up through an eventfd. RunNext then
 * takes the item that was due first, enters its guard, and runs or postpones it. One mutex covers
 * the list, the flags and the records of waits, and the condition variable tells of finished
 * items, finished polls and the thread's end.
 */
#include "Platform/Base/RunLoop.h"

#include "Platform/Base/BlockedSignals.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoopLock.h"

#include <poll.h>
#include <pthread.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <exception>
#include <utility>

namespace Platform {

namespace {

constexpr auto retryTime = std::chrono::milliseconds(1);
constexpr auto longestShared = std::chrono::milliseconds(50);     // intervals of timers that tick together
constexpr auto longestWithoutPoll = std::chrono::milliseconds(5); // of the descriptors

thread_local std::uint64_t currentRun = 0; // of the innermost item on this thread

// Nothing may be thrown past this point, or RunNext would neither leave the guard nor clear the
// item's runner, and Cancel would wait for ever.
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

// Gives up a thread's locks of UI code, and takes them back at the end. Both under the main lock.
class GivenUpLocks {
public:
    // Also gives up the other lock, which the thread may hold without having noted it.
    explicit GivenUpLocks(RunLoopLock* other = nullptr) {
        // Relies on GiveUp taking the lock off the thread's chain, which brings the next one to
        // the front.
        while (auto* const lock = RunLoopLock::GetInnermost())
            held.emplace_back(lock, lock->GiveUp());
        if (other && !Contains(*other))
            held.emplace_back(other, other->GiveUp());
    }

    ~GivenUpLocks() {
        for (auto entry = held.rbegin(); entry != held.rend(); ++entry)
            entry->first->TakeBack(entry->second);
    }

    GivenUpLocks(const GivenUpLocks&) = delete;
    GivenUpLocks& operator=(const GivenUpLocks&) = delete;

    bool Contains(const RunLoopLock& lock) const {
        return std::ranges::any_of(held, [&](const auto& entry) { return entry.first == &lock; });
    }

private:
    std::vector<std::pair<RunLoopLock*, RunLoopLock::Levels>> held;
};

class GivenUpMainLock {
public:
    GivenUpMainLock() = default;

    ~GivenUpMainLock() { MainLock::Get().TakeBack(levels); }

    GivenUpMainLock(const GivenUpMainLock&) = delete;
    GivenUpMainLock& operator=(const GivenUpMainLock&) = delete;

private:
    const unsigned levels = MainLock::Get().GiveUp();
};

} // namespace

struct RunLoop::WaitRecord {
    const GivenUpLocks& locks;
    const std::uint64_t run = currentRun;
    const std::thread::id thread = std::this_thread::get_id();
    bool dismissed = false;
};

struct RunLoop::Sources {
    std::vector<pollfd> descriptors; // the loop's own first, then those of the items
    std::vector<Item*> items;
    Clock::time_point lastPoll{};
};

RunLoop& RunLoop::Get() {
    static auto& loop = *new RunLoop;

    // A host that exits without deleting its plug-ins destroys what their timers use. A forked process has no
    // such thread, but perhaps a mutex that another thread held.
    static const struct AtExit {
        ~AtExit() {
            if (getpid() == process)
                loop.StopWithin(std::chrono::seconds(1));
        }

        const pid_t process = getpid();
    } atExit;

    return loop;
}

// Two threads may poll the event at once. As it doesn't block, the one that reads it second just
// finds nothing.
RunLoop::RunLoop()
    : spareSources(std::make_unique<Sources>()), wakeEvent(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

RunLoop::~RunLoop() {
    RequestStop();
    if (service.joinable())
        service.join();
    close(wakeEvent);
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
    // The thread starts with the first item. WaitForDue begins by taking the mutex, so the thread
    // finds service assigned and the item queued.
    if (!serving && !stopped) {
        const BlockedSignals blocked;
        service = std::thread(&RunLoop::Serve, this);
        serving = true;
    }
    // Due times give events their order; when two are equal, TakeDue takes the first in the list.
    item->due = Clock::now();
    items.push_back(std::move(item));
    Wake();
}

// One write ends a sleep, and further calls find sleeping false. A thread that isn't asleep needs
// none, as it looks at the items under the mutex before it polls.
void RunLoop::Wake() {
    if (std::exchange(sleeping, false))
        eventfd_write(wakeEvent, 1);
}

// Takes the item off the list at once, then waits until no other thread runs it. After the return
// the callback can't be running, unless the caller is inside it.
void RunLoop::Cancel(const std::shared_ptr<Item>& item) {
    std::function<void()> callback; // destroyed last, since its captures may use the loop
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
    Wake();
}

// The loop's thread may be waiting for the one that exits the process, which must not wait for it for ever.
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
    RunDue();
}

void RunLoop::RunDue() {
    // With the main lock, nothing runs on the loop's own thread any more.
    const std::lock_guard main(MainLock::Get());
    // Read once: what falls due later is left to a later step, so callbacks that keep posting
    // can't hold up this one for ever.
    const auto now = Clock::now();
    {
        std::unique_lock queue(mutex);
        Sleep(queue, now); // polls the descriptors
    }
    while (RunNext(now)) {
    }
}

RunLoop::Manual::Manual(RunLoop& itsLoop) : loop(itsLoop) {
    std::unique_lock queue(loop.mutex);
    loop.paused = true;
    loop.Wake();
    // The loop's own thread must have stopped polling, or it would take the wake-ups that are for this one.
    loop.ended.wait(queue, [this] { return !loop.polling; });
}

RunLoop::Manual::~Manual() {
    const std::lock_guard queue(loop.mutex);
    loop.paused = false;
    loop.ended.notify_all();
}

bool RunLoop::IsRunningItem() { return currentRun != 0; }

bool RunLoop::Wait(const std::function<bool()>& isDone) {
    if (!IsRunningItem())
        return false;
    if (isDone())
        return true;
    const GivenUpLocks locks;
    WaitRecord wait{locks};
    {
        const std::lock_guard queue(mutex);
        // EndWaits is clearing one of these locks, and a new wait would hold it up.
        if (std::ranges::any_of(ending, [&](const auto* lock) { return locks.Contains(*lock); }))
            return false;
        waits.push_back(&wait);
    }

    const struct Registration {
        RunLoop& loop;
        WaitRecord* wait;

        ~Registration() {
            const std::lock_guard queue(loop.mutex);
            std::erase(loop.waits, wait);
        }
    } registration{*this, &wait};

    // Declared last and so destroyed first: the main lock is back before the record is removed and
    // before the other locks, which need it, are taken back.
    const GivenUpMainLock given;
    while (WaitForDue(&wait)) {
        const std::lock_guard main(MainLock::Get());
        RunNext(Clock::now());
        if (isDone())
            return true;
    }
    return false;
}

// Dismisses the waits from the first that holds the lock up to the innermost, waits for that first
// one's item to return, and looks again until none holds it. Being listed in ending keeps new
// waits out meanwhile.
bool RunLoop::EndWaits(RunLoopLock& lock) {
    std::unique_lock queue(mutex);
    ending.push_back(&lock);
    bool over = true;
    for (;;) {
        const auto first =
            std::ranges::find_if(waits, [&](const auto* wait) { return wait->locks.Contains(lock); });
        if (first == waits.end())
            break;
        std::for_each(first, waits.end(), [](auto* wait) { wait->dismissed = true; });
        Wake();
        // This thread's own item can't return while it stands here, so waiting for it would never
        // end.
        if ((*first)->thread == std::this_thread::get_id()) {
            over = false;
            break;
        }
        // Copied, since the record is gone once its Wait returns.
        const auto run = (*first)->run;
        queue.unlock();
        {
            // The dismissed items need these locks to return. The mutex is released again before
            // the locks come back, as it must be taken after the main lock.
            const GivenUpLocks locks(&lock);
            const GivenUpMainLock main;
            queue.lock();
            ended.wait(queue, [&] { return std::ranges::find(runs, run) == runs.end(); });
            queue.unlock();
        }
        queue.lock();
    }
    ending.erase(std::ranges::find(ending, &lock));
    return over;
}

void RunLoop::Serve() {
    pthread_setname_np(pthread_self(), "Run loop");
    while (WaitForDue(nullptr)) {
        const std::lock_guard main(MainLock::Get());
        // A Step or a Manual may have begun while this thread waited for the main lock.
        if (MayServe())
            RunNext(Clock::now());
    }
    const std::lock_guard queue(mutex);
    serving = false;
    ended.notify_all();
}

bool RunLoop::MayServe() {
    const std::lock_guard queue(mutex);
    return !stopped && !paused;
}

// False when the loop has ended, or the wait.
bool RunLoop::WaitForDue(const WaitRecord* wait) {
    std::unique_lock queue(mutex);
    const bool ownThread = service.get_id() == std::this_thread::get_id();
    for (;;) {
        if (ownThread && !wait)
            ended.wait(queue, [this] { return !paused || stopped; });
        // A stop ends only what is on the loop's own thread. A wait in an item that Step runs goes
        // on, since Step itself sets stopped.
        if ((ownThread && stopped) || (wait && wait->dismissed))
            return false;
        auto next = Clock::time_point::max();
        bool watches = false;
        for (const auto& item : items) {
            next = std::min(next, GetStart(*item));
            watches |= item->descriptor >= 0;
        }
        const auto now = Clock::now();
        const bool due = next <= now;
        // Timers that are always late must not keep the descriptors from being served.
        if (!due || (watches && (!spareSources || now - spareSources->lastPoll >= longestWithoutPoll)))
            Sleep(queue, next);
        if (due)
            return true;
    }
}

void RunLoop::Sleep(std::unique_lock<std::mutex>& queue, Clock::time_point until) {
    auto sources = std::exchange(spareSources, nullptr);
    if (!sources)
        sources = std::make_unique<Sources>();
    sources->descriptors.assign({{wakeEvent, POLLIN, 0}});
    for (const auto& item : items) {
        // Input that is still unread would end each poll at once, so items already marked or
        // running are left out.
        if (item->descriptor < 0 || item->readable || item->runner != std::thread::id())
            continue;
        sources->descriptors.push_back({item->descriptor, POLLIN, 0});
        sources->items.push_back(item.get());
    }
    // The first Wake clears sleeping, but polling stays until ppoll is over, which is what Manual
    // waits for.
    sleeping = polling = true;
    queue.unlock();

    // ppoll refuses a negative time, hence the zero. 1.5 s becomes 1 s and 500,000,000 ns, and the
    // greatest time point means no limit.
    const auto time = std::max(until - Clock::now(), Clock::duration::zero());
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(time);
    const timespec limit{seconds.count(), std::chrono::nanoseconds(time - seconds).count()};
    ppoll(sources->descriptors.data(), sources->descriptors.size(),
          until == Clock::time_point::max() ? nullptr : &limit, nullptr);

    queue.lock();
    sleeping = polling = false;
    sources->lastPoll = Clock::now();
    ended.notify_all();
    // While the loop's own thread is asked to end, the event is for it.
    if (sources->descriptors[0].revents && !(stopped && serving)) {
        eventfd_t count;
        eventfd_read(wakeEvent, &count);
    }
    // Items may have been cancelled while the mutex was free, so the pointers kept are only
    // compared with those still in the list, never followed. The item at index 0 has its
    // descriptor at 1, behind the loop's own event.
    for (const auto& item : items) {
        const auto source = std::ranges::find(sources->items, item.get());
        if (source == sources->items.end() ||
            !sources->descriptors[static_cast<std::size_t>(source - sources->items.begin()) + 1].revents)
            continue;
        item->readable = true;
        item->due = Clock::now();
    }
    sources->items.clear();
    spareSources = std::move(sources);
}

// When the item may run: never while it already does, further up the stack.
RunLoop::Clock::time_point RunLoop::GetStart(const Item& item) const {
    if (item.runner != std::thread::id() || (item.descriptor >= 0 && !item.readable))
        return Clock::time_point::max();
    const auto busy = std::find_if(busyGuards.begin(), busyGuards.end(),
                                   [&](const BusyGuard& entry) { return entry.guard == item.guard; });
    // The guard as a whole is held back, not only the item that found it busy. Otherwise a later
    // event could overtake an earlier one of the same guard.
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
    if (found) {
        found->runner = std::this_thread::get_id();
        found->readable = false;
        found->run = ++lastRun;
        runs.push_back(found->run);
    }
    return found;
}

bool RunLoop::RunNext(Clock::time_point now) {
    const auto item = TakeDue(now);
    if (!item)
        return false;
    const auto outerRun = std::exchange(currentRun, item->run);
    if (!item->guard) {
        Run(*item);
    } else if (item->guard->TryEnter()) {
        Run(*item);
        item->guard->Leave();
    } else {
        Postpone(*item);
    }
    currentRun = outerRun;
    const std::lock_guard queue(mutex);
    item->runner = {};
    runs.erase(std::ranges::find(runs, item->run));
    ended.notify_all();
    // True for a postponed item too. Its next start lies after now, so the loop in RunDue still
    // ends.
    return true;
}

void RunLoop::Run(Item& item) {
    Call(item.callback);
    std::function<void()> finished; // its captures are destroyed under the locks that it ran under
    {
        const std::lock_guard queue(mutex);
        if (item.interval > Clock::duration::zero() && !item.cancelled) {
            SkipToNextTick(item);
        } else if (item.descriptor < 0 || item.cancelled) {
            // Cancel returns early when called from inside the callback, so a cancelled item's
            // callback is cleared here too.
            std::erase_if(items, [&](const auto& other) { return other.get() == &item; });
            finished = std::move(item.callback);
        }
    }
}

void RunLoop::Postpone(Item& item) {
    const std::lock_guard queue(mutex);
    // Such a timer loses this tick. Any other item keeps its due time, and with it its place in
    // the order, while its guard rests for retryTime.
    if (item.skipsWhenBusy && item.interval > Clock::duration::zero())
        SkipToNextTick(item);
    else
        busyGuards.push_back({item.guard, Clock::now() + retryTime});
}

// Quick timers of one interval tick together, so that the thread wakes up less often.
void RunLoop::SkipToNextTick(Item& item) {
    // Goes past all missed ticks. With an interval of 10 ms, due at 103 and now at 127, 24 / 10 +
    // 1 = 3 intervals lead to 133; the remainder of 3 then moves it to 140, a multiple that other
    // 10 ms timers share. A timer of 60 ms would keep its own phase.
    item.due += ((Clock::now() - item.due) / item.interval + 1) * item.interval;
    if (const auto past = item.due.time_since_epoch() % item.interval;
        past > Clock::duration::zero() && item.interval <= longestShared)
        item.due += item.interval - past;
}

} // namespace Platform
