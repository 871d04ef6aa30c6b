// Keeps the host's signals away from the threads that are started in a scope.
#pragma once

#include <csignal>
#include <initializer_list>

namespace Platform {

// Crashes still reach the host's handlers.
class BlockedSignals {
public:
    BlockedSignals() {
        sigset_t blocked;
        sigfillset(&blocked);
        for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP, SIGSYS, SIGPROF})
            sigdelset(&blocked, signal);
        pthread_sigmask(SIG_SETMASK, &blocked, &previous);
    }

    ~BlockedSignals() { pthread_sigmask(SIG_SETMASK, &previous, nullptr); }

    BlockedSignals(const BlockedSignals&) = delete;
    BlockedSignals& operator=(const BlockedSignals&) = delete;

private:
    sigset_t previous;
};

} // namespace Platform
