// A web server on the loopback interface that answers what the test says.
#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace TestSupport {

class LoopbackServer {
public:
    struct Request {
        std::string line; // "GET /path?query HTTP/1.1"
        std::string headers;
        std::string body;
    };

    // The connection of one request.
    class Connection {
    public:
        explicit Connection(int connectedSocket) : socket(connectedSocket) {}

        bool Send(const std::string& text) const; // false when the client has gone
        void Answer(int status, const std::string& body, const std::string& headers = {}) const;
        void Close() const;
        void WaitUntilClosed() const; // by the client or at the end of the server

    private:
        const int socket;
    };

    // Runs on a thread of its own for each connection, one request after the other.
    using Handler = std::function<void(const Request&, Connection&)>;

    explicit LoopbackServer(Handler requestHandler);
    ~LoopbackServer();
    LoopbackServer(const LoopbackServer&) = delete;
    LoopbackServer& operator=(const LoopbackServer&) = delete;

    std::string GetURL() const; // without a '/' at its end

    // False when there are fewer after that time.
    bool WaitForRequests(std::size_t count,
                         std::chrono::milliseconds timeout = std::chrono::seconds(10)) const;
    std::vector<Request> GetRequests() const;

private:
    void Listen();
    void Serve(int socket);

    const Handler handler;
    int listener;
    mutable std::mutex mutex;
    mutable std::condition_variable arrived;
    std::vector<Request> requests;
    std::vector<int> sockets;
    bool ended = false;
    std::list<std::thread> workers;
    std::thread thread;
};

} // namespace TestSupport
