// What a frame keeps for each window that has layers of its own in the compositor.
#pragma once

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"
#include "VyxBase/Util/Signal.h"

#include <memory>

namespace UI {

class SmoothAnimationWindow;

struct Frame::OverlayWindowData {
    explicit OverlayWindowData(const String& windowName)
        : overlayContext(windowName + " Overlay DrawContext"),
          animationContext(windowName + " Animation DrawContext") {
        overlayContext.SetPremultiplied(true);
        animationContext.SetPremultiplied(true);
    }

    OffscreenMemoryDrawContext overlayContext;
    OffscreenMemoryDrawContext animationContext; // only a smooth-animation window draws there
    std::unique_ptr<Swirlent::SwirlentInterface::OverlayInterface> overlayLayer{};
    std::unique_ptr<Swirlent::SwirlentInterface::AnimationInterface> animationLayer{};
    bool animationHidden = false; // since then the layer's next picture is an empty one
    SmoothAnimationWindow* smoothAnimationWindow = nullptr;
    bool dirty = true;           // to be repainted by the next render pass
    bool showPending = false;    // the layer appears with its next whole picture
    bool fullUpdateSent = false; // the layer has had a whole picture of its present size and place
    Tracker tracker{};
};

// A window that draws with OpenGL itself; it fills this in when it registers.
struct Frame::OpenGLWindowData {
    std::unique_ptr<Swirlent::SwirlentInterface::OverlayInterface> overlayLayer{};
    std::unique_ptr<Swirlent::SwirlentInterface::AnimationInterface> animationLayer{};
    bool setUp = false; // the layer's next frame is an empty one
};

} // namespace UI
