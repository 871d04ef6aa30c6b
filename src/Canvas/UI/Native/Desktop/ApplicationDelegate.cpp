/*
 * Passes the system's requests on to the main window, its host window's menu or the Application.
 * Files that come before there is a main window collect in a queue, which a posted task or a later
 * DeliverPendingFiles empties. Both Quit and ShouldTerminate go through RequestQuit, so one
 * objecting slot keeps the program running.
 */
#include "Canvas/UI/Native/Desktop/ApplicationDelegate.h"

#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/Application.h"
#include "Canvas/UI/Native/Desktop/ApplicationMainWindow.h"
#include "Canvas/UI/Native/Menu.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"

namespace UI::Native {

void ApplicationDelegate::OpenFiles(const std::vector<String>& paths) {
    if (mainWindow) {
        mainWindow->FilesOpened(paths);
        return;
    }
    // Only the call that finds the queue empty posts a task; paths of later calls join it and
    // arrive in one signal.
    if (pendingPaths.empty())
        Platform::RunLoop::Get().Post([this] { DeliverPendingFiles(); }, {}, GetToken());
    pendingPaths.insert(pendingPaths.end(), paths.begin(), paths.end());
}

void ApplicationDelegate::DeliverPendingFiles() {
    if (mainWindow && !pendingPaths.empty())
        mainWindow->FilesOpened(std::exchange(pendingPaths, {}));
}

void ApplicationDelegate::InvokeMenuCommand(unsigned id) {
    if (!mainWindow) {
        if (auto* desktop = Platform::Desktop::Get())
            desktop->Beep();
        return;
    }
    HostWindow& host = *mainWindow->hostWindow;
    if (!host.GetMenu())
        host.SetMenu(std::make_unique<Menu>());
    host.GetMenu()->HandleCommand(id);
}

bool ApplicationDelegate::AreMenusEnabled() const {
    const Frame* frame = mainWindow ? mainWindow->GetFrame() : nullptr;
    const ActiveDialog* dialog = frame ? frame->GetActiveDialog() : nullptr;
    return !dialog || !dialog->IsModal();
}

void ApplicationDelegate::Quit() {
    Application* application = Application::Get();
    if (application && application->RequestQuit())
        StopApplication(*application);
}

bool ApplicationDelegate::ShouldTerminate() {
    Application* application = Application::Get();
    if (!application)
        return true;
    if (!application->RequestQuit())
        return false;
    // Run is released in either case; the result only tells the system whether it may end the
    // process at once, which is false without a description.
    StopApplication(*application);
    return ApplicationShouldTerminate(*application);
}

void ApplicationDelegate::WillTerminate() { Application::Set(nullptr); }

} // namespace UI::Native
