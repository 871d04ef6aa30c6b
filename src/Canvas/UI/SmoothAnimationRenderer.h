// Gives the compositor the next picture of every window that animates, and draws less often when that takes
// long.
#pragma once

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"

namespace UI {

// Owned by the frame. [main thread]
class Frame::SmoothAnimationRenderer final : public Swirlent::SwirlentInterface::AnimationRenderer {
public:
    explicit SmoothAnimationRenderer(Frame& owner) : frame(owner) {}

    Swirlent::LayerMap RenderFrame(float elapsed) override;

    // In frames per second.
    void SetDisplayRate(float newRate) { displayRate = newRate; }

private:
    void AddOpenGLFrames(Swirlent::LayerMap& layers);
    void ChooseCycle();

    Frame& frame;
    bool measured = false;
    float averageTime = 0; // seconds that a frame takes to make
    int framesUntilChoice = 0;
    int cycle = 1; // in frames, of which the first one gets new pictures
    int index = 0;
    float displayRate = 60;
};

} // namespace UI
