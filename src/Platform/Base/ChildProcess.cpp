/*
 * Starts a program with one end of a socket pair as its standard input and wraps the other end,
 * with the process id, in an object that owns both. When starting fails, both ends are closed and
 * the error goes to errno. Destroying the object closes the socket, kills the child and waits
 * until it is gone.
 */
#include "Platform/Base/ChildProcess.h"

#include "Platform/Base/SpawnAttributes.h"

#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

namespace Platform {

namespace {

// The pointers still lead into environ, so the list is good only while the environment isn't
// changed.
std::vector<char*> GetEnvironment(const std::vector<std::string_view>& leftOut) {
    std::vector<char*> kept;
    for (char** variable = environ; *variable; ++variable) {
        const std::string_view text = *variable;
        if (std::ranges::none_of(leftOut, [&](std::string_view start) { return text.starts_with(start); }))
            kept.push_back(*variable);
    }
    // posix_spawn finds the end of the list by this null.
    kept.push_back(nullptr);
    return kept;
}

} // namespace

std::unique_ptr<ChildProcess> ChildProcess::Start(const std::string& path,
                                                  const std::vector<std::string_view>& leftOut) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return nullptr;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    // What the child prints joins the error stream, since the host's standard output isn't passed
    // on.
    posix_spawn_file_actions_adddup2(&actions, STDERR_FILENO, STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    char* const arguments[] = {const_cast<char*>(path.c_str()), nullptr};
    pid_t child = 0;
    const int error = posix_spawn(&child, path.c_str(), &actions, SpawnAttributes().Get(), arguments,
                                  GetEnvironment(leftOut).data());
    posix_spawn_file_actions_destroy(&actions);
    // The child has its own copy. With this one left open, reading from the socket wouldn't report
    // the child's end.
    close(ends[1]);
    if (error == 0)
        return std::unique_ptr<ChildProcess>(new ChildProcess(child, ends[0]));
    close(ends[0]);
    // posix_spawn returns its error instead of setting errno, and close may change errno, so this
    // comes last.
    errno = error;
    return nullptr;
}

ChildProcess::~ChildProcess() {
    close(socket);
    kill(process, SIGKILL);
    // Collects the killed child, which would otherwise stay as a zombie. A signal may interrupt
    // the wait.
    while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) {
    }
}

} // namespace Platform
