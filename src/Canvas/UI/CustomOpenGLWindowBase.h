// Base of windows that draw themselves with OpenGL on a layer of the compositor.
#pragma once

#include "Canvas/UI/EffectiveVisibilityWatcher.h"
#include "Canvas/UI/Window.h"

#include <functional>

namespace UI {

// Seen only where OpenGL draws the editor.
class CustomOpenGLWindowBase : public Window {
public:
    CustomOpenGLWindowBase(Frame* windowFrame, Window* windowParent, String windowName);

    Connectable<bool>& GetEffectiveVisibilitySignal() { return visibilityWatcher.GetChangeSignal(); }

    // Gets the window's size in points and the device pixels per point, on the render thread, where the
    // window may be gone already: the function owns what it needs.
    using DrawFunction = std::function<void(Size size, float scale)>;
    virtual DrawFunction GetDrawFunction() = 0;

private:
    EffectiveVisibilityWatcher visibilityWatcher;
};

} // namespace UI
