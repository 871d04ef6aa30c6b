/*
 * Registers the window with its frame, at construction and at each later change of frame.
 */
#include "Canvas/UI/SmoothAnimationWindow.h"

#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

SmoothAnimationWindow::SmoothAnimationWindow(Frame* windowFrame, Window* windowParent, String windowName)
    : OverlayWindow(windowFrame, windowParent, std::move(windowName)) {
    // Named with its class because overrides can't be reached from a constructor.
    SmoothAnimationWindow::OnFrameChanged();
}

void SmoothAnimationWindow::OnFrameChanged() {
    if (GetFrame())
        GetFrame()->RegisterSmoothAnimationWindow(this);
}

} // namespace UI
