// Announces a usage event, without saying which.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"

namespace Command {

class PostEventCommand final : public CommandInvocation {
public:
    static constexpr const char* Name = "Post Event";

    PostEventCommand() : CommandInvocation(Name) {}
};

} // namespace Command
