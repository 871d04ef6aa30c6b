// What the system asks of a program of its own: open files, run a menu's command, end.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <vector>

namespace UI::Native {

class ApplicationMainWindow;

// Its user calls it for the command line and the signals of the system. [main thread]
class ApplicationDelegate : public Trackable, public noncopyable {
public:
    // Null while there is none. Set it to null before the window is destroyed.
    void SetMainWindow(ApplicationMainWindow* window) { mainWindow = window; }

    ApplicationMainWindow* GetMainWindow() const { return mainWindow; }

    // Before there is a main window the paths wait for it.
    void OpenFiles(const std::vector<String>& paths);
    // Happens by itself once; call it if the main window is made later than that.
    void DeliverPendingFiles();

    // Runs a command of the main window's menus.
    void InvokeMenuCommand(unsigned id);
    // False while a modal dialog is open.
    bool AreMenusEnabled() const;

    // The program's own command.
    void Quit();
    // The system's wish: whether it may end the program now.
    bool ShouldTerminate();
    void WillTerminate();

private:
    ApplicationMainWindow* mainWindow = nullptr;
    std::vector<String> pendingPaths;
};

} // namespace UI::Native
