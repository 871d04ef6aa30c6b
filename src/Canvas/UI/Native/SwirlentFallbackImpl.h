// The compositor without OpenGL: blends the layers over what the frame has just painted, on a timer.
#pragma once

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace UI {
class DrawContext;
}

namespace UI::Native {

class HostWindow;

// When a layer changes, its area is put together again from the frame's picture and the layers. Layers that
// draw with OpenGL are never seen. [main thread]
class SwirlentFallbackImpl final : public Swirlent::SwirlentInterface {
public:
    // The context's pixels are those of the host window's frame; both outlive the engine.
    SwirlentFallbackImpl(DrawContext& frameContext, HostWindow& owner, float frameRate,
                         Platform::RunLoop& loop = Platform::RunLoop::Get());

    // Only the place counts: the pixels are in the context already.
    void UpdateBackground(Swirlent::PixelBuffer background) override;
    void UpdatePartialBackground(Swirlent::PixelRegion region) override;

    bool IsAccelerated() const override { return false; }

    std::unique_ptr<OverlayInterface> CreateOverlay() override;
    std::unique_ptr<AnimationInterface> CreateAnimation() override;

    void SetAnimationRenderer(AnimationRenderer* newRenderer) override { renderer = newRenderer; }

    float GetRefreshRate() const override { return rate; }

    void SetRefreshRate(double) override {}

    float GetAnimationFrameRate() const override { return rate; }

    Swirlent::DebugOptions GetDebugOptions() const override { return {}; }

    void SetDebugOptions(Swirlent::DebugOptions) override {}

    // Called at every tick of the timer: asks for the next frame.
    void Tick();

private:
    struct LayerRecord {
        std::optional<Swirlent::ContentVariant> content{};
        Swirlent::LayerPosition position{};
        Point origin{};
        bool visible = true;
        float zOrder = 0;
    };

    using Layers = std::map<std::uint32_t, LayerRecord>;
    template <typename Interface>
    class Handle;
    class OverlayImpl;
    class AnimationImpl;

    void BlendLayers(DIBSection& buffer, const Rect& area) const;
    // Shows what has changed in the area.
    void Refresh(const Rect& area) const;
    void RebuildDrawOrder();
    // Calls the function, then refreshes where the layer was and is: always, or only if that differs.
    template <typename Function>
    void Change(LayerRecord& layer, bool refreshAlways, Function change);
    void Update(LayerRecord& layer, Swirlent::LayerUpdate update);

    static const Swirlent::PixelBuffer* GetVisiblePixels(const LayerRecord& layer);
    static Rect GetVisibleRect(const LayerRecord& layer);
    static void ApplyPartialUpdate(LayerRecord& layer, const Swirlent::PartialUpdate& update);

    DrawContext& context;
    HostWindow& hostWindow;
    const float rate;
    AnimationRenderer* renderer = nullptr;
    std::uint32_t nextOverlay = 0, nextAnimation = 0;
    Layers overlays, animations;
    std::vector<const LayerRecord*> drawOrder; // the last one lies on top
    DIBSection ground; // the frame's picture without layers, which spares repainting below moving ones
    std::int64_t lastFrame;
    SimpleTimer timer;
};

} // namespace UI::Native
