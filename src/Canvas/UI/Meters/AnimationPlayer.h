// Plays a vector animation from the resources in an endless loop.
#pragma once

#include "Canvas/UI/SmoothAnimationWindow.h"
#include "Platform/Graphics/Lottie.h"

#include <memory>

namespace UI {

// Driven by its properties "Animation File", the name of a resource, and "Playback Speed". [main thread]
class AnimationPlayer final : public SmoothAnimationWindow {
public:
    AnimationPlayer(Frame* windowFrame, Window* windowParent, String windowName);

    FrameUpdate DrawAnimationFrame(OffscreenMemoryDrawContext& context, float elapsed,
                                   SkipFrameHint hint) override;

    void OnLayerCleared() override { hasDrawn = false; }

    // From 0 up to 1; below 0 when it plays backwards.
    float GetPosition() const { return position; }

private:
    void Load();
    void Advance(float elapsed);

    float position = 0;
    float lastDrawnPosition = 0;
    bool hasDrawn = false; // since the animation was loaded, or its layer cleared
    std::unique_ptr<Platform::Graphics::Lottie> animation;
};

} // namespace UI
