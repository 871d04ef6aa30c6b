/*
 * Runs a typed line as a command, as a published action or through the delegate, in that order.
 * ExecuteCommandLine looks up the first word among the commands, and RunAction then uses it as a
 * key path. Commands get the manager itself and can leave a message, which a timer shows after
 * they have returned.
 */
#include "Canvas/UI/Console/Manager.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Delegate.h"
#include "Canvas/UI/Console/Tokenize.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/SimpleTimer.h"

#include <functional>
#include <span>

namespace ConsoleCommand {

namespace {

// Returns a copy, since the action may withdraw itself; empty if the value isn't an action of this signature.
template <typename Signature>
std::function<Signature> GetAction(const Controller::KVCAny& value) {
    // The value holds a pointer to the function, and any_cast matches only the exact type, so the
    // const and the plain pointer are both tried. A null pointer counts as no action.
    if (auto* const* action = std::any_cast<std::function<Signature>*>(&value); action && *action)
        return **action;
    if (auto* const* action = std::any_cast<const std::function<Signature>*>(&value); action && *action)
        return **action;
    return {};
}

} // namespace

Manager::Manager(Delegate& consoleDelegate) : delegate(consoleDelegate) {}

Manager::~Manager() = default;

UI::Canvas& Manager::GetCanvas() const { return *delegate.GetConsoleFrame().GetCanvas(); }

void Manager::ExecuteCommandLine(String line) {
    const std::string_view text = line.GetView();
    const auto& commands = GetCommands();
    // Without a space, find returns npos and substr takes the whole line.
    if (const auto found = commands.find(text.substr(0, text.find(' '))); found != commands.end())
        return found->second.run(*this, line);
    if (const auto arguments = Tokenize(text); !arguments || arguments->empty() || !RunAction(*arguments))
        delegate.HandleUnknownCommand(line);
}

bool Manager::RunAction(const std::vector<std::string>& arguments) const {
    const auto found = GetCanvas().ValueForKeyPath(arguments.front());
    // With further words after its path, such an action doesn't run and the line ends up at the
    // delegate.
    if (const auto action = GetAction<void()>(found); action && arguments.size() == 1) {
        action();
        return true;
    }
    if (const auto action = GetAction<void(std::span<const std::string>)>(found)) {
        // Leaves out the path: `a.b 1 2` passes 1 and 2.
        action(std::span(arguments).subspan(1));
        return true;
    }
    return false;
}

void Manager::ShowMessageLater(const String& text) {
    if (pendingMessage)
        return;
    pendingMessage = std::make_shared<String>(text);
    messageTimer = std::make_unique<UI::SimpleTimer>([this] { ShowPendingMessage(); }, 0, false,
                                                     GetCanvas().GetCodeToken());
}

void Manager::ShowPendingMessage() {
    // The manager may be destroyed while the box is open, and its member with it. The local weak
    // pointer can still tell, and the box gets its own copy of the text.
    const std::weak_ptr<String> alive = pendingMessage;
    UI::Native::ShowMessageBox(String(*pendingMessage), UI::Native::MessageStyle::Plain);
    if (!alive.expired()) // the editor may have been closed meanwhile
        pendingMessage.reset();
}

} // namespace ConsoleCommand
