/*
 * Puts its own malloc family and mutex functions in front of the C library's; each notes its name
 * if a guard is active on this thread, then does the real work. System calls that bypass them
 * arrive as SIGSYS where the kernel supports it. Everything meets in the thread's watch, which the
 * guard's constructor resets and arms and its destructor disarms. Under the address and thread
 * sanitizers only the guard itself remains.
 */
#include "support/RealtimeGuard.h"

#include <dlfcn.h>
#include <pthread.h>
#include <sys/prctl.h>

#include <chrono>
#include <csignal>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <utility>

// RealtimeSanitizer's runtime, where it is linked in.
extern "C" {
// Weak, so their addresses are null when that runtime isn't linked in. Test them before a call.
[[gnu::weak]] void __rtsan_realtime_enter();
[[gnu::weak]] void __rtsan_realtime_exit();
[[gnu::weak]] void __rtsan_notify_blocking_call(const char* name);
}

namespace {

// One for each thread, so a guard sees nothing of what other threads do. The signal handler writes
// to it in the middle of other code, hence the volatile members.
struct Watch {
    bool active = false;
    bool allowsNextMutex = false;
    const void* allowedMutex = nullptr;
    const char* volatile violation = nullptr;
    volatile char systemCalls = SYSCALL_DISPATCH_FILTER_ALLOW; // the kernel looks here before each
};

// The initial-exec model needs no allocation at the first access, which may come from malloc itself.
__attribute__((tls_model("initial-exec"))) thread_local constinit Watch watch;

// Returns the former setting.
char AllowSystemCalls() {
    const char former = watch.systemCalls;
    watch.systemCalls = SYSCALL_DISPATCH_FILTER_ALLOW;
    return former;
}

} // namespace

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

namespace {

void note(const char* name) {
    // Comes before the checks, because the signal handler relies on it even when no guard is
    // active. After a violation, system calls stay allowed: only the first offence counts.
    AllowSystemCalls();
    if (!watch.active || watch.violation)
        return;
    watch.violation = name;
    if (__rtsan_notify_blocking_call)
        __rtsan_notify_blocking_call(name);
}

// Whether the kernel reports this thread's system calls, and reading the clock takes none on this machine.
bool TrapSystemCalls() {
#ifdef __x86_64__
    struct sigaction action{};

    action.sa_flags = SA_SIGINFO;
    action.sa_sigaction = [](int, siginfo_t*, void* context) {
        note("a system call");
        // The syscall instruction is two bytes long, so stepping back makes it run again. It
        // passes this time, as note has allowed system calls, and so does the return from this
        // handler.
        static_cast<ucontext_t*>(context)->uc_mcontext.gregs[REG_RIP] -= 2; // makes it after all
    };
    sigaction(SIGSYS, &action, nullptr);
    // The setting holds for the calling thread alone, and the empty address range exempts no code.
    if (prctl(PR_SET_SYSCALL_USER_DISPATCH, PR_SYS_DISPATCH_ON, 0L, 0L, &watch.systemCalls) != 0)
        return false;
    watch.systemCalls = SYSCALL_DISPATCH_FILTER_BLOCK;
    // A probe: if reading the clock enters the kernel, the handler switches to ALLOW and the
    // comparison below fails. Guards on this thread then leave system calls alone, or each look at
    // the clock would count as a violation.
    std::chrono::steady_clock::now();
    return AllowSystemCalls() == SYSCALL_DISPATCH_FILTER_BLOCK;
#else
    return false;
#endif
}

using MutexFunction = int (*)(pthread_mutex_t*);

// Goes past the sanitizer's runtime, which can't tell one mutex from another.
int UseMutex(const char* name, MutexFunction& next, pthread_mutex_t* mutex) {
    // Threads may race here, but they all store the same address, so relaxed order is enough.
    if (!__atomic_load_n(&next, __ATOMIC_RELAXED))
        __atomic_store_n(&next, reinterpret_cast<MutexFunction>(dlsym(RTLD_NEXT, name)), __ATOMIC_RELAXED);
    // The first mutex call uses up the allowance and fixes the mutex. With A allowed, locking and
    // unlocking A again passes, while locking B is noted.
    if (std::exchange(watch.allowsNextMutex, false))
        watch.allowedMutex = mutex;
    if (mutex != watch.allowedMutex)
        note(name);
    // The allowed one goes to the kernel when another thread wants it too.
    const char former = AllowSystemCalls();
    const int result = __atomic_load_n(&next, __ATOMIC_RELAXED)(mutex);
    // Blocks again only if calls were blocked before; after a violation the former setting is
    // already ALLOW.
    watch.systemCalls = former;
    return result;
}

} // namespace

extern "C" {

// The C library's own entry points. Calling malloc from the replacement would recurse, and looking
// it up with dlsym could itself allocate.
void* __libc_malloc(std::size_t);
void* __libc_calloc(std::size_t, std::size_t);
void* __libc_realloc(void*, std::size_t);
void* __libc_memalign(std::size_t, std::size_t);
void __libc_free(void*);

__attribute__((visibility("default"))) void* malloc(std::size_t size) {
    note("malloc");
    return __libc_malloc(size);
}

__attribute__((visibility("default"))) void* calloc(std::size_t count, std::size_t size) {
    note("calloc");
    return __libc_calloc(count, size);
}

__attribute__((visibility("default"))) void* realloc(void* block, std::size_t size) {
    note("realloc");
    return __libc_realloc(block, size);
}

__attribute__((visibility("default"))) void* aligned_alloc(std::size_t alignment, std::size_t size) {
    note("aligned_alloc");
    return __libc_memalign(alignment, size);
}

__attribute__((visibility("default"))) void free(void* block) {
    // Freeing null releases nothing, so it isn't noted.
    if (block)
        note("free");
    __libc_free(block);
}

__attribute__((visibility("default"))) int pthread_mutex_lock(pthread_mutex_t* mutex) {
    static constinit MutexFunction next = nullptr;
    // The function's own name serves both to look up the real one and as the text of the
    // violation.
    return UseMutex(__func__, next, mutex);
}

__attribute__((visibility("default"))) int pthread_mutex_trylock(pthread_mutex_t* mutex) {
    static constinit MutexFunction next = nullptr;
    return UseMutex(__func__, next, mutex);
}

__attribute__((visibility("default"))) int pthread_mutex_unlock(pthread_mutex_t* mutex) {
    static constinit MutexFunction next = nullptr;
    return UseMutex(__func__, next, mutex);
}
}

#else

namespace {

bool TrapSystemCalls() { return false; }

} // namespace

#endif

namespace TestSupport {

RealtimeGuard::RealtimeGuard(bool allowsOneLock) {
    if (watch.active) {
        std::fputs("A RealtimeGuard inside another would forget what that one has noted\n", stderr);
        std::abort();
    }
    // Runs once for each thread, and before the watch is active, since the set-up makes system
    // calls itself.
    thread_local const bool seesSystemCalls = TrapSystemCalls();
    watch.active = true;
    watch.allowsNextMutex = allowsOneLock;
    watch.allowedMutex = nullptr;
    watch.violation = nullptr;
    if (__rtsan_realtime_enter)
        __rtsan_realtime_enter();
    // Last, so that nothing in the constructor is trapped.
    if (seesSystemCalls)
        watch.systemCalls = SYSCALL_DISPATCH_FILTER_BLOCK;
}

RealtimeGuard::~RealtimeGuard() {
    // First, so that the rest of the clean-up can't be trapped.
    AllowSystemCalls();
    watch.active = false;
    if (__rtsan_realtime_exit)
        __rtsan_realtime_exit();
}

// Reads the calling thread's watch, so ask on the thread that made the guard. The text is static
// and outlives it.
const char* RealtimeGuard::Violation() const { return watch.violation; }

} // namespace TestSupport
