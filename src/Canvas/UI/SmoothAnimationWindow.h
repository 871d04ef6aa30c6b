// Base of windows that draw a new picture for every frame of the compositor, on a layer of their own.
#pragma once

#include "Canvas/UI/OverlayWindow.h"

#include <boost/container/small_vector.hpp>

#include <cstdint>
#include <optional>

namespace UI {

class OffscreenMemoryDrawContext;

class SmoothAnimationWindow : public OverlayWindow {
public:
    // Whether the pacing wants something new from this frame. In between a window may leave out costly work.
    enum class SkipFrameHint : std::uint8_t { Between = 0, Draw = 1 };

    // What a frame changed, in device pixels.
    struct FrameUpdate {
        struct Region {
            Point source{}; // in the draw context
            Size size{};
            Point destination{}; // in the layer
        };

        boost::container::small_vector<Region, 2> regions{};
        std::optional<Point> origin{}; // where the layer's content begins, for displays that scroll
    };

    SmoothAnimationWindow(Frame* windowFrame, Window* windowParent, String windowName);

    void OnFrameChanged() override;

    // Called while the window can be seen; elapsed is in seconds since the last frame. [main thread]
    virtual FrameUpdate DrawAnimationFrame(OffscreenMemoryDrawContext& context, float elapsed,
                                           SkipFrameHint hint) = 0;

    // The layer is empty now: the next frame has to be a whole picture.
    virtual void OnLayerCleared() {}
};

} // namespace UI
