/*
 * Registers an OpenGL window with its frame, at construction and whenever the frame changes.
 */
#include "Canvas/UI/CustomOpenGLWindowBase.h"

#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

CustomOpenGLWindowBase::CustomOpenGLWindowBase(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName)), visibilityWatcher(this) {
    const auto registerWindow = [this] {
        if (GetFrame())
            GetFrame()->RegisterOpenGLWindow(this);
    };
    GetFrameChangedSignal().Connect(*this, registerWindow);
    // The base received its frame before the connection existed.
    registerWindow();
}

} // namespace UI
