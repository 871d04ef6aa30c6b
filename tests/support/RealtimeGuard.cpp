#include "support/RealtimeGuard.h"

#include <dlfcn.h>
#include <pthread.h>

#include <cstddef>

namespace {

struct Watch {
    bool active = false;
    bool allowLocks = false;
    const char* violation = nullptr;
    bool learning = false;
    const void* allowedMutex = nullptr;
};

// The initial-exec model needs no allocation at the first access, which may come from malloc itself.
__attribute__((tls_model("initial-exec"))) thread_local constinit Watch watch;

} // namespace

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)

namespace {

void note(const char* name) {
    if (watch.active && !watch.violation)
        watch.violation = name;
}

} // namespace

extern "C" {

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
    if (block)
        note("free");
    __libc_free(block);
}

__attribute__((visibility("default"))) int pthread_mutex_lock(pthread_mutex_t* mutex) {
    using Lock = int (*)(pthread_mutex_t*);
    static constinit Lock next = nullptr;
    Lock lock = __atomic_load_n(&next, __ATOMIC_RELAXED);
    if (!lock) {
        lock = reinterpret_cast<Lock>(dlsym(RTLD_NEXT, "pthread_mutex_lock"));
        __atomic_store_n(&next, lock, __ATOMIC_RELAXED);
    }
    if (watch.learning)
        watch.allowedMutex = mutex;
    if (!watch.allowLocks && mutex != watch.allowedMutex)
        note("pthread_mutex_lock");
    return lock(mutex);
}
}

#endif

namespace TestSupport {

RealtimeGuard::RealtimeGuard(bool allowLocks) { watch = {.active = true, .allowLocks = allowLocks}; }

RealtimeGuard::~RealtimeGuard() { watch.active = false; }

const char* RealtimeGuard::Violation() const { return watch.violation; }

void RealtimeGuard::LearnAllowedMutex(bool learns) { watch.learning = learns; }

} // namespace TestSupport
