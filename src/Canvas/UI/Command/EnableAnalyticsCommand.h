// Asks to turn usage reports on or off.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"

namespace Command {

class EnableAnalyticsCommand final : public CommandInvocation {
public:
    static constexpr const char* Name = "Enable Analytics";

    explicit EnableAnalyticsCommand(bool enabled) : CommandInvocation(Name), enable(enabled) {}

    const bool enable;
};

} // namespace Command
