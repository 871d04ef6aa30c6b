// The commands of an editor by name: whoever wants one done needn't know who does it.
#pragma once

#include "Canvas/UI/Command/CommandInvocation.h"
#include "Controller/BoolParamMemory.h"
#include "VyxBase/Util/Signal.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string_view>

namespace Command {

// Names count exactly, letter case and blanks included. Handlers may register, connect, invoke and
// unregister. [main thread]
class CommandManager : noncopyable {
public:
    // The invocation as a pointer, since a signal may copy its arguments; the flag tells whether it was
    // taken.
    using InvocationSignal = Signal<const CommandInvocation*, bool*>;
    using Handler = std::function<bool(const CommandInvocation&)>;

    // The signal of the command, which is made if there is none of this name yet.
    InvocationSignal& RegisterCommand(const String& name, const std::optional<String>& text = {});
    // The handler answers whether it takes the invocation; of several the last one decides. It ends with its
    // owner.
    static void ConnectCommand(InvocationSignal& signal, const Trackable& owner, Handler handler);

    // Whether a handler took it. A command that is invoked from its own handler is dropped.
    bool Invoke(const CommandInvocation& invocation);

    bool IsCommandRegistered(std::string_view name) const;
    void UnregisterCommand(std::string_view name);

private:
    struct Entry {
        Entry(String commandName, std::optional<String> commandText)
            : name(std::move(commandName)), text(std::move(commandText)) {}

        const String name;
        Controller::BoolParamMemory enabled{true};
        const std::optional<String> text;
        InvocationSignal invoked;
    };

    std::map<String, std::shared_ptr<Entry>, std::less<>> commands;
    Signal<const bool&> changed;
};

} // namespace Command
