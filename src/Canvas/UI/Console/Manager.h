// The developers' console: runs typed lines such as "help" or "set dsp.Reverb.PreDelay 30".
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <memory>
#include <string>
#include <vector>

namespace UI {
class Canvas;
class SimpleTimer;
} // namespace UI

namespace ConsoleCommand {

class Delegate;

// Lines may also arrive in a call from the host: then messages are shown later, by the run loop, and
// questions count as dismissed. [main thread]
class Manager : noncopyable {
public:
    explicit Manager(Delegate& consoleDelegate);
    ~Manager();

    // The first word names a command or else, as a key path of the canvas, an action that the editor has
    // published. Any other line goes to the delegate.
    void ExecuteCommandLine(String line);

    // For the commands.
    Delegate& GetDelegate() const { return delegate; }

    UI::Canvas& GetCanvas() const;
    // On the next pass of the run loop; dropped while another one is waiting or shown.
    void ShowMessageLater(const String& text);

private:
    bool RunAction(const std::vector<std::string>& arguments) const;
    void ShowPendingMessage();

    Delegate& delegate;
    std::shared_ptr<String> pendingMessage; // null when there is none
    std::unique_ptr<UI::SimpleTimer> messageTimer;
};

} // namespace ConsoleCommand
