// The outline around the window that has the keyboard focus.
#pragma once

#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/OverlayWindow.h"

namespace UI {

// Drawn in its own "Color".
class FocusIndicator final : public Window, public FocusIndicatorBase {
public:
    FocusIndicator(Frame* windowFrame, Window* windowParent);

    Window& GetWindow() override { return *this; }

    // Enlarges the control's rectangle within the frame, to keep the outline off its texts.
    void AdjustFocusRect(Rect& focusRect) override;

    void Draw(DrawContext& context) override;
};

// The same for frames with layers, drawn above them all.
class FocusOverlay final : public OverlayWindow, public FocusIndicatorBase {
public:
    FocusOverlay(Frame* windowFrame, Window* windowParent);

    Window& GetWindow() override { return *this; }

    void AdjustFocusRect(Rect& focusRect) override;

    void DrawOverlay(DrawContext& context) override;
};

} // namespace UI
