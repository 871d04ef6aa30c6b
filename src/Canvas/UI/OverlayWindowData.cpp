/*
 * Creates, places, shows and hides the compositor layers of a window. AddLayers may be called
 * again and makes only what is missing, for instance the animation layer once
 * smoothAnimationWindow is set. The flags note what later rendering has to send first.
 */
#include "Canvas/UI/OverlayWindowData.h"

#include "Canvas/UI/CustomOpenGLWindowBase.h"
#include "Canvas/UI/OverlayWindow.h"

namespace UI {

namespace {

// Layers are placed in scaled pixels: (10, 20) at scale 2 goes to (20, 40).
Swirlent::LayerUpdate PlaceAt(const Window& window, float scale) {
    const Point position = window.GetPosition().Scaled(scale);
    return {.position = {{static_cast<float>(position.m_x), static_cast<float>(position.m_y)}}};
}

} // namespace

Frame::OverlayWindowData::OverlayWindowData(OverlayWindow& overlayWindow)
    : window(overlayWindow),
      overlayContext(overlayWindow.GetName() + " Overlay DrawContext"),
      animationContext(overlayWindow.GetName() + " Animation DrawContext") {
    overlayContext.SetPremultiplied(true);
    animationContext.SetPremultiplied(true);
}

void Frame::OverlayWindowData::AddLayers(Swirlent::SwirlentInterface& engine, float scale) {
    const bool visible = window.IsEffectivelyVisible();
    if (!overlayLayer) {
        overlayLayer = engine.CreateOverlay();
        UpdateGeometry(scale);
        ShowOverlayLayer(visible);
    }
    if (smoothAnimationWindow && !animationLayer) {
        animationLayer = engine.CreateAnimation();
        needsEmptyPicture = true; // a layer takes parts of a picture only when it has a whole one
        UpdateGeometry(scale);
        ShowAnimationLayer(visible);
    }
    // Layers just made don't know the value yet.
    if (const auto value = window.GetLayerValue())
        SendValue(*value);
}

void Frame::OverlayWindowData::RemoveLayers() {
    animationLayer = nullptr;
    overlayLayer = nullptr;
    showPending = false;
}

void Frame::OverlayWindowData::UpdateGeometry(float scale) {
    const Size size = window.GetRect().GetSize();
    overlayContext.SetSize(size, scale);
    fullUpdateSent = false;
    if (smoothAnimationWindow) {
        const auto oldPixels = animationContext.GetPixelBuffer();
        animationContext.SetSize(size, scale);
        // If the context kept its pixels, the picture in them stays. New ones are cleared, and the
        // layer has to start again from an empty picture.
        if (animationContext.GetPixelBuffer() != oldPixels) {
            animationContext.Clear();
            needsEmptyPicture = true;
        }
    }
    if (overlayLayer)
        overlayLayer->Update(PlaceAt(window, scale));
    if (animationLayer)
        animationLayer->Update(PlaceAt(window, scale));
}

void Frame::OverlayWindowData::ShowOverlayLayer(bool visible) {
    if (!overlayLayer)
        return;
    // Hiding also cancels a show that still waits. Showing only asks for a repaint and leaves the
    // layer as it is, so that no old picture appears before the new one.
    showPending = visible;
    if (visible)
        window.Invalidate();
    else
        overlayLayer->Update({.visible = false});
}

void Frame::OverlayWindowData::ShowAnimationLayer(bool visible) {
    if (!animationLayer)
        return;
    animationLayer->Update({.visible = visible});
    if (!visible)
        needsEmptyPicture = true;
}

void Frame::OverlayWindowData::SendValue(float value) {
    if (overlayLayer)
        overlayLayer->Update({.zOrder = value});
    if (animationLayer)
        animationLayer->Update({.zOrder = value});
}

// The new layer is given its place before its visibility, so it isn't shown elsewhere first.
void Frame::OpenGLWindowData::AddLayer(Swirlent::SwirlentInterface& engine, float scale) {
    layer = engine.CreateAnimation();
    setUp = true;
    UpdateGeometry(scale);
    ShowLayer(window.IsEffectivelyVisible());
}

// Without a layer this does nothing; AddLayer sends the place once there is one.
void Frame::OpenGLWindowData::UpdateGeometry(float scale) {
    if (layer)
        layer->Update(PlaceAt(window, scale));
}

void Frame::OpenGLWindowData::ShowLayer(bool visible) {
    if (layer)
        layer->Update({.visible = visible});
}

} // namespace UI
