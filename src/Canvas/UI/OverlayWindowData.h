// What a frame keeps for each window that has layers of its own in the compositor.
#pragma once

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"

#include <memory>

namespace UI {

class CustomOpenGLWindowBase;
class SmoothAnimationWindow;

struct Frame::OverlayWindowData : noncopyable {
    explicit OverlayWindowData(OverlayWindow& overlayWindow);

    // The layers come and go with the engine.
    void AddLayers(Swirlent::SwirlentInterface& engine, float scale);
    void RemoveLayers();
    // Gives the pixels the window's size and the layers its place.
    void UpdateGeometry(float scale);
    // Showing the overlay layer waits for its next picture; all else is immediate.
    void ShowOverlayLayer(bool visible);
    void ShowAnimationLayer(bool visible);
    void SendValue(float value);

    OverlayWindow& window;
    OffscreenMemoryDrawContext overlayContext;
    OffscreenMemoryDrawContext animationContext; // only a smooth-animation window draws there
    std::unique_ptr<Swirlent::SwirlentInterface::OverlayInterface> overlayLayer;
    std::unique_ptr<Swirlent::SwirlentInterface::AnimationInterface> animationLayer;
    bool needsEmptyPicture = false; // before anything else the animation layer gets one of its size
    SmoothAnimationWindow* smoothAnimationWindow = nullptr;
    bool dirty = true;           // to be repainted by the next render pass
    bool due = false;            // to be repainted by the present one
    bool showPending = false;    // the overlay layer is to be shown
    bool fullUpdateSent = false; // the overlay layer has had a whole picture since its geometry changed
    Tracker tracker;
};

// A window that draws with OpenGL itself.
struct Frame::OpenGLWindowData : noncopyable {
    explicit OpenGLWindowData(CustomOpenGLWindowBase& openGLWindow) : window(openGLWindow) {}

    void AddLayer(Swirlent::SwirlentInterface& engine, float scale);
    void UpdateGeometry(float scale);
    void ShowLayer(bool visible);

    CustomOpenGLWindowBase& window;
    std::unique_ptr<Swirlent::SwirlentInterface::AnimationInterface> layer;
    bool setUp = true; // the layer's next frame is an empty one
    Tracker tracker;
};

} // namespace UI
