// A worker thread with a name, whose body is a virtual function.
#pragma once

#include "VyxBase/Util/CriticalSection.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace Util {

// Can be started again after each run. Nothing asks a body to stop: it ends by itself. A derived class calls
// Stop before its members are destroyed. [any thread but the body's own]
class Thread : noncopyable {
public:
    enum class State : std::uint32_t { Idle, Starting, Running, Finished };

    // Relative to the other threads of the process.
    enum class Priority : std::uint32_t { Lowest, Low, BelowNormal, Normal };

    explicit Thread(const String& name, Priority threadPriority = Priority::Normal);
    virtual ~Thread();

    // Waits for a run that is still going on. Throws std::system_error when the system refuses the thread.
    void Start();
    // False when the time-out passed first.
    bool Join(std::optional<std::uint32_t> timeoutMilliseconds = {});

    void Stop() { Join(); }

    State GetState() const;

protected:
    virtual void Run() = 0;

    virtual void OnFinished() {}

private:
    struct Execution;

    bool StartIfIdle();
    static void* Enter(void* execution);

    const String name;
    const Priority priority;
    mutable Atomic::CriticalSection lock;
    std::shared_ptr<Execution> current; // guarded by the lock; none while idle
};

} // namespace Util
