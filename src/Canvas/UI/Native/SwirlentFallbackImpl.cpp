/*
 * Blends layers in software over the picture in the frame's buffer. New painting arrives through
 * UpdateBackground or UpdatePartialBackground, which keep ground in step and then blend the layers
 * on top. A handle made by CreateOverlay or CreateAnimation owns one record in a map. Change
 * compares the layer's rectangle before and after an update and calls Refresh, which restores the
 * area from ground and blends again. Tick asks the renderer for new animation content and takes
 * the same path. Handles refer to the engine and must be destroyed before it.
 */
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Platform/Base/Clock.h"

#include <algorithm>
#include <utility>

namespace UI::Native {

namespace {

// Splits a run of columns or rows where the content starts again. The function gets the place in the content,
// how far it is into the run, and the length of the piece.
template <typename Function>
void ForEachPiece(int start, int length, int extent, Function function) {
    // The remainder of a negative start is negative: -3 with an extent of 8 stays -3 and becomes
    // 5. The extent must be above zero.
    int place = start % extent;
    if (place < 0)
        place += extent;
    // Only the first piece can begin inside the content. Start 5, length 10 and extent 8 give 3
    // from place 5, then 7 from place 0.
    for (int done = 0; done < length;) {
        const int count = std::min(length - done, extent - place);
        function(place, done, count);
        done += count;
        place = 0;
    }
}

// Calls the function with each rectangle of the content that the area, beginning at start, wraps around to,
// and with its place in the area.
template <typename Function>
void ForEachPiece(Point start, Size area, Size content, Function function) {
    ForEachPiece(start.m_y, area.m_yHeight, content.m_yHeight, [&](int y, int fromTop, int height) {
        ForEachPiece(start.m_x, area.m_xWidth, content.m_xWidth, [&](int x, int fromLeft, int width) {
            function(Rect::At(x, y, width, height), Point{fromLeft, fromTop});
        });
    });
}

Size GetSize(const Swirlent::PixelBuffer& pixels) { return {pixels.width, pixels.height}; }

} // namespace

template <typename Interface>
class SwirlentFallbackImpl::Handle : public Interface {
public:
    // Indexing the map makes the record. Map nodes stay where they are when others come or go, so
    // this reference and the pointers in drawOrder hold until the record is erased.
    Handle(SwirlentFallbackImpl& owner, Layers& layerMap, std::uint32_t layerId)
        : engine(owner), layers(layerMap), id(layerId), layer(layerMap[layerId]) {
        engine.RebuildDrawOrder();
    }

    ~Handle() override {
        // The rectangle is read while the record exists. The draw order is rebuilt before Refresh,
        // which would otherwise follow a pointer to the erased record.
        const Rect place = GetVisibleRect(layer);
        layers.erase(id);
        engine.RebuildDrawOrder();
        engine.Refresh(place);
    }

protected:
    SwirlentFallbackImpl& engine;
    Layers& layers;
    const std::uint32_t id;
    LayerRecord& layer;
};

class SwirlentFallbackImpl::OverlayImpl final : public Handle<OverlayInterface> {
public:
    using Handle::Handle;

    void Update(Swirlent::LayerUpdate update) override {
        engine.Change(layer, true, [&] { engine.Update(layer, std::move(update)); });
    }

    void PartialUpdate(Swirlent::PartialUpdate update) override {
        engine.Change(layer, true, [&] { ApplyPartialUpdate(layer, update); });
    }
};

// New pixels are seen with the next frame of the renderer.
class SwirlentFallbackImpl::AnimationImpl final : public Handle<AnimationInterface> {
public:
    using Handle::Handle;

    void Update(Swirlent::LayerUpdate update) override {
        engine.Change(layer, false, [&] { engine.Update(layer, std::move(update)); });
    }

    void PartialUpdate(Swirlent::PartialUpdate update) override { ApplyPartialUpdate(layer, update); }

    std::uint32_t GetId() const override { return id; }
};

// The rate must be above zero. Adding a half rounds the interval: 60 gives 16.67 and so 17 ms. The
// timer is the last member, so what Tick reads is set up before it and outlives it.
SwirlentFallbackImpl::SwirlentFallbackImpl(DrawContext& frameContext, HostWindow& owner, float frameRate,
                                           Platform::RunLoop& loop)
    : context(frameContext),
      hostWindow(owner),
      rate(frameRate),
      lastFrame(Platform::Clock::GetMilliseconds()),
      timer([this] { Tick(); }, static_cast<std::uint32_t>(1000 / frameRate + 0.5f), true,
            owner.GetCodeToken(), loop) {}

void SwirlentFallbackImpl::UpdateBackground(Swirlent::PixelBuffer) {
    if (const auto buffer = context.GetPixelBuffer()) {
        // Taken before the layers are blended in, since Refresh uses it to remove them.
        ground = *buffer;
        BlendLayers(*buffer, Rect::At({}, buffer->GetSize()));
    }
}

void SwirlentFallbackImpl::UpdatePartialBackground(Swirlent::PixelRegion region) {
    const auto buffer = context.GetPixelBuffer();
    if (!buffer)
        return;
    // Elsewhere the layers are in the picture already, and translucent ones would pile up.
    const Rect area = Rect::At(region.position, GetSize(region.pixels));
    // With another size ground is left alone, and Refresh has the frame repaint instead.
    if (ground.GetSize() == buffer->GetSize())
        Blit::BlendBitmap(*buffer, area, ground, area.GetPosition(), false, 255);
    BlendLayers(*buffer, area.Intersected(Rect::At({}, buffer->GetSize())));
}

std::unique_ptr<Swirlent::SwirlentInterface::OverlayInterface> SwirlentFallbackImpl::CreateOverlay() {
    return std::make_unique<OverlayImpl>(*this, overlays, nextOverlay++);
}

std::unique_ptr<Swirlent::SwirlentInterface::AnimationInterface> SwirlentFallbackImpl::CreateAnimation() {
    return std::make_unique<AnimationImpl>(*this, animations, nextAnimation++);
}

// Must run whenever a record is added, erased or given another zOrder. Animations are listed first
// and the sort is stable, so at equal zOrder an overlay lies above an animation, and within each
// kind a higher id above a lower one.
void SwirlentFallbackImpl::RebuildDrawOrder() {
    drawOrder.clear();
    for (const Layers* layers : {&animations, &overlays})
        for (const auto& [id, layer] : *layers)
            drawOrder.push_back(&layer);
    std::stable_sort(drawOrder.begin(), drawOrder.end(),
                     [](const LayerRecord* a, const LayerRecord* b) { return a->zOrder < b->zOrder; });
}

// Gives null for a hidden layer, for content other than pixels and for an empty picture. The
// pointer leads into the record and is good until its content is replaced.
const Swirlent::PixelBuffer* SwirlentFallbackImpl::GetVisiblePixels(const LayerRecord& layer) {
    const auto* pixels =
        layer.visible && layer.content ? std::get_if<Swirlent::PixelBuffer>(&*layer.content) : nullptr;
    return pixels && pixels->pixels && !GetSize(*pixels).IsEmpty() ? pixels : nullptr;
}

// A layer at (-10, 20) of 50 by 30 is placed at (0, 20) with its full size. One without visible
// pixels gets an empty rectangle, so it is neither blended nor refreshed.
Rect SwirlentFallbackImpl::GetVisibleRect(const LayerRecord& layer) {
    const Swirlent::PixelBuffer* pixels = GetVisiblePixels(layer);
    // A layer that begins outside is moved to the edge.
    return pixels ? Rect::At({std::max(RoundToInt(layer.position.x), 0),
                              std::max(RoundToInt(layer.position.y), 0)},
                             GetSize(*pixels))
                  : Rect();
}

void SwirlentFallbackImpl::BlendLayers(DIBSection& buffer, const Rect& area) const {
    for (const LayerRecord* layer : drawOrder) {
        const Rect place = GetVisibleRect(*layer), part = place.Intersected(area);
        if (part.IsEmpty())
            continue;
        // Not null: a part that isn't empty means the layer has visible pixels.
        const Swirlent::PixelBuffer& pixels = *GetVisiblePixels(*layer);
        // The origin is the place in the content that lies at the layer's top left corner. With
        // the layer at x 100, the area from 110 and origin 5, reading starts at column 15.
        ForEachPiece(part.GetPosition() - place.GetPosition() + layer->origin, part.GetSize(),
                     GetSize(pixels), [&](const Rect& rect, Point offset) {
                         Blit::BlendPremultiplied({pixels.pixels, pixels.rowLength}, rect,
                                                  Blit::GetTarget(buffer), part.GetPosition() + offset);
                     });
    }
}

void SwirlentFallbackImpl::Refresh(const Rect& area) const {
    // A frame that has no view, or is about to die, shows nothing.
    Frame* const frame = hostWindow.GetFrame();
    const auto buffer = context.GetPixelBuffer();
    if (!frame || !frame->GetNativeView() || !buffer)
        return;
    const Rect visible = area.Intersected(Rect::At({}, buffer->GetSize()));
    if (visible.IsEmpty())
        return;
    const Rect points = visible.Scaled(1 / buffer->GetScale());
    // While windows draw, the buffer isn't what is shown.
    if (ground.GetSize() != buffer->GetSize() || !frame->GetCanvas()->GetDrawingStack().empty())
        return frame->InvalidateRect(nullptr, points, true);
    // Covers the old layers first; blending onto them would add translucent ones twice.
    Blit::BlendBitmap(ground, visible, *buffer, visible.GetPosition(), false, 255);
    BlendLayers(*buffer, visible);
    hostWindow.InvalidateRect(points);
}

template <typename Function>
void SwirlentFallbackImpl::Change(LayerRecord& layer, bool refreshAlways, Function change) {
    // Taken before the change, since a moved layer must also vanish from where it was.
    const Rect oldRect = GetVisibleRect(layer);
    change();
    const Rect newRect = GetVisibleRect(layer);
    if (newRect != oldRect)
        Refresh(oldRect);
    if (newRect != oldRect || refreshAlways)
        Refresh(newRect);
}

void SwirlentFallbackImpl::Update(LayerRecord& layer, Swirlent::LayerUpdate update) {
    if (update.content)
        layer.content = std::move(update.content);
    layer.position = update.position.value_or(layer.position);
    layer.visible = update.visible.value_or(layer.visible);
    layer.origin = update.origin.value_or(layer.origin);
    if (update.zOrder && std::exchange(layer.zOrder, *update.zOrder) != *update.zOrder)
        RebuildDrawOrder();
}

// Writes the regions into the layer's own pixels, wrapping at the edges: of 30 columns at 80 in a
// content 100 wide, 20 go to 80 and 10 to 0. Regions that begin outside or are larger than the
// content are skipped. Without a pixel picture nothing changes, not even the origin.
void SwirlentFallbackImpl::ApplyPartialUpdate(LayerRecord& layer, const Swirlent::PartialUpdate& update) {
    const auto* content = layer.content ? std::get_if<Swirlent::PixelBuffer>(&*layer.content) : nullptr;
    if (!content)
        return;
    const Size size = GetSize(*content);
    for (const auto& [pixels, position] : update.regions)
        if (Rect::At({}, size).Contains(position) && pixels.width <= size.m_xWidth &&
            pixels.height <= size.m_yHeight)
            ForEachPiece(position, GetSize(pixels), size, [&](const Rect& rect, Point offset) {
                Blit::AlphaBlend(false, {pixels.pixels, pixels.rowLength}, Rect::At(offset, rect.GetSize()),
                                 {content->pixels, content->rowLength}, rect.GetPosition(), 255);
            });
    layer.origin = update.origin.value_or(layer.origin);
}

void SwirlentFallbackImpl::Tick() {
    if (!hostWindow.GetFrame() || animations.empty() || !renderer)
        return;
    // The renderer gets the seconds since the last frame, 17 ms as 0.017. Ticks that returned
    // early left lastFrame alone, so their time is counted too.
    const std::int64_t now = Platform::Clock::GetMilliseconds();
    Swirlent::LayerMap frame =
        renderer->RenderFrame(static_cast<float>(now - std::exchange(lastFrame, now)) / 1000);
    for (auto& [id, change] : frame) {
        const auto entry = animations.find(id);
        if (entry == animations.end() || (!change.content && !change.position))
            continue;
        LayerRecord& layer = entry->second;
        Change(layer, true, [&, &changed = change] {
            if (changed.content) {
                if (const auto* part = std::get_if<Swirlent::PartialUpdate>(&*changed.content))
                    ApplyPartialUpdate(layer, *part);
                else {
                    layer.origin = {};
                    if (auto* pixels = std::get_if<Swirlent::PixelBuffer>(&*changed.content))
                        layer.content = std::move(*pixels);
                    else
                        layer.content = std::get<Swirlent::CustomOpenGLFrame>(std::move(*changed.content));
                }
            }
            layer.position = changed.position.value_or(layer.position);
        });
    }
}

} // namespace UI::Native
