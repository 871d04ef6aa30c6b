// The main window of a program of its own.
#pragma once

#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Window.h"

#include <vector>

namespace UI::Native {

class ApplicationMainWindow : public Window {
public:
    ApplicationMainWindow(HostWindow& host, String windowName)
        : Window(host.GetFrame(), nullptr, std::move(windowName)), hostWindow(&host) {}

    // Files that the user wants to open, chosen outside the program.
    Signal<const std::vector<String>&> FilesOpened;

    HostWindow* const hostWindow;
};

} // namespace UI::Native
