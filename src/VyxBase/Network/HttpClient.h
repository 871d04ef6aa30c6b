// Asynchronous HTTP requests to one server, in terms that need no network library.
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <utility>
#include <vector>

namespace Network {

// The destructor cancels the requests and waits for their receivers, but never for the network. [one thread
// at a time]
class HttpClient {
public:
    struct Request {
        std::string resource{}; // follows the client's address
        std::vector<std::pair<std::string, std::string>> headers{};
        std::optional<std::string> form{}; // is posted
    };

    struct Failure {
        std::string text;
        std::error_code code;
    };

    struct Answer {
        int status = 0;
        std::string body{};
        std::optional<Failure> failure{}; // in place of the others
    };

    using Receiver = std::function<void(Answer)>;

    // The time-out limits each whole exchange, unless a name server is silent; 0 sets none. The plug-in's
    // first call loads the network libraries. Throws if that fails, and for an address without a server.
    static std::unique_ptr<HttpClient> Open(const std::string& address, std::chrono::seconds timeout);

    virtual ~HttpClient() = default;

    // The receiver is called once, on a thread of the library. False, and no call, if the resource isn't a
    // valid URI.
    virtual bool Send(const Request& request, Receiver receiver) = 0;
};

} // namespace Network
