// A program of its own around classic windows. The plug-in has none.
#pragma once

#include "Canvas/UI/Native/HostWindow.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>

namespace UI::Native {

// The run loop has a thread of its own, under the main lock, so the program's first thread only waits.
class Application : public Trackable, public noncopyable {
public:
    struct Description {
        bool terminatesAtOnce = false; // when the system asks the program to end
    };

    // Null in a plug-in.
    static Application* Get();
    // Destroys the one before.
    static void Set(std::unique_ptr<Application> application);

    virtual ~Application() = default;

    // Returns after StopApplication. [the program's first thread, without the main lock]
    void Run();

    // The program stops when this window closes.
    void SetMainHostWindow(HostWindow* window);

    HostWindow* GetMainHostWindow() const { return mainHostWindow; }

    // For slots of QuitRequested: the program goes on.
    void CancelQuit() { quitCancelled = true; }

    bool IsQuitCancelled() const { return quitCancelled; }

    // Asks the slots; false when one objected.
    bool RequestQuit();

    Signal<> QuitRequested;
    std::optional<Description> description;

private:
    friend void StopApplication(Application& application);

    HostWindow* mainHostWindow = nullptr;
    Connection mainHostWindowClosed;
    bool quitCancelled = false;

    std::mutex mutex;
    std::condition_variable changed;
    bool stopped = false; // guarded by the mutex
};

// Ends Run, not the process.
void StopApplication(Application& application);

// Whether the program may end at once when the system asks for it; else it ends in its own time.
bool ApplicationShouldTerminate(const Application& application);

} // namespace UI::Native
