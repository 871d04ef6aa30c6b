// What a frame tells assistive technology about its windows.
#pragma once

#include <memory>

namespace UI {

class Frame;
class Window;

namespace Native {

// Owned by its frame. [main thread]
class AccessibilityServerRoot {
public:
    virtual ~AccessibilityServerRoot() = default;

    // The window is new, or has come to another parent or frame; its constructor may still run.
    virtual void OnWindowCreated(Window* window) = 0;
    // It is being destroyed or leaves the frame.
    virtual void OnWindowRemoved(Window* window) = 0;
    virtual void OnFocusChanged(Window* window) = 0; // not called when the focus is lost
    virtual void OnTreeChanged() = 0;
    virtual void OnFrameDestroyed() = 0;
};

} // namespace Native

} // namespace UI
