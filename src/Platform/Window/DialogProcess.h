// An alert or file panel, shown by a program of its own: no toolkit may enter the host's process.
#pragma once

#include "Platform/Base/ChildProcess.h"
#include "Platform/Base/Watch.h"
#include "Platform/Window/Dialogs.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

// Done at once when the program can't start. The user's answers arrive on the run loop. [main thread]
class DialogProcess {
public:
    // The owner is a window of the X server, or 0.
    DialogProcess(const AlertSpec& alert, std::uint32_t owner);
    DialogProcess(const FilePanelSpec& itsPanel, std::uint32_t owner);

    // For tests: uses this program in place of the one beside the library.
    static void SetProgram(std::string path);

    bool IsDone() const { return isDone; }

    // Why nobody was asked; empty once the user has answered or cancelled.
    const std::string& GetFailure() const { return failure; }

    std::optional<unsigned> GetButton() const { return button; }

    const std::vector<std::string>& GetPaths() const { return paths; }

private:
    void Start(std::string question);
    void Read();
    void OnMessage(const std::string& line);

    const FilePanelSpec panel;
    std::unique_ptr<ChildProcess> process;
    std::unique_ptr<Watch> watch;
    std::string received;
    bool isDone = false;
    std::string failure;
    std::optional<unsigned> button;
    std::vector<std::string> paths;
};

} // namespace Platform
