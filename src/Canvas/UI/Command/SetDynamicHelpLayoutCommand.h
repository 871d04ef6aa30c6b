// Tells which help belongs to the window that the mouse has come to.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"

namespace Command {

class SetDynamicHelpLayoutCommand final : public CommandInvocation {
public:
    static constexpr const char* Name = "Set Dynamic Help Layout Key";

    SetDynamicHelpLayoutCommand(UI::Window* underMouse, String key)
        : CommandInvocation(Name, underMouse), helpLayoutKey(std::move(key)) {}

    const String helpLayoutKey;
};

} // namespace Command
