/*
 * Starts a program with posix_spawnp and collects its exit status, on the calling thread or on a
 * detached one, so that no zombie stays behind.
 */
#include "Platform/Base/Process.h"

#include "Platform/Base/BlockedSignals.h"
#include "Platform/Base/SpawnAttributes.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <thread>

namespace Platform {

namespace {

void Reap(pid_t child) {
    // A signal handler may interrupt the wait, which then begins again.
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
        // A new thread inherits its creator's signal mask, so this comes first.
        const BlockedSignals blocked;
        std::thread(Reap, child).detach();
    }
    return true;
}

} // namespace Platform
