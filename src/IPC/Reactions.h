// Postpones reactions to other instances during requests.
#pragma once

#include <deque>
#include <functional>

namespace IPC {

// Reactions may make requests, and a request inside another of its kind gets no answer. So while a request is
// under way, they wait for its end. [main thread]
class Reactions {
public:
    void Run(std::function<void()> reaction);

    // Stands for a request, and outlives the handler of its answers.
    class Request {
    public:
        explicit Request(Reactions& waiting) : reactions(waiting) { ++reactions.requestCount; }

        ~Request();
        Request(const Request&) = delete;
        Request& operator=(const Request&) = delete;

    private:
        Reactions& reactions;
    };

private:
    std::deque<std::function<void()>> pending;
    unsigned requestCount = 0;
};

// Runs the function and logs what it throws, which doesn't concern the callers.
void Contain(const std::function<void()>& function);

} // namespace IPC
