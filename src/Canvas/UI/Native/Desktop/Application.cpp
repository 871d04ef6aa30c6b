/*
 * Blocks one thread in Run until StopApplication sets a flag under the mutex and wakes it. The
 * stop comes from the main host window's Closed signal, or from a caller whose RequestQuit no slot
 * of QuitRequested cancelled.
 */
#include "Canvas/UI/Native/Desktop/Application.h"

namespace UI::Native {

namespace {

std::unique_ptr<Application>& GetSlot() {
    static std::unique_ptr<Application> slot;
    return slot;
}

} // namespace

Application* Application::Get() { return GetSlot().get(); }

void Application::Set(std::unique_ptr<Application> application) { GetSlot() = std::move(application); }

void Application::Run() {
    std::unique_lock lock(mutex);
    // Testing the flag rather than the wake-up lets a stop that came before the wait count too.
    changed.wait(lock, [this] { return stopped; });
    stopped = false;
}

void Application::SetMainHostWindow(HostWindow* window) {
    mainHostWindowClosed.Disconnect();
    mainHostWindow = window;
    if (window)
        mainHostWindowClosed = window->Closed.Connect(*this, [this](HostWindow*) { StopApplication(*this); });
}

bool Application::RequestQuit() {
    quitCancelled = false;
    QuitRequested();
    return !quitCancelled;
}

void StopApplication(Application& application) {
    application.quitCancelled = false;
    const std::lock_guard lock(application.mutex);
    application.stopped = true;
    application.changed.notify_all();
}

bool ApplicationShouldTerminate(const Application& application) {
    return application.description.value_or(Application::Description()).terminatesAtOnce;
}

} // namespace UI::Native
