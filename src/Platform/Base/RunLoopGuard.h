// What a run loop's item runs under, such as the lock of the editor it belongs to.
#pragma once

namespace Platform {

class RunLoopGuard {
public:
    virtual ~RunLoopGuard() = default;

    // Must not wait. The item runs only if it returns true, followed by Leave.
    virtual bool TryEnter() = 0;
    virtual void Leave() = 0;
};

} // namespace Platform
