// A thread whose body is a function object.
#pragma once

#include "VyxBase/Util/Thread.h"

#include <functional>

namespace Util {

class FunctionThread final : public Thread {
public:
    FunctionThread(const String& threadName, std::function<void()> body,
                   Priority threadPriority = Priority::Normal)
        : Thread(threadName, threadPriority), function(std::move(body)) {}

    ~FunctionThread() override { Stop(); }

private:
    void Run() override { function(); }

    const std::function<void()> function;
};

} // namespace Util
