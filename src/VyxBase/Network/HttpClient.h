// Sends HTTP requests without ever waiting for the network.
#pragma once

#include "VyxBase/Util/Types.h"

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

namespace Network {

struct HttpRequest {
    std::string method = "GET";
    std::string resource; // path and query, sent as they are
    std::map<std::string, std::string> headers;
    std::string body;
};

struct HttpResult {
    int status = 0; // 0: no complete answer, for the reason given in the error
    std::string body;
    std::string errorDomain;
    int errorCode = 0;
    std::string error;
};

// Speaks to one server, whose certificate it checks. Follows redirects; keeps neither cookies nor answers.
// [any thread]
class HttpClient : noncopyable {
public:
    using Completion = std::function<void(const HttpResult&)>;

    // Throws std::invalid_argument unless it is the address of a web server; its path is left out. The
    // time-out holds for each request as a whole.
    HttpClient(const std::string& address, std::chrono::milliseconds timeout);
    ~HttpClient(); // cancels without waiting

    // The completion runs once, on a thread of the library and perhaps after this client has gone: let it
    // hold what it needs. False, and no completion, for a resource that can't be part of an address.
    [[nodiscard]] bool Send(const HttpRequest& request, Completion completion);

    // Ends what is on its way; the completions follow as soon as the system lets go of it.
    void CancelAll();

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace Network
