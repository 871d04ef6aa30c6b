/*
 * Maps command names to shared signals, through which Invoke reaches the handlers. Each handler
 * writes its answer through a pointer to a flag that lives in Invoke, so the answer has to be
 * there before Invoke returns.
 */
#include "Canvas/UI/Command/CommandManager.h"

namespace Command {

// The reference survives the adding of other commands, but not the unregistering of this one.
CommandManager::InvocationSignal& CommandManager::RegisterCommand(const String& name) {
    auto& signal = commands[name];
    if (!signal)
        signal = std::make_shared<InvocationSignal>();
    return *signal;
}

void CommandManager::ConnectCommand(InvocationSignal& signal, const Trackable& owner, Handler handler) {
    signal.Connect(owner, [handler = std::move(handler)](const CommandInvocation* invocation, bool* taken) {
        *taken = handler(*invocation);
    });
}

bool CommandManager::Invoke(const CommandInvocation& invocation) {
    const auto found = commands.find(invocation.name);
    if (found == commands.end())
        return false;
    const auto signal = found->second; // a handler may unregister it
    // The signal would deliver this one only after we return, when the flag is gone.
    if (signal->IsDelivering())
        return false;
    // Stays false when no handler is connected, so a registered command without handlers counts as
    // not taken.
    bool taken = false;
    signal->Emit(&invocation, &taken);
    return taken;
}

bool CommandManager::IsCommandRegistered(std::string_view name) const { return commands.contains(name); }

void CommandManager::UnregisterCommand(std::string_view name) {
    if (const auto found = commands.find(name); found != commands.end())
        commands.erase(found);
}

} // namespace Command
