// One request to carry out a named command, with its arguments in derived classes.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

namespace UI {
class Window;
}

namespace Command {

// Handlers know the invocations meant for them by their type, not only by the name.
class CommandInvocation : noncopyable {
public:
    explicit CommandInvocation(String commandName, UI::Window* concerned = nullptr)
        : name(std::move(commandName)), window(concerned) {}

    virtual ~CommandInvocation() = default;

    const String name;
    UI::Window* const window; // the one it concerns; may be null
};

} // namespace Command
