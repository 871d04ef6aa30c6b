// An editor in a host's window for tests: without a screen, and on a clock that the test moves.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/MemoryView.h"

#include <memory>
#include <mutex>
#include <string>

namespace TestSupport {

// The canvas has a frame in a host window on the desktop in memory, which takes synthetic input and the
// answers to questions. Nothing moves unless the test moves it.
class Editor {
public:
    explicit Editor(UI::Size size = {400, 300}, float scale = 1);
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    UI::Canvas& GetCanvas() { return *canvas; }

    UI::Frame& GetFrame() { return *hostWindow->GetFrame(); }

    UI::Native::HostWindow& GetHostWindow() { return *hostWindow; }

    Platform::MemoryDesktop& GetDesktop() { return desktop; }

    // The user's side of the frame.
    Platform::MemoryView& GetView();

    // The canvas ticks and animations move every 33 ms.
    void Advance(std::int64_t milliseconds);

    // Runs what was posted to the run loop, and its timers.
    void RunEvents() { loop.Step(); }

    // What the user sees, 0xFFRRGGBB. It is also written beside the test program, as <name>.png, when the
    // environment variable WRITE_PICTURES is set.
    const Platform::MemoryView::Picture& GetPicture(const std::string& name = {});

    // Closes the host window.
    void Close() { hostWindow.reset(); }

private:
    const std::unique_lock<Platform::MainLock> main{Platform::MainLock::Get()};
    Platform::RunLoop::Manual loop;
    Platform::MemoryDesktop& desktop;
    Platform::Clock::Manual clock;
    std::shared_ptr<UI::Canvas> canvas;
    std::unique_ptr<UI::Native::HostWindow> hostWindow;
};

} // namespace TestSupport
