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

XServer::XServer(bool withWindowManager) {
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        throw std::runtime_error("No pipe for the X server");
    constexpr int inherited = 9;
    programs.push_back(Start({"Xvfb", "-displayfd", std::to_string(inherited), "-screen", "0", "1280x800x24",
                              "-nolisten", "tcp", "-noreset"},
                             ends[1]));
    close(ends[1]);
    std::string number;
    for (char digit = 0; read(ends[0], &digit, 1) == 1 && digit != '\n';)
        number += digit;
    close(ends[0]);
    if (number.empty())
        throw std::runtime_error("Xvfb doesn't start");
    const char* const old = std::getenv("DISPLAY");
    oldDisplay = old ? old : "";
    setenv("DISPLAY", (":" + number).c_str(), 1);
    if (!withWindowManager)
        return;
    programs.push_back(Start({"openbox", "--sm-disable"}));
    while (Do("get_num_desktops").empty()) // which only a window manager knows
        usleep(10000);
}

XServer::~XServer() {
    for (auto program = programs.rbegin(); program != programs.rend(); ++program) {
        kill(*program, SIGTERM);
        waitpid(*program, nullptr, 0);
    }
    setenv("DISPLAY", oldDisplay.c_str(), 1);
}

pid_t XServer::Start(std::vector<std::string> command, int inherited) const {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    if (inherited >= 0)
        posix_spawn_file_actions_adddup2(&actions, inherited, 9);
    std::vector<char*> arguments;
    for (std::string& argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);
    pid_t program = 0;
    const int error = posix_spawnp(&program, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0)
        throw std::runtime_error(command.front() + " doesn't start");
    return program;
}

std::string XServer::Do(const std::string& command) const {
    FILE* const output = popen(("xdotool " + command + " 2>/dev/null").c_str(), "re");
    std::string text;
    for (int character = 0; output && (character = std::fgetc(output)) != EOF;)
        text += static_cast<char>(character);
    if (output)
        pclose(output);
    while (text.ends_with('\n'))
        text.pop_back();
    return text;
}

} // namespace TestSupport
