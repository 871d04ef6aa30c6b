/*
 * Starts a program with its standard input and output on pipes and talks to it in lines. The
 * constructor returns once the program has printed "ready"; then Say sends a line and Hear takes
 * the next one from the buffer. The destructor closes the program's input and waits for it to
 * exit.
 */
#include "PeerProcess.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>

PeerProcess::PeerProcess(const std::string& name)
    : PeerProcess(std::vector<std::string>{PEER_PROGRAM, name}) {}

PeerProcess::PeerProcess(std::vector<std::string> command) {
    int toPeer[2];
    int fromPeer[2];
    // Close-on-exec keeps these descriptors out of every spawned program; the copies made by dup2
    // don't have the flag. A child that held the writing end of its own input would never see it
    // end.
    if (pipe2(toPeer, O_CLOEXEC) != 0 || pipe2(fromPeer, O_CLOEXEC) != 0)
        throw std::runtime_error("No pipe for the peer");
    input = toPeer[1];
    output = fromPeer[0];

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, toPeer[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, fromPeer[1], STDOUT_FILENO);
    std::vector<char*> arguments;
    // The pointers lead into command, which must hold at least the program's path. There is no
    // search in PATH.
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    const int error = posix_spawn(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // With the child's ends closed here, Hear sees the end of the output when the child exits.
    close(toPeer[0]);
    close(fromPeer[1]);
    std::string line = error == 0 ? Hear() : "";
    // Other lines before "ready" are skipped, but an empty one counts as failure.
    while (!line.empty() && line != "ready")
        line = Hear();
    if (line.empty())
        throw std::runtime_error("The peer doesn't start");
}

PeerProcess::~PeerProcess() {
    close(input); // makes it quit
    // A stopped peer couldn't notice that its input has ended, and waitpid would hang.
    Signal(SIGCONT);
    waitpid(process, nullptr, 0);
    close(output);
}

void PeerProcess::Say(const std::string& command) const {
    const std::string line = command + "\n";
    if (write(input, line.data(), line.size()) != static_cast<ssize_t>(line.size()))
        throw std::runtime_error("The peer doesn't listen");
}

std::string PeerProcess::Hear() {
    // In milliseconds, and for each wait, not for the whole line.
    constexpr int timeout = 20000;
    for (auto end = heard.find('\n'); end == std::string::npos; end = heard.find('\n')) {
        pollfd ready{output, POLLIN, 0};
        char buffer[4096];
        const auto size = poll(&ready, 1, timeout) > 0 ? read(output, buffer, sizeof buffer) : 0;
        if (size <= 0)
            return {};
        heard.append(buffer, static_cast<std::size_t>(size));
    }
    const auto end = heard.find('\n');
    const std::string line = heard.substr(0, end);
    // Keeps what came after the line: "a\nb" returns "a" and leaves "b".
    heard.erase(0, end + 1);
    return line;
}

void PeerProcess::Signal(int number) const {
    kill(process, number);
    if (number == SIGSTOP)
        waitpid(process, nullptr, WUNTRACED);
}
