// Announces an event on usage to whoever reports them.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"

namespace Command {

class PostEventCommand final : public CommandInvocation {
public:
    static constexpr const char* Name = "Post Event";

    PostEventCommand() : CommandInvocation(Name) {}
};

} // namespace Command
