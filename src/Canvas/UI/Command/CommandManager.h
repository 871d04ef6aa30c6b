// The commands of an editor by name: whoever wants one done needn't know who does it.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"
#include "VyxBase/Util/Signal.h"

#include <functional>
#include <map>
#include <memory>
#include <string_view>

namespace Command {

// Names match exactly, including case and spaces. Handlers may register, connect, invoke and unregister.
// [main thread]
class CommandManager : noncopyable {
public:
    // The invocation as a pointer, since a signal may copy its arguments; the flag says whether it was taken.
    using InvocationSignal = Signal<const CommandInvocation*, bool*>;
    using Handler = std::function<bool(const CommandInvocation&)>;

    // Returns the command's signal, and creates it if there is none of this name yet.
    InvocationSignal& RegisterCommand(const String& name);
    // The handler returns whether it takes the invocation; of several the last one decides. It is
    // disconnected when its owner is destroyed.
    static void ConnectCommand(InvocationSignal& signal, const Trackable& owner, Handler handler);

    // Whether a handler took it. A command that is invoked from its own handler is dropped.
    bool Invoke(const CommandInvocation& invocation);

    bool IsCommandRegistered(std::string_view name) const;
    void UnregisterCommand(std::string_view name);

private:
    std::map<String, std::shared_ptr<InvocationSignal>, std::less<>> commands;
};

} // namespace Command
