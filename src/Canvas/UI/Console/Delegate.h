// What the console needs of the window that it belongs to.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <map>

namespace DSP {
class DSPSetBase;
}

namespace UI {
class Frame;
}

namespace ConsoleCommand {

enum class PresetMessage : std::uint32_t { Status, SaveAll, Verbose };

// [main thread]
class Delegate {
public:
    // Both must outlive the console.
    virtual UI::Frame& GetConsoleFrame() const = 0;
    virtual DSP::DSPSetBase& GetConsoleElements() const = 0;

    // Plug-in, host and system with their versions, one per line.
    virtual String GetVersionText() const = 0;
    // By name: "build", "format", "host", "refcon" and "version".
    virtual std::map<String, String> GetBugReportFields() const = 0;

    // Takes a line that is neither a command nor an action.
    virtual void HandleUnknownCommand(const String& /*line*/) {}

    // Called after "scramble" or "default" has written parameters.
    virtual void ParametersChanged() {}

    virtual void SendPresetMessage(PresetMessage /*message*/, bool /*enabled*/) {}

    // In plug-ins with a scripting engine.
    virtual void ShowScriptConsole() {}

protected:
    ~Delegate() = default;
};

} // namespace ConsoleCommand
