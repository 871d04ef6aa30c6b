// The outline around the window that has the keyboard focus.
#pragma once

#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/OverlayWindow.h"

namespace UI {

// In its "Color".
class FocusIndicator final : public Window, public FocusIndicatorBase {
public:
    FocusIndicator(Frame* windowFrame, Window* windowParent);

    Window& GetWindow() override { return *this; }

    // To a place around the control, beside its texts.
    void AdjustFocusRect(Rect& focusRect) override;

    void Draw(DrawContext& context) override;
};

// The same for frames with layers, above them all.
class FocusOverlay final : public OverlayWindow, public FocusIndicatorBase {
public:
    FocusOverlay(Frame* windowFrame, Window* windowParent);

    Window& GetWindow() override { return *this; }

    void AdjustFocusRect(Rect& focusRect) override;

    void DrawOverlay(DrawContext& context) override;
};

} // namespace UI
