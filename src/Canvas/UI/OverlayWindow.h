// A window painted into a layer of its own, which the animation engine lays over the frame.
#pragma once

#include "Canvas/UI/EffectiveVisibilityWatcher.h"
#include "Canvas/UI/Window.h"

#include <optional>

namespace UI {

class OverlayWindow : public Window {
public:
    OverlayWindow(Frame* windowFrame, Window* windowParent, String windowName);
    ~OverlayWindow() override;

    // Draws nothing: the frame draws the layer instead.
    void Draw(DrawContext& context) override;

    Window* GetOverlayWindow() override { return this; }

    virtual void DrawOverlay(DrawContext& context);

    // The overlay has entered or left a frame.
    virtual void OnFrameChanged() {}

    Signal<bool>& GetEffectiveVisibilitySignal() { return effectiveVisibilitySignal; }

    // Where the overlay's layers lie among the others, the higher ones on top; kept when the window moves to
    // another frame.
    void SetLayerValue(float value);

    std::optional<float> GetLayerValue() const { return layerValue; }

private:
    void EnterFrame();

    Signal<bool> effectiveVisibilitySignal;
    EffectiveVisibilityWatcher visibilityWatcher;
    std::optional<float> layerValue;
};

} // namespace UI
