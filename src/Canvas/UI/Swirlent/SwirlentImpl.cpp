/*
 * Turns calls on the engine and its layer handles into commands for the render thread, and paces
 * the animation. A periodic call, and each background update too, works out from the clock how
 * many frames are due, gets them from the renderer and queues them.
 */
#include "Canvas/UI/Swirlent/SwirlentImpl.h"

#include <algorithm>
#include <utility>

namespace Swirlent {

namespace {

constexpr float SchedulePeriod = 0.01f;
constexpr double LongestCatchUp = 1; // seconds: after a stall the rest is dropped

} // namespace

// A handle's lifetime is that of its layer: creation and deletion are sent from here. It keeps a
// reference to the engine, which must therefore outlive it.
template <typename Interface>
class SwirlentImpl::Handle : public Interface {
public:
    Handle(SwirlentImpl& owner, LayerKind layerKind, std::uint32_t layerId)
        : engine(owner), kind(layerKind), id(layerId) {
        engine.Send(CreateLayerCommand{kind, id});
    }

    ~Handle() override { engine.Send(DeleteLayerCommand{kind, id}); }

    void Update(LayerUpdate update) override { engine.Send(UpdateLayerCommand{kind, id, std::move(update)}); }

    void PartialUpdate(Swirlent::PartialUpdate update) override {
        engine.Send(PartialUpdateLayerCommand{kind, id, std::move(update)});
    }

protected:
    SwirlentImpl& engine;
    const LayerKind kind;
    const std::uint32_t id;
};

class SwirlentImpl::AnimationImpl final : public Handle<AnimationInterface> {
public:
    AnimationImpl(SwirlentImpl& owner, std::uint32_t layerId) : Handle(owner, LayerKind::Animation, layerId) {
        // The first layer starts the pacing afresh, so that the time without any layers isn't made
        // up for in frames.
        if (engine.animationLayers++ == 0) {
            engine.lastTime.reset();
            engine.carriedTime = 0;
        }
    }

    ~AnimationImpl() override { --engine.animationLayers; }

    std::uint32_t GetId() const override { return id; }
};

// The schedule is the last member: it starts once all that its function uses is ready, and is the
// first to go.
SwirlentImpl::SwirlentImpl(const Scheduler& scheduler, Clock engineClock, float initialRate)
    : channel(std::make_shared<RenderChannel>(initialRate)),
      clock(std::move(engineClock)),
      refreshRate(initialRate),
      schedule(scheduler([this] { ScheduleFrame(); }, SchedulePeriod)) {}

void SwirlentImpl::UpdateBackground(PixelBuffer background) {
    Send(UpdateBackgroundCommand{std::move(background)});
    ScheduleFrame();
}

void SwirlentImpl::UpdatePartialBackground(PixelRegion region) {
    Send(UpdatePartialBackgroundCommand{std::move(region)});
    ScheduleFrame();
}

// Overlays and animations are numbered separately, so an id is unique only together with its kind.
std::unique_ptr<SwirlentInterface::OverlayInterface> SwirlentImpl::CreateOverlay() {
    return std::make_unique<Handle<OverlayInterface>>(*this, LayerKind::Overlay, nextOverlay++);
}

std::unique_ptr<SwirlentInterface::AnimationInterface> SwirlentImpl::CreateAnimation() {
    return std::make_unique<AnimationImpl>(*this, nextAnimation++);
}

void SwirlentImpl::ScheduleFrame() {
    if (animationLayers == 0)
        return;
    const double now = clock(), interval = 1. / channel->animationFrameRate;
    // The first call after a restart only notes the time, as there is nothing to measure from yet.
    const std::optional<double> last = std::exchange(lastTime, now);
    if (!last)
        return;
    // The clock's own error must not cost the last frame of a whole second.
    carriedTime = std::min(carriedTime + now - *last, LongestCatchUp + interval / 2);
    // At 60 frames per second, 0.04 seconds yield two frames and carry about 0.007 over. After a
    // long stall, the limit leaves 60. Without a renderer the time is used up all the same, so
    // none pile up for a later one.
    for (; carriedTime >= interval; carriedTime -= interval)
        if (renderer)
            Send(QueueAnimationFrameCommand{renderer->RenderFrame(static_cast<float>(interval))});
}

DebugOptions SwirlentImpl::GetDebugOptions() const {
    return {channel->showStatistics, channel->explodedView, channel->flashUpdates};
}

void SwirlentImpl::SetDebugOptions(DebugOptions options) {
    channel->showStatistics = options.showStatistics;
    channel->explodedView = options.explodedView;
    channel->flashUpdates = options.flashUpdates;
}

} // namespace Swirlent
