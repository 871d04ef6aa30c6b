/*
 * Runs a reaction at once when no request is open, and otherwise queues it until the last open
 * request ends and runs the queue in order.
 */
#include "IPC/Reactions.h"

#include <cstdio>
#include <exception>
#include <utility>

namespace IPC {

void Reactions::Run(std::function<void()> reaction) {
    if (requestCount > 0)
        pending.push_back(std::move(reaction));
    else
        reaction();
}

Reactions::Request::~Request() {
    if (--reactions.requestCount > 0)
        return;
    // Each may make requests, which run the rest.
    while (!reactions.pending.empty()) {
        // Taken out of the queue before it runs, since a request inside it empties the same queue
        // when it ends.
        const auto next = std::move(reactions.pending.front());
        reactions.pending.pop_front();
        // An exception that left this destructor would end the program.
        Contain(next);
    }
}

void Contain(const std::function<void()>& function) {
    try {
        function();
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "Exception while handling another instance's message: %s\n", exception.what());
    } catch (...) {
        std::fprintf(stderr, "Unknown exception while handling another instance's message\n");
    }
}

} // namespace IPC
