// A frame whose view only pretends to be on the screen, for tests of what happens inside of frames.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/MainLock.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace UI {

using Names = std::vector<std::string>;
using Windows = std::vector<Window*>;

// The order of the members is the set-up: the main lock, the window system, the canvas and then
// the frame. They go in reverse, so the frame ends while the lock is held and the window system is
// still installed.
class FrameFixture : public testing::Test {
protected:
    // Also runs while the members are being initialized, which is why the canvas is declared
    // before the frame. Further calls give separate frames on the same canvas.
    std::unique_ptr<Frame> MakeFrame() const {
        auto made = std::make_unique<Frame>(canvas.get(), Point(), Rect::At(0, 0, 200, 100));
        made->SetHostWindow(made.get(), nullptr); // any view will do
        return made;
    }

    const std::unique_lock<Platform::MainLock> mainThread{Platform::MainLock::Get()};
    FakeWindowSystem platform;
    std::shared_ptr<Canvas> canvas = std::make_shared<Canvas>(
        "Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{.enabled = false, .cacheFile{}});
    std::unique_ptr<Frame> frame = MakeFrame();
};

// Logs its events, and does what the test wants meanwhile.
class LoggingWindow : public Window {
public:
    LoggingWindow(Frame* windowFrame, Window* windowParent, const char* windowName,
                  std::vector<std::string>& log, const Rect& place = Rect::At(0, 0, 50, 50))
        : Window(windowFrame, windowParent, windowName), entries(log) {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }

    bool OnMouseDown(Point, unsigned) override { return Note("down"); }

    // A press that was taken away arrives here too, with the Cancelled flag, and is logged as
    // "lost" so that tests can tell it from a release.
    bool OnMouseUp(Point, unsigned flags) override {
        return Note(flags & InputFlag::Cancelled ? "lost" : "up");
    }

    bool OnMouseMove(Point, unsigned) override { return Note("move"); }

    void OnMouseEnter(Point, unsigned) override { Note("enter"); }

    void OnMouseLeave(Point, unsigned) override { Note("leave"); }

    bool OnScrollSteps(Point, int steps, unsigned) override {
        return Note("scroll " + std::to_string(steps));
    }

    bool OnKeyDown(unsigned keyCode, unsigned, bool) override {
        return Note("key " + std::to_string(keyCode));
    }

    void OnSetFocus() override { Note("focus"); }

    void OnKillFocus() override { Note("blur"); }

    void OnFocusRingChanged() override { Note(GetFrame()->IsFocusRingShown() ? "ring on" : "ring off"); }

    // The answer becomes a number here: 1 if handles is set, otherwise 0.
    unsigned OnDragEnter(Point, Native::DragInfo&) override { return Note("drag enter"); }

    unsigned OnDragOver(Point, Native::DragInfo&) override {
        Note("drag over");
        // Accepts the drag whatever handles says, so handles decides about the drop but not about
        // this.
        return DragOperation::Copy;
    }

    void OnDragLeave() override { Note("drag leave"); }

    bool OnDrop(Point, Native::DragInfo&) override { return Note("drop"); }

    bool handles = false;
    // Called with each event; may delete the window.
    std::function<void(const std::string& event)> react;

private:
    // The event is logged before the reaction, so whatever the reaction sets off comes later in
    // the log. Both handles and react are copied first, because the reaction may delete this
    // window; after it no member may be touched.
    bool Note(const std::string& event) {
        entries.push_back(GetName().GetBytes() + " " + event);
        const bool answer = handles;
        if (const auto reaction = react)
            reaction(event);
        return answer;
    }

    // Belongs to the test. Windows that share it log into one sequence, which shows the order of
    // events between them.
    std::vector<std::string>& entries;
};

} // namespace UI
