// The compositor behind an editor window: a background, and layers above it that move by themselves.
#pragma once

#include "Canvas/UI/Swirlent/LayerData.h"
#include "VyxBase/Util/Types.h"

#include <memory>

namespace Swirlent {

// Calls take effect in their order. [main thread]
class SwirlentInterface : public noncopyable {
public:
    using CustomOpenGLFrame = Swirlent::CustomOpenGLFrame;

    // A layer, which exists as long as this handle; destroy it before the engine. A new one is visible,
    // empty, at (0, 0) and of zOrder 0.
    class OverlayInterface : public noncopyable {
    public:
        virtual ~OverlayInterface() = default;
        // New content replaces partial updates that weren't shown yet.
        virtual void Update(LayerUpdate update) = 0;
        // Regions and origin show in the same frame.
        virtual void PartialUpdate(Swirlent::PartialUpdate update) = 0;
    };

    // A layer that also gets what the animation renderer makes.
    class AnimationInterface : public OverlayInterface {
    public:
        virtual std::uint32_t GetId() const = 0;
    };

    class AnimationRenderer : public noncopyable {
    public:
        virtual ~AnimationRenderer() = default;
        // The next frame, this many seconds after the last.
        virtual LayerMap RenderFrame(float elapsed) = 0;
    };

    virtual ~SwirlentInterface() = default;

    virtual void UpdateBackground(PixelBuffer background) = 0;
    virtual void UpdatePartialBackground(PixelRegion region) = 0;
    // Whether OpenGL draws. If not, the view's own buffer already holds the background.
    virtual bool IsAccelerated() const = 0;

    virtual std::unique_ptr<OverlayInterface> CreateOverlay() = 0;
    virtual std::unique_ptr<AnimationInterface> CreateAnimation() = 0;
    // Asked for frames while there is an animation layer; must outlive its registration. Null for none.
    virtual void SetAnimationRenderer(AnimationRenderer* renderer) = 0;

    // The display's frames per second, and those that the renderer is asked for.
    virtual float GetRefreshRate() const = 0;
    virtual void SetRefreshRate(double rate) = 0;
    virtual float GetAnimationFrameRate() const = 0;

    virtual DebugOptions GetDebugOptions() const = 0;
    virtual void SetDebugOptions(DebugOptions options) = 0;
};

} // namespace Swirlent
