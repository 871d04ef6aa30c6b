#include "Canvas/UI/SmoothAnimationWindow.h"

#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

SmoothAnimationWindow::SmoothAnimationWindow(Frame* frame, Window* parent, String name)
    : OverlayWindow(frame, parent, std::move(name)) {
    SmoothAnimationWindow::OnFrameChanged();
}

void SmoothAnimationWindow::OnFrameChanged() {
    if (GetFrame())
        GetFrame()->RegisterSmoothAnimationWindow(this);
}

} // namespace UI
