/*
 * Registers the window with each frame it enters, moves its ordinary painting from Draw to
 * DrawOverlay, and passes its layer value on to the frame's record of it.
 */
#include "Canvas/UI/OverlayWindow.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/OverlayWindowData.h"

#include <utility>

namespace UI {

OverlayWindow::OverlayWindow(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName)), visibilityWatcher(this) {
    visibilityWatcher.GetChangeSignal().Connect(effectiveVisibilitySignal);
    if (GetFrame())
        GetFrame()->RegisterOverlayWindow(this);
    GetFrameChangedSignal().Connect(*this, [this] { EnterFrame(); });
}

OverlayWindow::~OverlayWindow() = default;

// Also runs when a frame is left, then without registering. OnFrameChanged comes last, so it finds
// the window registered.
void OverlayWindow::EnterFrame() {
    if (GetFrame())
        GetFrame()->RegisterOverlayWindow(this);
    OnFrameChanged();
}

void OverlayWindow::Draw(DrawContext&) {}

void OverlayWindow::DrawOverlay(DrawContext& context) { Window::Draw(context); }

void OverlayWindow::SetLayerValue(float value) {
    // Kept even without a frame, since AddLayers reads it for new layers.
    layerValue = value;
    if (auto* data = GetFrame() ? GetFrame()->FindOverlayRegistration(this) : nullptr)
        data->SendValue(value);
}

} // namespace UI
