#include "support/LoopbackServer.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>

namespace TestSupport {

namespace {

// Empty when the client closes first.
std::string ReadUntil(int socket, std::string& received, const std::string& end) {
    // What follows the end mark stays in received for the next call: from "GET / HTTP/1.1\r\nHost:
    // x\r\n\r\n" with "\r\n" it returns the request line and leaves "Host: x\r\n\r\n".
    for (;;) {
        if (const auto found = received.find(end); found != std::string::npos) {
            const std::string text = received.substr(0, found);
            received.erase(0, found + end.size());
            return text;
        }
        char buffer[4096];
        const auto count = recv(socket, buffer, sizeof buffer, 0);
        if (count <= 0)
            return {};
        received.append(buffer, static_cast<std::size_t>(count));
    }
}

std::size_t GetContentLength(const std::string& headers) {
    constexpr std::string_view name = "Content-Length:";
    const auto found = headers.find(name);
    // The conversion skips the space after the colon and stops at the line's end, so
    // "Content-Length: 12" gives 12. No such header means no body.
    return found == std::string::npos ? 0 : std::strtoul(headers.c_str() + found + name.size(), nullptr, 10);
}

} // namespace

bool LoopbackServer::Connection::Send(const std::string& text) const {
    // Without MSG_NOSIGNAL, a client that has gone would raise SIGPIPE and end the test program.
    return send(socket, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
}

void LoopbackServer::Connection::Answer(int status, const std::string& body,
                                        const std::string& headers) const {
    // Extra headers must each end with "\r\n", since the blank line before the body is added right
    // behind them.
    Send("HTTP/1.1 " + std::to_string(status) + " Status\r\nContent-Length: " + std::to_string(body.size()) +
         "\r\n" + headers + "\r\n" + body);
}

// Only shuts the connection down, which also ends the worker's next read. The destructor closes
// the descriptor.
void LoopbackServer::Connection::Close() const { shutdown(socket, SHUT_RDWR); }

void LoopbackServer::Connection::WaitUntilClosed() const {
    char buffer[64];
    while (recv(socket, buffer, sizeof buffer, 0) > 0) {
    }
}

LoopbackServer::LoopbackServer(Handler requestHandler)
    : handler(std::move(requestHandler)), listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    // The port stays 0, so the kernel picks a free one, which GetURL asks for.
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    if (bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
        listen(listener, 16) != 0)
        std::abort();
    thread = std::thread([this] { Listen(); });
}

LoopbackServer::~LoopbackServer() {
    {
        // Listen checks ended under the same lock. A new connection is either in the list already
        // and shut down here, or gets no worker.
        const std::lock_guard lock(mutex);
        ended = true;
        for (const int socket : sockets)
            shutdown(socket, SHUT_RDWR);
    }
    // Wakes accept4 with an error. Listen must be joined before the workers, because it adds to
    // their list.
    shutdown(listener, SHUT_RDWR);
    thread.join();
    for (auto& worker : workers)
        worker.join();
    for (const int socket : sockets)
        close(socket);
    close(listener);
}

std::string LoopbackServer::GetURL() const {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
}

bool LoopbackServer::WaitForRequests(std::size_t count, std::chrono::milliseconds timeout) const {
    std::unique_lock lock(mutex);
    return arrived.wait_for(lock, timeout, [&] { return requests.size() >= count; });
}

std::vector<LoopbackServer::Request> LoopbackServer::GetRequests() const {
    const std::lock_guard lock(mutex);
    return requests;
}

void LoopbackServer::Listen() {
    for (;;) {
        const int socket = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
        const std::lock_guard lock(mutex);
        // Stored even when the server has ended, so that the destructor closes it.
        if (socket >= 0)
            sockets.push_back(socket);
        if (socket < 0 || ended)
            return;
        workers.emplace_back([this, socket] { Serve(socket); });
    }
}

void LoopbackServer::Serve(int socket) {
    std::string received;
    for (;;) {
        Request request;
        request.line = ReadUntil(socket, received, "\r\n");
        if (request.line.empty())
            return;
        // Puts back the end of the last header line, so that each one ends with "\r\n".
        request.headers = ReadUntil(socket, received, "\r\n\r\n") + "\r\n";
        const auto length = GetContentLength(request.headers);
        // Part of the body, or all of it, may have come along with the headers.
        while (received.size() < length) {
            char buffer[4096];
            const auto count = recv(socket, buffer, sizeof buffer, 0);
            if (count <= 0)
                return;
            received.append(buffer, static_cast<std::size_t>(count));
        }
        request.body = received.substr(0, length);
        received.erase(0, length);
        {
            // Recorded before the handler answers, so a client that has its answer finds its
            // request in GetRequests. The handler runs without the lock.
            const std::lock_guard lock(mutex);
            requests.push_back(request);
        }
        arrived.notify_all();
        Connection connection(socket);
        handler(request, connection);
    }
}

} // namespace TestSupport
