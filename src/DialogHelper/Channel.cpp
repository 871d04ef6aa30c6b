/*
 * Exchanges lines of JSON over standard input, a socket that serves both directions.
 */
#include "DialogHelper/Channel.h"

#include <glib-unix.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>

namespace DialogHelper {

namespace {

constexpr int channel = STDIN_FILENO;

} // namespace

nlohmann::json Channel::ReadQuestion() {
    std::string line;
    char part[4096];
    // A question may arrive in several parts, so reading goes on until one ends with a newline.
    while (!line.ends_with('\n')) {
        const ssize_t count = read(channel, part, sizeof part);
        if (count <= 0)
            return nullptr;
        line.append(part, static_cast<std::size_t>(count));
    }
    // Malformed text gives a discarded value, not an exception.
    return nlohmann::json::parse(line, nullptr, false);
}

void Channel::Write(const char* kind, nlohmann::json value) {
    const std::string line = nlohmann::json{{kind, std::move(value)}}.dump() + '\n';
    for (std::size_t sent = 0; sent < line.size();) {
        // The flag turns a closed socket into an error instead of a fatal signal; a partial send
        // is continued.
        const ssize_t count = send(channel, line.data() + sent, line.size() - sent, MSG_NOSIGNAL);
        if (count <= 0)
            std::exit(EXIT_FAILURE);
        sent += static_cast<std::size_t>(count);
    }
}

void Channel::QuitWithPlugin() {
    const auto quit = [](int, GIOCondition, void*) -> gboolean { std::exit(EXIT_SUCCESS); };
    // Call it after ReadQuestion, since further input ends the program too.
    g_unix_fd_add(channel, static_cast<GIOCondition>(G_IO_IN | G_IO_HUP | G_IO_ERR), quit, nullptr);
}

} // namespace DialogHelper
