// The UI side of the OpenGL engine, which never waits for the thread that draws.
#pragma once

#include "Canvas/UI/Swirlent/RenderChannel.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"

#include <functional>
#include <memory>
#include <optional>

namespace Swirlent {

class SwirlentImpl : public SwirlentInterface {
public:
    // Calls the function on the UI side about once per period, in seconds, for as long as its result lives.
    using Scheduler = std::function<std::shared_ptr<void>(std::function<void()> function, float period)>;
    // In seconds, from any start.
    using Clock = std::function<double()>;

    SwirlentImpl(const Scheduler& scheduler, Clock engineClock, float initialRate);

    // For the render thread, which may outlive the engine.
    const std::shared_ptr<RenderChannel>& GetChannel() const { return channel; }

    void UpdateBackground(PixelBuffer background) override;
    void UpdatePartialBackground(PixelRegion region) override;

    bool IsAccelerated() const override { return true; }

    std::unique_ptr<OverlayInterface> CreateOverlay() override;
    std::unique_ptr<AnimationInterface> CreateAnimation() override;

    void SetAnimationRenderer(AnimationRenderer* newRenderer) override { renderer = newRenderer; }

    float GetRefreshRate() const override { return refreshRate; }

    void SetRefreshRate(double rate) override { refreshRate = static_cast<float>(rate); }

    float GetAnimationFrameRate() const override { return channel->animationFrameRate; }

    DebugOptions GetDebugOptions() const override;
    void SetDebugOptions(DebugOptions options) override;

private:
    template <typename Interface>
    class Handle;
    class AnimationImpl;

    void Send(Command command) { channel->commands.enqueue(std::move(command)); }

    // Asks the renderer for the frames that have become due.
    void ScheduleFrame();

    const std::shared_ptr<RenderChannel> channel;
    const Clock clock;
    float refreshRate;
    AnimationRenderer* renderer = nullptr;
    std::uint32_t nextOverlay = 0, nextAnimation = 0;
    unsigned animationLayers = 0;
    std::optional<double> lastTime; // none before the first animation layer is paced
    double carriedTime = 0;         // since the last frame
    std::shared_ptr<void> schedule;
};

} // namespace Swirlent
