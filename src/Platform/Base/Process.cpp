#include "Platform/Base/Process.h"

#include "Platform/Base/BlockedSignals.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace Platform {

namespace {

// The program starts with the signals of a login, not with those of the host's thread.
class SpawnAttributes {
public:
    SpawnAttributes() {
        posix_spawnattr_init(&attributes);
        sigset_t signals;
        sigemptyset(&signals);
        posix_spawnattr_setsigmask(&attributes, &signals);
        sigfillset(&signals);
        posix_spawnattr_setsigdefault(&attributes, &signals);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    }

    ~SpawnAttributes() { posix_spawnattr_destroy(&attributes); }

    const posix_spawnattr_t* Get() const { return &attributes; }

private:
    posix_spawnattr_t attributes;
};

void Reap(pid_t child) {
    while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
    }
}

} // namespace

bool RunProgram(const std::vector<std::string>& arguments, bool wait) {
    std::vector<char*> pointers;
    for (const std::string& argument : arguments)
        pointers.push_back(const_cast<char*>(argument.c_str()));
    pointers.push_back(nullptr);
    pid_t child;
    if (posix_spawnp(&child, pointers[0], nullptr, SpawnAttributes().Get(), pointers.data(), environ) != 0)
        return false;
    if (wait) {
        Reap(child);
    } else {
        const BlockedSignals blocked;
        std::thread(Reap, child).detach();
    }
    return true;
}

} // namespace Platform
