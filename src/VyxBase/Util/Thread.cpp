#include "VyxBase/Util/Thread.h"

#include "Platform/Base/BlockedSignals.h"
#include "Platform/Base/Text.h"

#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <cstdio>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>

namespace Util {

// One run of the body, on a system thread of its own.
struct Thread::Execution {
    explicit Execution(Thread& owner) : thread(owner) {}

    bool WaitUntilFinished(std::chrono::steady_clock::time_point deadline) const {
        while (state != State::Finished) {
            if (std::chrono::steady_clock::now() >= deadline)
                return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return true;
    }

    // Whoever comes first joins the system thread, the others wait here until that is done.
    void WaitForEnd() {
        const std::lock_guard guard(joining);
        if (!joined)
            pthread_join(handle, nullptr);
        joined = true;
    }

    Thread& thread;
    std::atomic<State> state = State::Starting;
    pthread_t handle{};
    std::mutex joining;
    bool joined = false;
};

Thread::Thread(const String& threadName, Priority threadPriority)
    : name(threadName.GetBytes()), priority(threadPriority), lock(String("%1 critical section").Arg(name)) {}

Thread::~Thread() { Stop(); }

void Thread::Start() {
    while (!StartIfIdle())
        Join();
}

bool Thread::StartIfIdle() {
    const std::lock_guard guard(lock);
    if (current)
        return false;
    auto execution = std::make_shared<Execution>(*this);
    const Platform::BlockedSignals blocked;
    if (const int error = pthread_create(&execution->handle, nullptr, &Thread::Enter, execution.get()))
        throw std::system_error(error, std::generic_category(), "Can't start a thread");
    current = std::move(execution);
    return true;
}

// The execution outlives the run, since it is let go only after the system thread was joined.
void* Thread::Enter(void* argument) {
    auto& execution = *static_cast<Execution*>(argument);
    auto& thread = execution.thread;
    constexpr std::size_t longestName = 15; // that the system takes
    pthread_setname_np(pthread_self(),
                       std::string(Platform::Shorten(thread.name.GetView(), longestName)).c_str());
    // On Linux a nice value is that of a single thread.
    if (thread.priority < Priority::Normal) {
        const auto self = static_cast<id_t>(gettid());
        setpriority(PRIO_PROCESS, self,
                    getpriority(PRIO_PROCESS, self) + static_cast<int>(Priority::Normal) -
                        static_cast<int>(thread.priority));
    }
    execution.state = State::Running;
    try {
        thread.Run();
        thread.OnFinished();
    } catch (const std::exception& exception) {
        // An exception that got out would abort the host.
        std::fprintf(stderr, "Thread \"%s\" ended by an exception: %s\n", thread.name.GetCString(),
                     exception.what());
    } catch (...) {
        std::fprintf(stderr, "Thread \"%s\" ended by an unknown exception\n", thread.name.GetCString());
    }
    execution.state = State::Finished;
    return nullptr;
}

bool Thread::Join(std::optional<std::uint32_t> timeoutMilliseconds) {
    std::shared_ptr<Execution> execution;
    {
        const std::lock_guard guard(lock);
        execution = current;
    }
    if (!execution)
        return true;
    if (timeoutMilliseconds && !execution->WaitUntilFinished(std::chrono::steady_clock::now() +
                                                             std::chrono::milliseconds(*timeoutMilliseconds)))
        return false;
    execution->WaitForEnd();
    const std::lock_guard guard(lock);
    if (current == execution)
        current.reset();
    return true;
}

Thread::State Thread::GetState() const {
    const std::lock_guard guard(lock);
    return current ? current->state.load() : State::Idle;
}

} // namespace Util
