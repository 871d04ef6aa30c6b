#include "Canvas/UI/CustomOpenGLWindowBase.h"

#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

CustomOpenGLWindowBase::CustomOpenGLWindowBase(Frame* windowFrame, Window* windowParent, String name)
    : Window(windowFrame, windowParent, std::move(name)), visibilityWatcher(this) {
    const auto registerWindow = [this] {
        if (GetFrame())
            GetFrame()->RegisterOpenGLWindow(this);
    };
    GetFrameChangedSignal().Connect(*this, registerWindow);
    registerWindow();
}

} // namespace UI
