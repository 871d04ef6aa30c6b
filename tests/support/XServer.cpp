/*
 * Runs an X server and, on request, a window manager as child processes, and points DISPLAY at the
 * server for the life of the object. Start blocks until a program prints a line of one word: the
 * server's display number, or the window manager's "ready". DISPLAY is set between the two starts,
 * because the window manager inherits it.
 */
#include "XServer.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

namespace TestSupport {

XServer::XServer(bool withWindowManager, int bitsPerPixel) {
    // Each program prints a word when it is ready.
    const std::string number =
        Start({"Xvfb", "-displayfd", "1", "-screen", "0", "1600x1300x" + std::to_string(bitsPerPixel),
               "-nolisten", "tcp", "-noreset"});
    const char* const old = std::getenv("DISPLAY");
    // Copied before setenv, which may invalidate the pointer from getenv. Unset and empty both end
    // up as empty.
    oldDisplay = old ? old : "";
    setenv("DISPLAY", (":" + number).c_str(), 1);
    if (withWindowManager)
        Start({"openbox", "--sm-disable", "--startup", "echo ready"});
}

XServer::~XServer() {
    // Backwards, so that the window manager ends while its server still runs; waitpid leaves no
    // zombies.
    for (auto program = programs.rbegin(); program != programs.rend(); ++program) {
        kill(*program, SIGTERM);
        waitpid(*program, nullptr, 0);
    }
    for (const int output : outputs)
        close(output);
    if (oldDisplay.empty())
        unsetenv("DISPLAY"); // an empty one is a server that nobody reaches
    else
        setenv("DISPLAY", oldDisplay.c_str(), 1);
}

std::string XServer::Start(std::vector<std::string> command) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("No pipe for " + command.front());
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDOUT_FILENO);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t program = 0;
    const int error = posix_spawnp(&program, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    // While this process held a write end, the read below would never see the end of the output of
    // a program that died.
    close(ends[1]);
    if (error == 0)
        programs.push_back(program);
    outputs.push_back(ends[0]); // kept open, or the program's next message would kill it
    std::string word;
    // End of output, also after a failed spawn, leaves the loop and leads to the exception.
    for (char character = 0; read(ends[0], &character, 1) == 1;) {
        if (character != '\n')
            word += character;
        else if (word.find(' ') == std::string::npos)
            return word;
        else
            word.clear(); // a message
    }
    throw std::runtime_error(command.front() + " doesn't start");
}

std::string XServer::Do(const std::string& command) const {
    FILE* const output = popen(("timeout 20 xdotool " + command + " 2>/dev/null").c_str(), "re");
    std::string text;
    for (int character = 0; output && (character = std::fgetc(output)) != EOF;)
        text += static_cast<char>(character);
    if (output)
        pclose(output);
    while (text.ends_with('\n'))
        text.pop_back();
    return text;
}

// The server was started first, so it is in front.
void XServer::Pause() const { kill(programs.front(), SIGSTOP); }

void XServer::Resume() const { kill(programs.front(), SIGCONT); }

} // namespace TestSupport
