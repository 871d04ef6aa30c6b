// One HTTP request at a time, for callers that poll.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <chrono>
#include <map>
#include <memory>

namespace Network {

// Start a request, call WaitForCompletion until it returns true, then read the texts. Nothing here waits for
// the network, not even the destructor, which abandons the request. [one thread]
class Http : noncopyable {
public:
    using Headers = std::map<String, String>;

    Http();
    ~Http();

    // Both throw ConnectionError when a request is still running. A negative time-out stands for none.
    // The status of the answer doesn't matter. Throws for an invalid address too.
    void Get(const String& url, const Headers& headers = {}, int timeoutMilliseconds = -1);
    // Any status but 200 is an error.
    void Post(const String& url, const String& body, int timeoutMilliseconds = -1);

    // Whether the request has ended or timed out. A failed Get ends only with its time-out, if it has one.
    bool WaitForCompletion();
    String GetErrorString() const;    // empty after success
    String GetResponseString() const; // up to the first zero byte

private:
    struct Exchange;

    void Prepare(int timeoutMilliseconds);

    std::chrono::steady_clock::time_point startTime;
    std::chrono::milliseconds timeout{-1};
    std::unique_ptr<Exchange> exchange;
};

} // namespace Network
